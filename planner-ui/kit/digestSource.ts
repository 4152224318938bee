import { bytesToHex } from '@noble/hashes/utils.js';

export interface SourceDigest {
  /** As 64 lowercase hexadecimal digits, or empty where the window cannot work it out. */
  readonly sha256: string;
  readonly bytes: number;
}

/** The fingerprint by which an imported file can be told from others. */
export async function digestSource(data: string | Uint8Array<ArrayBuffer>): Promise<SourceDigest> {
  const source = typeof data === 'string' ? new TextEncoder().encode(data) : data;
  return { sha256: await sha256(source).catch(() => ''), bytes: source.byteLength };
}

async function sha256(source: Uint8Array<ArrayBuffer>): Promise<string> {
  return bytesToHex(new Uint8Array(await crypto.subtle.digest('SHA-256', source)));
}
