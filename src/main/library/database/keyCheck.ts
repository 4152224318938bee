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
 * Throws `LibraryKeyMismatchError` if `key` does not decrypt the cell. Other damage throws an error
 * of its own, because it says nothing about the key.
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
