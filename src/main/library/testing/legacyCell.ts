import { createCipheriv, randomBytes } from 'node:crypto';

/** An encrypted cell in the old format, which is not bound to its table, row and column. */
export function legacyCell(key: Uint8Array, text: string): Buffer {
  const iv = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  const ciphertext = Buffer.concat([cipher.update(text), cipher.final()]);
  return Buffer.concat([iv, cipher.getAuthTag(), ciphertext]);
}
