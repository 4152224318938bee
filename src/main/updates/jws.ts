import { constants, createPublicKey, type KeyObject, verify } from 'node:crypto';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

export const MAX_JWS_BYTES = 1024 * 1024;
export const MIN_RSA_MODULUS_BITS = 3072;

export const MANIFEST_TYP = 'corvanta-update-manifest';
export const DENY_TYP = 'corvanta-update-deny';

export type SecurityDocumentType = typeof MANIFEST_TYP | typeof DENY_TYP;

/** A public key of the maker's, as the PEM text of its SubjectPublicKeyInfo. */
export interface TrustedKey {
  readonly kid: string;
  readonly spkiPem: string;
}

interface ProtectedHeader {
  readonly alg: 'PS256';
  readonly kid: string;
  readonly typ: SecurityDocumentType;
}

export type JwsVerification =
  | {
      readonly ok: true;
      readonly payloadBytes: Uint8Array;
      readonly protectedHeader: ProtectedHeader;
    }
  | { readonly ok: false; readonly reason: JwsRefusal };

type JwsRefusal =
  | 'oversized'
  | 'empty-key-set'
  | 'unknown-top-level-key'
  | 'malformed-base64url'
  | 'signature-invalid'
  | EntryRefusal;

/** Reasons to refuse a signature before verifying it, the gravest first. */
const ENTRY_REFUSALS = [
  'unknown-protected-header-key',
  'unknown-alg',
  'typ-mismatch',
  'unknown-kid',
  'malformed-json',
] as const;

type EntryRefusal = (typeof ENTRY_REFUSALS)[number];

/**
 * Opens a signed document (RFC 7515, general JSON serialization) when one of its signatures was
 * made with a trusted key.
 */
export function verifyJws(
  document: string | Uint8Array,
  {
    trustedKeys,
    expectedTyp,
  }: { readonly trustedKeys: readonly TrustedKey[]; readonly expectedTyp?: SecurityDocumentType },
): JwsVerification {
  const text = typeof document === 'string' ? document : Buffer.from(document).toString();
  if (Buffer.byteLength(text) > MAX_JWS_BYTES) return refuse('oversized');
  if (trustedKeys.length === 0) return refuse('empty-key-set');
  const jws = parseRecord(text);
  if (!jws) return refuse('malformed-json');
  const topLevel = compareMembers(jws, ['payload', 'signatures']);
  if (topLevel === 'extra') return refuse('unknown-top-level-key');
  const { payload, signatures } = jws;
  if (topLevel === 'missing' || !Array.isArray(signatures) || signatures.length === 0) {
    return refuse('malformed-json');
  }
  const payloadBytes = decodeBase64Url(payload);
  if (!payloadBytes) return refuse('malformed-base64url');

  const refusals = new Set<EntryRefusal>();
  for (const entry of signatures) {
    if (!isPlainRecord(entry)) {
      refusals.add('malformed-json');
      continue;
    }
    const members = compareMembers(entry, ['protected', 'signature']);
    if (members !== 'equal') {
      refusals.add('malformed-json');
      if (members === 'extra') refusals.add('unknown-protected-header-key');
      continue;
    }
    const headerBytes = decodeBase64Url(entry['protected']);
    const signature = decodeBase64Url(entry['signature']);
    if (!headerBytes || !signature) return refuse('malformed-base64url');
    const header = parseProtectedHeader(headerBytes);
    if (typeof header === 'string') {
      refusals.add(header);
      continue;
    }
    if (expectedTyp !== undefined && header.typ !== expectedTyp) {
      refusals.add('typ-mismatch');
      continue;
    }
    const key = trustedKeys.find(({ kid }) => kid === header.kid);
    if (!key) {
      refusals.add('unknown-kid');
      continue;
    }
    if (verifyPs256(`${entry['protected']}.${payload}`, signature, key.spkiPem)) {
      return { ok: true, payloadBytes, protectedHeader: header };
    }
  }
  const gravest = ENTRY_REFUSALS.find((refusal) => refusals.has(refusal));
  return refuse(gravest ?? 'signature-invalid');
}

function refuse(reason: JwsRefusal): JwsVerification {
  return { ok: false, reason };
}

/** Undefined unless encoding the bytes again gives the same text. */
export function decodeBase64Url(value: unknown): Uint8Array | undefined {
  if (typeof value !== 'string' || !/^[\w-]+$/.test(value)) return undefined;
  const bytes = Buffer.from(value, 'base64url');
  return bytes.toString('base64url') === value ? bytes : undefined;
}

export function parseProtectedHeader(bytes: Uint8Array): ProtectedHeader | EntryRefusal {
  const header = parseRecord(Buffer.from(bytes).toString());
  if (!header) return 'malformed-json';
  const members = compareMembers(header, ['alg', 'kid', 'typ']);
  if (members === 'extra') return 'unknown-protected-header-key';
  if (members === 'missing') return 'malformed-json';
  const { alg, kid, typ } = header;
  if (alg !== 'PS256') return 'unknown-alg';
  if (typeof kid !== 'string' || kid.trim() === '') return 'unknown-kid';
  if (typ !== MANIFEST_TYP && typ !== DENY_TYP) return 'typ-mismatch';
  return { alg, kid, typ };
}

/** RSASSA-PSS with SHA-256 and a salt of 32 bytes (RFC 7518, section 3.5). */
export function verifyPs256(signingInput: string, signature: Uint8Array, spkiPem: string): boolean {
  const key = readRsaPublicKey(spkiPem);
  if (!key) return false;
  const padding = constants.RSA_PKCS1_PSS_PADDING;
  try {
    return verify('sha256', Buffer.from(signingInput), { key, padding, saltLength: 32 }, signature);
  } catch {
    return false;
  }
}

/** Returns the usable keys of a key-set document, and ignores all other entries. */
export function trustedKeysFromUnknown(raw: unknown): readonly TrustedKey[] {
  const keys = isPlainRecord(raw) ? raw['keys'] : undefined;
  if (!Array.isArray(keys)) return [];
  return keys.filter(isTrustedKey).map(({ kid, spkiPem }) => ({ kid, spkiPem }));
}

function isTrustedKey(entry: unknown): entry is TrustedKey {
  if (!isPlainRecord(entry)) return false;
  const { kid, spkiPem } = entry;
  return (
    typeof kid === 'string' &&
    kid.trim() !== '' &&
    typeof spkiPem === 'string' &&
    isRsaPublicKey(spkiPem)
  );
}

export function isRsaPublicKey(spkiPem: string): boolean {
  return readRsaPublicKey(spkiPem) !== undefined;
}

function readRsaPublicKey(spkiPem: string): KeyObject | undefined {
  try {
    const key = createPublicKey(spkiPem);
    const { modulusLength = 0 } = key.asymmetricKeyDetails ?? {};
    const isStrong = key.asymmetricKeyType === 'rsa' && modulusLength >= MIN_RSA_MODULUS_BITS;
    return isStrong ? key : undefined;
  } catch {
    return undefined;
  }
}

function parseRecord(json: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(json);
    return isPlainRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

function compareMembers(
  record: Record<string, unknown>,
  names: readonly string[],
): 'equal' | 'extra' | 'missing' {
  const members = Object.keys(record);
  if (members.some((member) => !names.includes(member))) return 'extra';
  return members.length === names.length ? 'equal' : 'missing';
}
