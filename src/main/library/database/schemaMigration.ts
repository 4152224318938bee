import type { DatabaseSync, SQLOutputValue, StatementSync } from 'node:sqlite';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import {
  deleteMeta,
  LIBRARY_META_KEYS,
  metaValue,
  PLAINTEXT_META_KEYS,
  setMeta,
} from '../../sealedDatabase/libraryMeta.ts';
import {
  decryptLegacyDocForMigration,
  hasCiphertextEnvelope,
  migrateLegacyDoc,
} from '../../sealedDatabase/sealedCell.ts';
import { assertKeyCheckSentinel } from './keyCheck.ts';
import { type CellPlace, ciphertextContext, type LibraryCells } from './libraryCells.ts';
import {
  createMissingIndexes,
  createMissingTriggers,
  LIBRARY_ENCRYPTED_COLUMNS,
  LIBRARY_TABLES,
  PLAN_RECORD_TRIGGERS,
  tableDefinition,
} from './librarySchema.ts';

/**
 * Raise this with every change of the schema, even a new table or column: a program that does not
 * know the change must not open the library.
 */
export const LIBRARY_SCHEMA_VERSION = 18;

/**
 * Thrown if a library is opened read-only before the desktop process has created its tables or
 * upgraded them. If the file is missing, SQLite throws an error of its own.
 */
export class LibraryDesktopMigrationRequiredError extends Error {
  override readonly name = 'LibraryDesktopMigrationRequiredError';
  readonly foundVersion: number;

  constructor(foundVersion: number) {
    super(`library schema ${foundVersion} has to be upgraded by the desktop program first`);
    this.foundVersion = foundVersion;
  }
}

export function assertCompatibleSchemaVersion(stored: unknown): void {
  const version = Number(stored);
  if (version <= LIBRARY_SCHEMA_VERSION || Number.isNaN(version)) return;
  throw new Error(
    `library schema ${version} is newer than supported schema ${LIBRARY_SCHEMA_VERSION}`,
  );
}

interface OldLibrary extends LibraryCells {
  readonly db: DatabaseSync;
  readonly key: Uint8Array;
  stmt(sql: string): StatementSync;
}
type Skip = (table: string, rowId: string) => void;

/**
 * Upgrades an older library to the current schema, inside the transaction that opens it. The caller
 * has already added missing tables and columns. Returns how many rows have cells that this upgrade
 * could not decrypt: these cells stay unchanged.
 */
export function migrateSchema(library: OldLibrary, storedVersion: unknown): number {
  const version = Number(storedVersion);
  if (version >= LIBRARY_SCHEMA_VERSION) return 0;
  const skipped = new Set<string>();
  const skip: Skip = (table, rowId) => skipped.add(JSON.stringify([table, rowId]));
  if (version === 1) takeIdsFromPlanDocuments(library, skip);
  if (version <= 8) rebuildTaxChecklistsWithoutUniqueAdoption(library.db);
  // All versions before 18 need this step.
  migrateLegacyCiphertexts(library, skip);

  const count = LIBRARY_META_KEYS.migrationSkippedRows;
  if (skipped.size > 0) setMeta(library, count, String(skipped.size));
  else deleteMeta(library, count);
  setMeta(library, LIBRARY_META_KEYS.schemaVersion, String(LIBRARY_SCHEMA_VERSION));
  return skipped.size;
}

/**
 * In version 1, a plan's row could have another id than the plan's text. The row now gets the id
 * from the text, unless another plan has it.
 */
function takeIdsFromPlanDocuments(library: OldLibrary, skip: Skip): void {
  const { key, stmt } = library;
  const isTaken = (id: string) => stmt('SELECT 1 FROM plans WHERE id = ?').get(id) !== undefined;
  for (const id of idsOf(library, 'plans')) {
    const { meta = null, doc = null } =
      stmt('SELECT meta, doc FROM plans WHERE id = ?').get(id) ?? {};
    if (meta === null || doc === null) continue;
    const isMetaDone = isMigrated(library, ['plans', id, 'meta'], meta);
    const isDocDone = isMigrated(library, ['plans', id, 'doc'], doc);
    if (isMetaDone && isDocDone) continue;

    const row = orNull(() => {
      const ownId = isDocDone ? id : (planIdIn(decryptLegacyDocForMigration(key, doc)) ?? id);
      const newId = isMetaDone || isTaken(ownId) ? id : ownId;
      const bind = (cell: SQLOutputValue, field: string) =>
        migrateLegacyDoc(key, cell, ciphertextContext('plans', newId, field));
      return {
        id: newId,
        meta: isMetaDone ? meta : bind(meta, 'meta'),
        doc: isDocDone ? doc : bind(doc, 'doc'),
      };
    });
    if (row === null) skip('plans', id);
    else
      stmt('UPDATE plans SET id = ?, meta = ?, doc = ? WHERE id = ?').run(
        row.id,
        row.meta,
        row.doc,
        id,
      );
  }
}

