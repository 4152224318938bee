import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { gunzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { ARCHIVE_STORES, STORE_IDS, type StoreId } from '#archive-parser/archive/stores.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { ANN } from '#archive-parser/records/testing/samplePlanRecord.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import { exportStores } from '../archiveStores/exportStores.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { PLAINTEXT_META_KEYS } from '../sealedDatabase/libraryMeta.ts';
import { libraryCells } from './database/libraryCells.ts';
import type { LibraryTable } from './database/librarySchema.ts';
import { LIBRARY_SCHEMA_VERSION } from './database/schemaMigration.ts';
import type { LibraryStore } from './libraryStore.ts';
import { libraryFile, TEST_KEY, testLibrary } from './testing/testLibrary.ts';

type Row = Readonly<Record<string, string | number | null>>;

/**
 * What version 0.10 of the program stored for a firm. Never change this data, because people have
 * such files.
 */
const STORED: {
  readonly schema: readonly string[];
  readonly meta: readonly (readonly [key: string, text: string])[];
  /** Encrypted cells are plain texts here. */
  readonly tables: Readonly<Record<LibraryTable, readonly Row[]>>;
  readonly archive: Readonly<Record<StoreId, readonly JsonRecord[]>>;
} = JSON.parse(
  gunzipSync(readFileSync(new URL('testing/storedIn0.10.json.gz', import.meta.url))).toString(),
);

function storedFile(): string {
  const file = libraryFile();
  const db = new DatabaseSync(file);
  const { sealCiphertext } = libraryCells(TEST_KEY);
  for (const sql of STORED.schema) db.exec(sql);
  for (const [key, text] of STORED.meta) {
    const value = PLAINTEXT_META_KEYS.includes(key)
      ? text
      : sealCiphertext('meta', key, 'value', text);
    db.prepare('INSERT INTO meta VALUES (?, ?)').run(key, value);
  }
  db.exec('PRAGMA foreign_keys = OFF');
  for (const [table, rows] of Object.entries(STORED.tables) as [LibraryTable, Row[]][]) {
    const sealed = db
      .prepare(`SELECT name FROM pragma_table_info(?) WHERE type = 'BLOB'`)
      .all(table)
      .map(({ name }) => name);
    for (const row of rows) {
      const cells = Object.entries(row).map(([column, value]) =>
        sealed.includes(column) && value !== null
          ? sealCiphertext(table, String(row['id']), column, String(value))
          : value,
      );
      db.prepare(`INSERT INTO ${table} VALUES (${cells.map(() => '?').join()})`).run(...cells);
    }
  }
  db.close();
  return file;
}

/**
 * Leaves out the order of columns, because a column that was added later is at the end of its
 * table.
 */
const schemaOf = ({ rows }: LibraryStore) => [
  ...rows(`SELECT item.name AS owner, column.name, column.type, column."notnull", column.dflt_value
    FROM sqlite_schema AS item, pragma_table_info(item.name) AS column
    WHERE item.type = 'table' ORDER BY item.name, column.name`),
  ...rows(`SELECT name, sql FROM sqlite_schema WHERE type <> 'table' ORDER BY name`),
];

function storesOf(library: LibraryStore) {
  const file = join(dirname(libraryFile()), 'ledger.db');
  const ledger = openAuditLedger({ file, key: TEST_KEY });
  onTestFinished(ledger.close);
  return exportStores(library, ledger, ANN);
}

// These tests fail if a new member or rule makes records unreadable that people have. Earlier
// records may lack members that were added later.

test('a library of an earlier version opens whole, with the tables of a new one', () => {
  const library = testLibrary({ file: storedFile() });
  expect(schemaOf(library)).toEqual(schemaOf(testLibrary()));
  const stores = storesOf(library);
  for (const storeId of STORE_IDS) {
    if (ARCHIVE_STORES[storeId].group === 'advisor-evidence') continue;
    const records = stores[storeId].ids().map((id) => stores[storeId].read(id) as JsonRecord);
    expect([storeId, records.length]).toEqual([storeId, STORED.archive[storeId]?.length ?? 0]);
    expect(records.every(ARCHIVE_STORES[storeId].isRecord), storeId).toBe(true);
  }
});

test('an archive of an earlier version comes in whole', () => {
  const stores = storesOf(testLibrary());
  for (const storeId of STORE_IDS) {
    const { insert, replace = insert } = stores[storeId];
    for (const record of STORED.archive[storeId] ?? []) {
      expect(ARCHIVE_STORES[storeId].isRecord(record), storeId).toBe(true);
      expect([storeId, replace(record)]).toEqual([
        storeId,
        expect.stringMatching(/inserted|replaced/),
      ]);
    }
  }
});

/**
 * A program that does not know a table would leave it out of its backups, and fail to delete
 * clients who are named there. That is why it opens no library of a higher version. So if this test
 * fails, raise `LIBRARY_SCHEMA_VERSION`, and enter the new version and hash here.
 */
test('the schema is the same for as long as it has its version', () => {
  const schema = sha256Prefixed(JSON.stringify(schemaOf(testLibrary())));
  expect({ LIBRARY_SCHEMA_VERSION, schema }).toEqual({
    LIBRARY_SCHEMA_VERSION: 18,
    schema: 'sha256:84c65510bc6ed0dd9e0bed8d88a8a4fb5815eed3e0f8493d8e3ea2646ec90311',
  });
});
