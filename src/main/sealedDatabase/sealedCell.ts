import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto';

const CIPHER = 'aes-256-gcm';
const IV_LENGTH = 12;
const TAG_LENGTH = 16;
const CRYPTO_ENVELOPE_VERSION = 1;
const CIPHERTEXT_CONTEXT_VERSION = 1;
const ENVELOPE_PREFIX = Buffer.from([...Buffer.from('ZQCE'), CRYPTO_ENVELOPE_VERSION]);
const HEADER_LENGTH = ENVELOPE_PREFIX.length + IV_LENGTH + TAG_LENGTH;

// Cells are bound to both labels. With other labels, stored cells could not be decrypted.
const AAD_LABEL = 'kestrix-sealed-cell-text';
const TENANT_LABEL = 'corvanta.kestrix.library-identity.v1';

/** The place where a cell is stored. The cell cannot be decrypted anywhere else. */
export interface CiphertextContext {
  readonly database: 'library' | 'audit-ledger';
  readonly table: string;
  readonly rowId: string;
  readonly field: string;
  /** What kind of value the cell holds. */
  readonly type: string;
}

/**
 * Thrown if a cell is damaged, comes from another place, or was encrypted with another key or in
 * another format.
 */
export class CiphertextAuthError extends Error {
  override readonly name = 'CiphertextAuthError';
}

export function encryptDoc(key: Uint8Array, text: string, context: CiphertextContext): Buffer {
  const aad = canonicalCiphertextAad(key, context);
  const iv = randomBytes(IV_LENGTH);
  const cipher = createCipheriv(CIPHER, key, iv).setAAD(aad);
  const ciphertext = [cipher.update(text, 'utf8'), cipher.final()];
  return Buffer.concat([ENVELOPE_PREFIX, iv, cipher.getAuthTag(), ...ciphertext]);
}

export function decryptDoc(key: Uint8Array, cell: Uint8Array, context: CiphertextContext): string {
  if (cell.length < HEADER_LENGTH || !hasCiphertextEnvelope(cell)) {
    throw new CiphertextAuthError('unsupported ciphertext envelope');
  }
  const aad = canonicalCiphertextAad(key, context);
  const sealed = cell.subarray(ENVELOPE_PREFIX.length);
  return opened(key, sealed, aad, 'ciphertext authentication failed');
}

export function hasCiphertextEnvelope(cell: Uint8Array): boolean {
  return ENVELOPE_PREFIX.equals(cell.subarray(0, ENVELOPE_PREFIX.length));
}

/**
 * Identifies one encryption of a cell. It differs every time, even if the same text is encrypted
 * again.
 */
export function sealOf(cell: Uint8Array): string {
  return Buffer.from(cell.subarray(ENVELOPE_PREFIX.length, HEADER_LENGTH)).toString('latin1');
}

/**
 * The data that binds a cell to its place. It also contains a digest of the key. If it were put
 * together differently, stored cells could not be decrypted.
 */
function canonicalCiphertextAad(key: Uint8Array, context: CiphertextContext): Buffer {
  const { database, table, rowId, field, type } = context;
  const place = [database, table, rowId, field, type];
  if (!place.every((part) => typeof part === 'string' && part !== '')) {
    throw new Error('invalid ciphertext context');
  }
  const tenant = createHmac('sha256', key).update(TENANT_LABEL).digest('base64url');
  const versions = [CRYPTO_ENVELOPE_VERSION, CIPHERTEXT_CONTEXT_VERSION];
  return Buffer.from(JSON.stringify([AAD_LABEL, ...versions, ...place, tenant]));
}

function opened(
  key: Uint8Array,
  sealed: Uint8Array,
  aad: Buffer | null,
  complaint: string,
): string {
  const iv = sealed.subarray(0, IV_LENGTH);
  const tag = sealed.subarray(IV_LENGTH, IV_LENGTH + TAG_LENGTH);
  const decipher = createDecipheriv(CIPHER, key, iv, { authTagLength: TAG_LENGTH });
  try {
    if (aad) decipher.setAAD(aad);
    decipher.setAuthTag(tag);
    const text = decipher.update(sealed.subarray(IV_LENGTH + TAG_LENGTH));
    return Buffer.concat([text, decipher.final()]).toString();
  } catch (cause) {
    throw new CiphertextAuthError(complaint, { cause });
  }
}

/** Encrypts a legacy cell again. Legacy cells were not bound to their place, and the new one is. */
export function migrateLegacyDoc(
  key: Uint8Array,
  legacyCell: unknown,
  context: CiphertextContext,
): Buffer {
  return encryptDoc(key, decryptLegacyDocForMigration(key, legacyCell), context);
}

export function decryptLegacyDocForMigration(key: Uint8Array, legacyCell: unknown): string {
  if (!(legacyCell instanceof Uint8Array))
    throw new CiphertextAuthError('invalid legacy ciphertext');
  if (hasCiphertextEnvelope(legacyCell)) {
    throw new CiphertextAuthError('legacy migration received a versioned ciphertext');
  }
  if (legacyCell.length < IV_LENGTH + TAG_LENGTH) {
    throw new CiphertextAuthError('invalid legacy ciphertext');
  }
  return opened(key, legacyCell, null, 'legacy ciphertext authentication failed');
}
