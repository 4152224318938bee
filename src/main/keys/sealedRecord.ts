import type { KeyStore } from '#platform/keyStore.ts';

type Sealing = Pick<KeyStore, 'seal' | 'open'>;

export type SealedRecord =
  | { readonly ok: true; readonly sealed: Uint8Array }
  | { readonly ok: false; readonly reason: 'encrypt-failed' | 'round-trip-failed' };

export type UnsealedRecord =
  | { readonly ok: true; readonly plaintext: string; readonly shouldReEncrypt: boolean }
  | { readonly ok: false; readonly reason: 'decrypt-failed' | 'invalid-plaintext' };

export type StoredRecord =
  | { readonly kind: 'empty' }
  | { readonly kind: 'plaintext'; readonly plaintext: string }
  | { readonly kind: 'undecryptable' }
  | { readonly kind: 'sealed'; readonly plaintext: string; readonly shouldReEncrypt: boolean };

/** Seals a record's text, and answers with the sealed bytes only if they open to the same text. */
export async function sealRecordPlaintext(
  keyStore: Sealing,
  plaintext: string,
): Promise<SealedRecord> {
  const sealed = await keyStore.seal(plaintext).catch(() => null);
  // A key store that hands the text back would put the secret on the disk as it is.
  if (!sealed?.length || isPlaintextRecordJson(sealed)) {
    return { ok: false, reason: 'encrypt-failed' };
  }
  const reopened = await unsealRecordBytes(keyStore, sealed);
  if (!reopened.ok || reopened.plaintext !== plaintext) {
    return { ok: false, reason: 'round-trip-failed' };
  }
  return { ok: true, sealed };
}

/** Reads a record's file, whether it was sealed or dates from before records were. */
export async function openRecordBytes(keyStore: Sealing, bytes: Uint8Array): Promise<StoredRecord> {
  if (bytes.length === 0) return { kind: 'empty' };
  if (isPlaintextRecordJson(bytes)) {
    return { kind: 'plaintext', plaintext: Buffer.from(bytes).toString() };
  }
  const unsealed = await unsealRecordBytes(keyStore, bytes);
  if (!unsealed.ok) return { kind: 'undecryptable' };
  const { plaintext, shouldReEncrypt } = unsealed;
  return { kind: 'sealed', plaintext, shouldReEncrypt };
}

export async function unsealRecordBytes(
  keyStore: Sealing,
  sealed: Uint8Array,
): Promise<UnsealedRecord> {
  try {
    const { text, shouldReEncrypt } = await keyStore.open(sealed);
    if (typeof text !== 'string') return { ok: false, reason: 'invalid-plaintext' };
    return { ok: true, plaintext: text, shouldReEncrypt };
  } catch {
    return { ok: false, reason: 'decrypt-failed' };
  }
}

/** Every record is a JSON object or list, and no sealed form begins as one: it begins with its tag. */
export function isPlaintextRecordJson(bytes: Uint8Array): boolean {
  return bytes[0] === '{'.charCodeAt(0) || bytes[0] === '['.charCodeAt(0);
}
