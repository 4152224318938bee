import { LIBRARY_META_KEYS } from '../../sealedDatabase/libraryMeta.ts';
import { CiphertextAuthError } from '../../sealedDatabase/sealedCell.ts';
import type { LibraryCells } from './libraryCells.ts';

/** Sealed into every library, and read back to tell whether a key is the library's own. */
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

/** Only a cell that the key does not open speaks against the key; other damage is thrown as it is. */
export function assertKeyCheckSentinel(cells: LibraryCells, value: unknown): void {
  let text: string;
  try {
    text = cells.openCiphertext('meta', LIBRARY_META_KEYS.keyCheck, 'value', value);
  } catch (error) {
    throw error instanceof CiphertextAuthError ? new LibraryKeyMismatchError() : error;
  }
  if (text !== KEY_CHECK_PLAINTEXT) throw new LibraryKeyMismatchError();
}