function planIdIn(json: string): string | null {
  const document = parseJson(json);
  const id = isPlainRecord(document) ? document['id'] : null;
  return typeof id === 'string' && id.trim() !== '' ? id : null;
}

/** Since version 9, several tax checklists may have the same `adoption_identity`. */
function rebuildTaxChecklistsWithoutUniqueAdoption(db: DatabaseSync): void {
  const columns = Object.keys(LIBRARY_TABLES.tax_checklists).join();
  db.exec(`
    CREATE TABLE ${tableDefinition('tax_checklists', 'tax_checklists_v9')};
    INSERT INTO tax_checklists_v9 (${columns}) SELECT ${columns} FROM tax_checklists ORDER BY rowid;
    DROP TABLE tax_checklists;
    ALTER TABLE tax_checklists_v9 RENAME TO tax_checklists;`);
  createMissingIndexes(db);
}

/**
 * Since version 18, cells are bound to their table, row and column. Encrypts older cells again in
 * this way, apart from unreadable ones.
 */
function migrateLegacyCiphertexts(library: OldLibrary, skip: Skip): void {
  const { db, stmt } = library;
  // First, because it throws if the key is wrong. Otherwise every cell would be tried in vain.
  migrateKeyCheck(library, skip);
  for (const trigger of Object.keys(PLAN_RECORD_TRIGGERS)) db.exec(`DROP TRIGGER ${trigger}`);
  for (const [table, column] of LIBRARY_ENCRYPTED_COLUMNS) {
    for (const id of idsOf(library, table)) {
      const cell = stmt(`SELECT ${column} AS cell FROM ${table} WHERE id = ?`).get(id)?.['cell'];
      const bound = boundCell(library, [table, id, column], cell, skip);
      if (bound) stmt(`UPDATE ${table} SET ${column} = ? WHERE id = ?`).run(bound, id);
    }
  }
  for (const { key, value } of stmt('SELECT key, value FROM meta').all()) {
    const name = String(key);
    if (PLAINTEXT_META_KEYS.includes(name) || name === LIBRARY_META_KEYS.keyCheck) continue;
    const bound = boundCell(library, ['meta', name, 'value'], value, skip);
    if (bound) setMeta(library, name, bound);
  }
  createMissingTriggers(db);
}

function migrateKeyCheck(library: OldLibrary, skip: Skip): void {
  const name = LIBRARY_META_KEYS.keyCheck;
  const cell = metaValue(library, name);
  if (cell === undefined || cell === null) return;
  if (!(cell instanceof Uint8Array)) {
    skip('meta', name);
    return;
  }
  const context = ciphertextContext('meta', name, 'value');
  const bound = orNull(() => migrateLegacyDoc(library.key, cell, context));
  // If the cell cannot be decrypted in the old format, it must be bound already.
  // `assertKeyCheckSentinel` throws if it is not.
  if (bound) setMeta(library, name, bound);
  else assertKeyCheckSentinel(library, cell);
}

/**
 * Null if the cell stays unchanged, because it is empty, already bound or unreadable. An unreadable
 * cell is reported to `skip`.
 */
function boundCell(
  library: OldLibrary,
  place: CellPlace,
  cell: unknown,
  skip: Skip,
): Buffer | null {
  if (cell === null || isMigrated(library, place, cell)) return null;
  const bound = orNull(() => migrateLegacyDoc(library.key, cell, ciphertextContext(...place)));
  if (!bound) skip(place[0], place[1]);
  return bound;
}

function isMigrated({ canDecrypt }: OldLibrary, place: CellPlace, cell: unknown): boolean {
  return cell instanceof Uint8Array && hasCiphertextEnvelope(cell) && canDecrypt(...place, cell);
}

/**
 * Reads all ids at once, because the caller changes the table, which must not happen while a
 * statement still reads it.
 */
function idsOf({ stmt }: OldLibrary, table: string): string[] {
  return stmt(`SELECT id FROM ${table}`)
    .all()
    .map(({ id }) => String(id));
}
