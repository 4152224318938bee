import { orNull, SealedRecordError } from '../../sealedDatabase/corruptRecord.ts';
import { LIBRARY_META_KEYS } from '../../sealedDatabase/libraryMeta.ts';
import { type CiphertextContext, decryptDoc, encryptDoc } from '../../sealedDatabase/sealedCell.ts';
import type { LibraryTable } from './librarySchema.ts';

/** The place of a cell. In the table `meta`, a row's id is its key. */
export type CellPlace = readonly [table: LibraryTable | 'meta', rowId: string, field: string];

/**
 * Encrypts and decrypts the cells of `library.db`. Each cell is bound to its table, row and column,
 * and cannot be decrypted elsewhere.
 */
export interface LibraryCells {
  sealCiphertext(...cell: [...place: CellPlace, text: string]): Buffer;
  /**
   * Throws `CiphertextAuthError` or `SealedRecordError` for a cell that cannot be decrypted in this
   * place.
   */
  openCiphertext(...cell: [...place: CellPlace, value: unknown]): string;
  canDecrypt(...cell: [...place: CellPlace, value: unknown]): boolean;
}

export function libraryCells(key: Uint8Array): LibraryCells {
  const openCiphertext: LibraryCells['openCiphertext'] = (table, rowId, field, value) => {
    if (!(value instanceof Uint8Array)) {
      throw new SealedRecordError(`${table}.${field} holds no sealed cell`);
    }
    return decryptDoc(key, value, ciphertextContext(table, rowId, field));
  };
  return {
    sealCiphertext: (table, rowId, field, text) =>
      encryptDoc(key, text, ciphertextContext(table, rowId, field)),
    openCiphertext,
    canDecrypt: (...cell) => orNull(() => openCiphertext(...cell)) !== null,
  };
}

export function ciphertextContext(...[table, rowId, field]: CellPlace): CiphertextContext {
  return { database: 'library', table, rowId, field, type: typeOf(table, rowId, field) };
}

function typeOf(...[table, rowId, field]: CellPlace): string {
  if (table === 'meta') {
    return rowId === LIBRARY_META_KEYS.keyCheck
      ? 'library-key-check-sentinel'
      : 'sealed-library-setting';
  }
  switch (field) {
    case 'doc':
      return 'plan-document-json';
    case 'meta':
      return `${table}-metadata-json`;
    case 'lifecycle':
      return 'plan-record-lifecycle-json';
    case 'tombstone':
      return 'plan-record-tombstone-json';
    default:
      return `${table}-body-json`;
  }
}
