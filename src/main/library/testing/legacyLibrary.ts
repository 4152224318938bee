/*
 * Takes a current library back to an older state in place, so that tests can open it as an old
 * file. Each encrypted cell is opened with its present binding and written again by `legacyCell`,
 * which takes no binding.
 */
import {
  LIBRARY_META_KEYS,
  PLAINTEXT_META_KEYS,
  setMeta,
} from '../../sealedDatabase/libraryMeta.ts';
import { LIBRARY_ENCRYPTED_COLUMNS, PLAN_RECORD_TRIGGERS } from '../database/librarySchema.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { legacyCell } from './legacyCell.ts';
import { TEST_KEY } from './testLibrary.ts';

/**
 * Turns an open library into one of an older version, whose encrypted cells are not bound to their
 * table, row and column.
 */
export function makeLegacy(library: LibraryStore, version: number): void {
  const { db, rows, stmt, openCiphertext } = library;
  // The triggers go before any cell is updated, and they are not put back.
  for (const trigger of Object.keys(PLAN_RECORD_TRIGGERS)) db.exec(`DROP TRIGGER ${trigger}`);
  for (const [table, column] of LIBRARY_ENCRYPTED_COLUMNS) {
    // Empty cells hold no ciphertext, so they stay NULL.
    const cells = rows<{ id: string; cell: Uint8Array }>(
      `SELECT id, ${column} AS cell FROM ${table} WHERE ${column} IS NOT NULL`,
    );
    for (const { id, cell } of cells) {
      const text = openCiphertext(table, id, column, cell);
      stmt(`UPDATE ${table} SET ${column} = ? WHERE id = ?`).run(legacyCell(TEST_KEY, text), id);
    }
  }
  for (const { key, value } of rows<{ key: string; value: unknown }>('SELECT * FROM meta')) {
    // These values are stored as plain text and have nothing to convert.
    if (PLAINTEXT_META_KEYS.includes(key)) continue;
    setMeta(library, key, legacyCell(TEST_KEY, openCiphertext('meta', key, 'value', value)));
  }
  setMeta(library, LIBRARY_META_KEYS.schemaVersion, String(version));
}
