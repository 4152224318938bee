import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import {
  type PlanRecordContent,
  planRecordPlace,
  planRecordRowBindingOk,
  storedPlanRecord,
} from '#archive-parser/records/planRecords/planRecordPlace.ts';
import type {
  PlanRecordLifecycle,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { hasRow, rowOf } from '../database/recordTable.ts';
import type { planRecordCells } from './planRecordCells.ts';

/**
 * Stores a new record, unless its id is taken, its client is missing, or it does not fit its plan
 * or its predecessor.
 */
export function insertPlanRecordRow(
  port: StorePort,
  cells: ReturnType<typeof planRecordCells>,
  content: PlanRecordContent,
  lifecycle: PlanRecordLifecycle,
): Answer<StoredPlanRecord> {
  const place = planRecordPlace(content);
  if (!planRecordRowBindingOk(place, lifecycle, content)) return refuse('invalid_input');
  return withImportedPredecessorFk(port, place.predecessorRecordId, lifecycle, () =>
    port.transact(() => {
      const reason = insertionRefusal(port, cells, content, lifecycle);
      if (reason) return refuse(reason);
      const at = port.now().toISOString();
      const { body, tombstone } = cells.sealContent(content);
      port
        .stmt(
          `INSERT INTO plan_records (id, client_id, source_plan_id, predecessor_record_id,
            body, lifecycle, tombstone, created_at, updated_at)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        )
        .run(
          place.recordId,
          place.clientId,
          place.sourcePlanId,
          place.predecessorRecordId,
          body,
          cells.sealLifecycle(lifecycle),
          tombstone,
          at,
          at,
        );
      return answer(storedPlanRecord(content, lifecycle, { createdAtIso: at, updatedAtIso: at }));
    }),
  );
}

/**
 * Runs `insert`, without checking foreign keys if an imported record names a missing predecessor.
 * The predecessor may be imported later, or never.
 */
function withImportedPredecessorFk<Value>(
  port: StorePort,
  predecessorId: string | null,
  { trust }: PlanRecordLifecycle,
  insert: () => Value,
): Value {
  const isThere = predecessorId === null || hasRow(port, 'plan_records', predecessorId);
  if (isThere || trust !== 'imported-unverified') return insert();
  if (port.db.isTransaction) {
    throw new Error(
      'withImportedPredecessorFk must not relax foreign keys inside a transaction: the PRAGMA would be ignored',
    );
  }
  port.db.exec('PRAGMA foreign_keys = OFF');
  try {
    return insert();
  } finally {
    port.db.exec('PRAGMA foreign_keys = ON');
  }
}

function insertionRefusal(
  port: StorePort,
  cells: ReturnType<typeof planRecordCells>,
  content: PlanRecordContent,
  { trust }: PlanRecordLifecycle,
): RefusalReason | null {
  const { recordId, clientId, sourcePlanId, predecessorRecordId } = planRecordPlace(content);
  if (!hasRow(port, 'clients', clientId)) return 'not_found';
  if (hasRow(port, 'plan_records', recordId)) return 'conflict';
  const payload = 'payload' in content ? content.payload : null;

  if (predecessorRecordId !== null) {
    const row = rowOf(port, 'plan_records', predecessorRecordId);
    if (!row && trust !== 'imported-unverified') return 'not_found';
    if (row && (row.client_id !== clientId || row.source_plan_id !== sourcePlanId)) {
      return 'invalid_input';
    }
    // The id alone proves nothing: the predecessor must also have the content on which the new
    // record is based.
    if (row && payload?.predecessor) {
      const predecessor = cells.openContentOrNull(row);
      if (!predecessor) return 'corrupted';
      if (predecessor.payloadSha256 !== payload.predecessor.payloadSha256) return 'invalid_input';
    }
  }

  // An imported record may be older than the plan that has this id now: its own plan may have been
  // deleted before another client got one with the same id.
  if (trust === 'imported-unverified') return null;
  const plan = payload && rowOf(port, 'plans', sourcePlanId);
  return plan && plan.client_id !== clientId ? 'invalid_input' : null;
}
