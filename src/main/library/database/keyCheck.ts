import { LIBRARY_META_KEYS } from '../../sealedDatabase/libraryMeta.ts';
import { CiphertextAuthError } from '../../sealedDatabase/sealedCell.ts';
import type { LibraryCells } from './libraryCells.ts';

/** This text is stored encrypted in every library. A key that decrypts it is the library's own. */
const KEY_CHECK_PLAINTEXT = 'corvanta.kestrix.key-sentinel.v1';

export class LibraryKeyMismatchError extends Error {
  override readonly name = 'LibraryKeyMismatchError';

  constructor() {
    super('the data key is not the key of this library');
  }
}

export function sealKeyCheck(cells: LibraryCells): Buffer {
  return cells.sealCiphertext('meta', LIBRARY_META_KEYS.keyCheck, 'value', KEY_CHECK_PLAINTEXT);
}

/**
 * Throws `LibraryKeyMismatchError` if the cell cannot be decrypted, because it was encrypted with
 * another key or is damaged. Throws `SealedRecordError` if `value` is no encrypted cell at all.
 */
export function assertKeyCheckSentinel(cells: LibraryCells, value: unknown): void {
  let text: string;
  try {
    text = cells.openCiphertext('meta', LIBRARY_META_KEYS.keyCheck, 'value', value);
  } catch (error) {
    throw error instanceof CiphertextAuthError ? new LibraryKeyMismatchError() : error;
  }
  if (text !== KEY_CHECK_PLAINTEXT) throw new LibraryKeyMismatchError();
}
