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

/** Seals the text of a record. Fails unless the sealed bytes open to the same text again. */
export async function sealRecordPlaintext(
  keyStore: Sealing,
  plaintext: string,
): Promise<SealedRecord> {
  const sealed = await keyStore.seal(plaintext).catch(() => null);
  // If the key store returned the text itself, the secret would be stored unencrypted. Only JSON
  // text is recognized here.
  if (!sealed?.length || isPlaintextRecordJson(sealed)) {
    return { ok: false, reason: 'encrypt-failed' };
  }
  const reopened = await unsealRecordBytes(keyStore, sealed);
  if (!reopened.ok || reopened.plaintext !== plaintext) {
    return { ok: false, reason: 'round-trip-failed' };
  }
  return { ok: true, sealed };
}

/**
 * Reads the stored bytes of a record. They may also be plain text, if an older version of the
 * program wrote them.
 */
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

/**
 * Whether the bytes are plain text that begins like a JSON object or array. Sealed bytes begin with
 * a tag instead.
 */
export function isPlaintextRecordJson(bytes: Uint8Array): boolean {
  return bytes[0] === '{'.charCodeAt(0) || bytes[0] === '['.charCodeAt(0);
}
