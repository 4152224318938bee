/*
 * Makes data keys and converts them between raw bytes and the sealed form that is stored. Sealing
 * checks the length, writes the key as base64 text and hands it to the sealed record; unsealing
 * goes the opposite way and checks the text again. Expected failures come back as results with a
 * reason, so callers have to look at ok before they use a key.
 */
import { randomBytes } from 'node:crypto';
import type { KeyStore } from '#platform/keyStore.ts';
import { sealRecordPlaintext, unsealRecordBytes } from './sealedRecord.ts';

const DATA_KEY_BYTE_LENGTH = 32;

type Sealing = Pick<KeyStore, 'seal' | 'open'>;

/**
 * The flag shouldReEncrypt is passed on from the record: the key is usable, but should be sealed
 * anew.
 */
export type UnsealedDataKey =
  | { readonly ok: true; readonly key: Buffer; readonly shouldReEncrypt: boolean }
  | { readonly ok: false; readonly reason: 'decrypt-failed' | 'invalid-encoding' };

export type WrappedDataKey =
  | { readonly ok: true; readonly wrapped: Uint8Array }
  | { readonly ok: false; readonly reason: 'invalid-key' | 'encrypt-failed' | 'round-trip-failed' };

/** Creates a data key, which encrypts the client library and the audit ledger. */
export function newDataKey(): Buffer {
  return randomBytes(DATA_KEY_BYTE_LENGTH);
}

export async function unsealDataKey(
  keyStore: Sealing,
  wrapped: Uint8Array,
): Promise<UnsealedDataKey> {
  const unsealed = await unsealRecordBytes(keyStore, wrapped);
  if (!unsealed.ok) return { ok: false, reason: 'decrypt-failed' };
  const key = decodeDataKey(unsealed.plaintext);
  if (!key) return { ok: false, reason: 'invalid-encoding' };
  return { ok: true, key, shouldReEncrypt: unsealed.shouldReEncrypt };
}

/**
 * Seals a data key with the key store. Fails unless the sealed bytes open to the same key again.
 */
export async function sealDataKey(keyStore: Sealing, key: Uint8Array): Promise<WrappedDataKey> {
  // Checked before sealing, since a key of another length would be rejected by decodeDataKey
  // later.
  if (key.length !== DATA_KEY_BYTE_LENGTH) return { ok: false, reason: 'invalid-key' };
  const record = await sealRecordPlaintext(keyStore, Buffer.from(key).toString('base64'));
  return record.ok ? { ok: true, wrapped: record.sealed } : record;
}

function decodeDataKey(text: string): Buffer | null {
  const key = Buffer.from(text, 'base64');
  // Decoding base64 skips characters that do not belong, so the length alone proves little.
  // Encoding again must give the same text: 32 bytes make 44 characters with one '=' at the end,
  // and a text without that '=' is refused although it decodes to 32 bytes.
  return key.length === DATA_KEY_BYTE_LENGTH && key.toString('base64') === text ? key : null;
}
