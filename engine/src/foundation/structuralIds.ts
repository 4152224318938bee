import { sha256 as sha256Digest } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';

export const STRUCTURAL_PARTS_ERROR =
  'Structural ID parts must be plain JSON values, without absent, negative-zero or non-finite ones';

/**
 * Names a record by its own facts: the same parts give the same id in every run and on every
 * machine. The order of list elements and of record members is part of the identity.
 */
export function deriveActionStructuralId(prefix: string, parts: unknown): string {
  if (prefix.trim() === '' || prefix.includes(':')) {
    throw new TypeError('Structural ID prefix must be nonblank and contain no colon');
  }
  return `${prefix}:${cachedSha256(canonicalJson(parts))}`;
}

function canonicalJson(parts: unknown): string {
  try {
    // `JSON.stringify` throws for a cycle, so `isStructural` does not have to look for one.
    const text = JSON.stringify(parts);
    if (isStructural(parts)) return text;
  } catch {
    // The parts contain a cycle or a `bigint`, for example, or are nested deeper than the call
    // stack.
  }
  throw new TypeError(STRUCTURAL_PARTS_ERROR);
}

/**
 * Whether JSON text contains everything that is in a value, so that different values have different
 * texts.
 */
function isStructural(value: unknown): boolean {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return true;
    case 'number':
      return Number.isFinite(value) && !Object.is(value, -0);
    case 'object':
      return value === null || (Array.isArray(value) ? isPlainList(value) : isPlainRecord(value));
    default:
      return false;
  }
}

function isPlainList(list: readonly unknown[]): boolean {
  const onlyElementsAndLength = Object.getOwnPropertyNames(list).length === list.length + 1;
  if (!onlyElementsAndLength || Object.getPrototypeOf(list) !== Array.prototype) return false;
  for (let index = 0; index < list.length; index += 1) {
    if (!isPlainMember(list, index)) return false;
  }
  return Object.getOwnPropertySymbols(list).length === 0;
}

function isPlainRecord(record: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(record);
  if (prototype !== Object.prototype && prototype !== null) return false;
  for (const name of Object.getOwnPropertyNames(record)) {
    if (!isPlainMember(record, name)) return false;
  }
  return Object.getOwnPropertySymbols(record).length === 0;
}

function isPlainMember(container: object, key: PropertyKey): boolean {
  const member = Object.getOwnPropertyDescriptor(container, key);
  // An accessor has no `value`, so it is refused.
  return member?.enumerable === true && isStructural(member.value);
}

export const DIGEST_CACHE_MAX_PAYLOAD_LENGTH = 4096;
export const DIGEST_CACHE_MAX_ENTRIES = 4096;

const digests = new Map<string, string>();

/**
 * Keeps the digests of short texts, because a year may be calculated several times and then asks
 * for the same ids again.
 */
function cachedSha256(canonical: string): string {
  if (canonical.length > DIGEST_CACHE_MAX_PAYLOAD_LENGTH) return sha256(canonical);
  const known = digests.get(canonical);
  if (known !== undefined) return known;
  const digest = sha256(canonical);
  if (digests.size >= DIGEST_CACHE_MAX_ENTRIES) digests.clear();
  digests.set(canonical, digest);
  return digest;
}

/** The SHA-256 digest (FIPS 180-4) of a text's UTF-8 bytes, in lowercase hexadecimal digits. */
export function sha256(text: string): string {
  return bytesToHex(sha256Digest(utf8Bytes(text)));
}

/**
 * The UTF-8 bytes of a text. Unlike `TextEncoder`, it does not turn an unpaired surrogate into the
 * replacement character.
 */
export function utf8Bytes(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 3);
  let end = 0;
  for (let index = 0; index < text.length; index += 1) {
    const codePoint = text.codePointAt(index) ?? 0;
    if (codePoint < 0x80) {
      bytes[end++] = codePoint;
    } else if (codePoint < 0x800) {
      bytes[end++] = 0xc0 | (codePoint >> 6);
      bytes[end++] = 0x80 | (codePoint & 0x3f);
    } else if (codePoint < 0x10000) {
      bytes[end++] = 0xe0 | (codePoint >> 12);
      bytes[end++] = 0x80 | ((codePoint >> 6) & 0x3f);
      bytes[end++] = 0x80 | (codePoint & 0x3f);
    } else {
      index += 1;
      bytes[end++] = 0xf0 | (codePoint >> 18);
      bytes[end++] = 0x80 | ((codePoint >> 12) & 0x3f);
      bytes[end++] = 0x80 | ((codePoint >> 6) & 0x3f);
      bytes[end++] = 0x80 | (codePoint & 0x3f);
    }
  }
  return bytes.subarray(0, end);
}
