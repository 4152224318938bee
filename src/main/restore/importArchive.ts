import type { ComponentReader } from '#archive-parser/archive/componentReaders.ts';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import {
  ARCHIVE_STORES,
  type ArchiveStore,
  recordIdOf,
  type StoreId,
} from '#archive-parser/archive/stores.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { ExportStore } from '../archiveStores/exportStore.ts';
import type { ImportOutcome } from '../library/database/importRecords.ts';
import type { StorePort } from '../library/database/libraryCore.ts';

/** Counts what became of a store's records. The outcomes add up to `source`. */
export interface StoreEquation extends Record<ImportOutcome, number> {
  readonly storeId: StoreId;
  readonly source: number;
  /** How many records were read back and match those of the archive. */
  decryptTested: number;
}

type Stores = Readonly<Record<StoreId, ExportStore>>;

/**
 * Imports an archive, store by store, and reads back every record that it wrote. Nobody else may
 * use the library meanwhile. `replaced` names the settings that the user wants from the archive.
 */
export function importArchive(
  port: Pick<StorePort, 'transact'>,
  stores: Stores,
  components: ReadonlyMap<StoreId, ComponentReader>,
  replaced: ReadonlySet<StoreId> = new Set(),
): StoreEquation[] {
  const conflicts = createConflictMemory();
  return [...components].map(([storeId, component]) => {
    const { insert, replace, has, settle } = stores[storeId];
    const take = (replaced.has(storeId) && replace) || insert;
    const equation = emptyEquation(storeId, component.logicalCount);
    const written = new Map<string, ImportOutcome>();

    const importRecords = () =>
      component.forEachRecord((value) => {
        const record = value as JsonRecord;
        const outcome = conflicts.isHeld(storeId, record) ? 'conflicts' : take(record);
        conflicts.note(storeId, record, outcome);
        equation[outcome] += 1;
        // `take` has already read the stored record, to compare it with the archived one.
        if (outcome === 'identical') equation.decryptTested += 1;
        if (WRITTEN.includes(outcome)) written.set(idIn(storeId, record), outcome);
      });
    // A plan record may come before its predecessor. Its import then turns off foreign keys, which
    // SQLite cannot do inside a transaction.
    if (ARCHIVE_STORES[storeId].kind === 'package') importRecords();
    else port.transact(importRecords);

    settle?.(new Set(written.keys()));
    for (const [id, outcome] of written) {
      if (has(id)) continue;
      equation[outcome] -= 1;
      equation.deliberatelySkipped += 1;
      written.delete(id);
    }
    component.forEachRecord((record) => {
      // If the record is already stored, `insert` only compares it with the archived one.
      if (!written.has(idIn(storeId, record as JsonRecord))) return;
      if (insert(record as JsonRecord) !== 'identical') {
        throw new CompleteExportError('decrypt_test_failed', { storeId });
      }
      equation.decryptTested += 1;
    });
    return equation;
  });
}

const WRITTEN: readonly ImportOutcome[] = ['inserted', 'quarantined', 'replaced'];

function emptyEquation(storeId: StoreId, source: number): StoreEquation {
  return {
    storeId,
    source,
    inserted: 0,
    identical: 0,
    conflicts: 0,
    quarantined: 0,
    deliberatelySkipped: 0,
    replaced: 0,
    decryptTested: 0,
  };
}

/** The id of a setting is the name of its store. */
function idIn(storeId: StoreId, record: JsonRecord): string {
  return ARCHIVE_STORES[storeId].kind === 'single' ? storeId : recordIdOf(record);
}

/**
 * Remembers which records were left out because of a conflict. Records that depend on them are left
 * out, too. Otherwise they would refer to a different record than in the archive.
 */
function createConflictMemory() {
  const conflicting = new Map<StoreId, Set<string>>();
  return {
    isHeld: (storeId: StoreId, record: JsonRecord): boolean =>
      (storeOf(storeId).references?.(record) ?? []).some(
        ({ to, id, holds }) => holds && conflicting.get(to)?.has(id),
      ),
    note(storeId: StoreId, record: JsonRecord, outcome: ImportOutcome): void {
      const names = conflicting.get(storeId) ?? new Set();
      conflicting.set(storeId, names);
      const alias = storeOf(storeId).alias?.(record);
      if (outcome === 'conflicts') {
        names.add(recordIdOf(record));
        if (alias) names.add(alias);
      } else if (alias && outcome !== 'deliberatelySkipped') {
        // This record now has the alias (`ArchiveStore.alias`), so other records may refer to it.
        names.delete(alias);
      }
    },
  };
}

function storeOf(storeId: StoreId): ArchiveStore<StoreId> {
  return ARCHIVE_STORES[storeId];
}
