import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { type LibraryTable, TABLES_OF_CLIENTS } from '../database/librarySchema.ts';
import { hasRow } from '../database/recordTable.ts';
import type { migrationBatchStore } from '../records/intake/migrationBatches.ts';
import { purgeClientFromScanSessions } from '../records/monitoring/scanPurge.ts';
import { deletePlanBelongings } from './plans.ts';

/** Removes clients with their plans and records. */
export function clientDeletionStore(
  port: StorePort,
  {
    purgeClientFromMigrationBatches,
  }: Pick<ReturnType<typeof migrationBatchStore>, 'purgeClientFromMigrationBatches'>,
) {
  const { db, rows, stmt, transact } = port;

  /** Deletes a client with all plans and records. Must run inside the caller's transaction. */
  function cascadeDeleteClient(clientId: string): void {
    const deleteFrom = (table: LibraryTable) =>
      stmt(`DELETE FROM ${table} WHERE client_id = ?`).run(clientId);
    purgeClientFromMigrationBatches(clientId);
    // Done before the scans are purged, because a household's entry in a scan cannot be deleted
    // while the review queue refers to it.
    deleteFrom('review_queue_items');
    purgeClientFromScanSessions(port, clientId);
    const plans = rows<{ id: string }>('SELECT id FROM plans WHERE client_id = ?', clientId);
    for (const { id } of plans) deletePlanBelongings(port, id);
    // Checks references only at the end of the transaction, so that the order of the tables does
    // not matter.
    db.exec('PRAGMA defer_foreign_keys = ON');
    for (const table of TABLES_OF_CLIENTS) deleteFrom(table);
    stmt('DELETE FROM clients WHERE id = ?').run(clientId);
  }

  return {
    cascadeDeleteClient,

    deleteClient(id: string) {
      return transact(() => {
        if (!hasRow(port, 'clients', id)) return refuse('not_found');
        cascadeDeleteClient(id);
        return answer(null);
      });
    },

    deleteArchivedClients() {
      return transact(() => {
        const archived = rows<{ id: string }>('SELECT id FROM clients WHERE archived <> 0');
        for (const { id } of archived) cascadeDeleteClient(id);
        return answer({ deleted: archived.length });
      });
    },
  };
}
