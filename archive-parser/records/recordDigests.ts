import { hash } from 'node:crypto';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';

/** The SHA-256 of a text's UTF-8 bytes, with the prefix `sha256:`. */
export function sha256Prefixed(text: string): string {
  return `sha256:${sha256Hex(text)}`;
}

/** The SHA-256 of a JSON value, whatever the order of its members. */
export function jsonDigest(value: unknown): string {
  return sha256Prefixed(canonicalJson(value));
}

export function sha256Hex(content: string | Uint8Array): string {
  return hash('sha256', content);
}
