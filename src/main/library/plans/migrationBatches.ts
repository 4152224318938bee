import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { rowOf } from '../database/recordTable.ts';
import { sealedColumn } from '../database/sealedColumn.ts';

/** The clients who came over from another planner together. All else in a batch stays as it is. */
interface MigrationBatch extends JsonRecord {
  readonly entries: readonly JsonRecord[];
}

/**
 * Takes a client out of every batch, inside the caller's transaction. A batch goes with its last
 * client, and so does one that nobody can read, since it may name this one.
 */
export function purgeClientFromMigrationBatches(port: StorePort, clientId: string): void {
  const bodies = batchBodies(port);
  const at = port.now().toISOString();
  for (const { id, batch } of storedBatches(port)) {
    const rest = batch && withoutClient(batch, clientId);
    if (rest && rest.entries.length === batch.entries.length) continue;
    if (rest && rest.entries.length > 0) {
      port
        .stmt('UPDATE migration_batches SET body = ?, updated_at = ? WHERE id = ?')
        .run(bodies.seal(id, rest), at, id);
    } else {
      port.stmt('DELETE FROM migration_batches WHERE id = ?').run(id);
    }
  }
}

/** How many batches would change if the client went. */
export function countMigrationBatchesOf(port: StorePort, clientId: string): number {
  const isTheirs = (entry: JsonRecord) => entry['clientId'] === clientId;
  return storedBatches(port).filter(({ batch }) => !batch || batch.entries.some(isTheirs)).length;
}

function storedBatches(port: StorePort) {
  const bodies = batchBodies(port);
  return port.rows<{ id: string }>('SELECT id FROM migration_batches').map(({ id }) => {
    const row = rowOf(port, 'migration_batches', id) as LibraryRow<'migration_batches'>;
    return { id, batch: orNull(() => bodies.open(row)) };
  });
}

function batchBodies(port: StorePort) {
  return sealedColumn(port, 'migration_batches', 'body', {
    read: (value) => (isMigrationBatch(value) ? value : null),
    unreadable: 'unsupported migration batch body',
  });
}

function withoutClient(batch: MigrationBatch, clientId: string): MigrationBatch {
  const isOther = (entry: unknown) => !isPlainRecord(entry) || entry['clientId'] !== clientId;
  const { frozenEntries, completedAtIso } = batch;
  const entries = batch.entries.filter(isOther);
  const included = entries.filter((entry) => !entry['exclusion']).length;
  const excluded = entries.length - included;
  return {
    ...batch,
    entries,
    ...(Array.isArray(frozenEntries) && { frozenEntries: frozenEntries.filter(isOther) }),
    ...(Boolean(completedAtIso) && {
      completionSummary: { included, excluded, approvedPlans: included },
    }),
  };
}

function isMigrationBatch(value: unknown): value is MigrationBatch {
  return (
    isPlainRecord(value) && Array.isArray(value['entries']) && value['entries'].every(isPlainRecord)
  );
}
