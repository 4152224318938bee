/*
 * Stores plan records in the `plan_records` table, where the lifecycle is sealed apart from the
 * content, so each can be written without the other. Input is parsed or checked before a write,
 * and failures come back as refusals with a reason. Lifecycle updates and tombstones share one
 * batch routine, which checks the whole batch, writes it in a transaction and reads the records
 * back before it answers. Lists are built from remembered summaries without the long texts, and
 * inserts and changes make the store forget the summaries they outdate.
 */
import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import { validPlanRecordId } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { planRecordHistoryIsAppendOnly } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import {
  type ParsedPlanRecordPart,
  parsePlanRecordBody,
  parsePlanRecordLifecycle,
  parsePlanRecordTombstone,
} from '#archive-parser/records/planRecords/planRecordParsers.ts';
import {
  type PlanRecordContent,
  planRecordRowBindingOk,
} from '#archive-parser/records/planRecords/planRecordPlace.ts';
import type {
  ListedPlanRecord,
  LivePlanRecord,
  PlanRecordLifecycle,
  PlanRecordTombstone,
  StoredPlanRecord,
  UnreadablePlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { isRevision } from '#archive-parser/records/recordKinds.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { newestIds, rememberedSummaries, rowOf } from '../database/recordTable.ts';
import { placeOfRow, planRecordCells } from './planRecordCells.ts';
import { insertPlanRecordRow } from './planRecordInsertion.ts';

type Row = LibraryRow<'plan_records'>;

export interface PlanRecordFilter {
  readonly clientId?: string | undefined;
  readonly sourcePlanId?: string | undefined;
  /** Null selects the records that have no predecessor. */
  readonly predecessorRecordId?: string | null | undefined;
}

/**
 * `expectedRevision` is the revision the caller last saw. The write steps compare it with the
 * stored one and refuse with 'revision_conflict' if another change came first.
 */
interface RecordChange {
  readonly id: string;
  readonly expectedRevision: number;
}

/**
 * `next` is the whole new lifecycle, not a patch, and has to carry the next revision: with
 * `expectedRevision` 4 it must say 5.
 */
export interface LifecycleUpdate extends RecordChange {
  readonly next: PlanRecordLifecycle;
}

export interface PlanRecordPurge extends RecordChange {
  readonly tombstone: PlanRecordTombstone;
}

/**
 * Plan records: the evidence of what advisers presented to their clients. A body never changes, but
 * it can be replaced by a tombstone. Callers have to check whether a lifecycle may change its
 * status.
 */
export function planRecordStore(port: StorePort) {
  const cells = planRecordCells(port);
  const summaries = rememberedSummaries<ListedPlanRecord>(port);
  const rowWith = (id: string) => rowOf(port, 'plan_records', id);

  /**
   * Changes all these records or none. If one of them is damaged afterwards, all changes are
   * undone.
   */
  function changeTogether<Change extends RecordChange>(
    changes: readonly Change[],
    isSound: (change: Change) => boolean,
    write: (change: Change, row: Row, atIso: string) => RefusalReason | null,
  ): Answer<readonly StoredPlanRecord[]> {
    // The set drops repeated ids, so changes to a, b and a leave 2 ids for 3 changes and are
    // refused. An empty batch is refused, too.
    const ids = new Set(changes.map(({ id }) => id));
    const areSound =
      ids.size > 0 &&
      ids.size === changes.length &&
      changes.every((change) => isRevision(change.expectedRevision) && isSound(change));
    if (!areSound) return refuse('invalid_input');
    return port.transact(() => {
      // Read once, so that all records of the batch get the same time of update.
      const atIso = port.now().toISOString();
      for (const change of changes) {
        const row = rowWith(change.id);
        // `write` returns null when it has written. The first reason ends the batch, and the
        // refusal leaves the transaction without touching the remaining changes.
        const reason = row ? write(change, row, atIso) : 'not_found';
        if (reason) return refuse(reason);
        summaries.forget(change.id);
      }
      // Read again after all the writes, in the order of `changes`, which lets a caller with one
      // change take the first element. The cast holds because the loop has found a row for each
      // id.
      const records = changes.map(({ id }) => cells.openOrNull(rowWith(id) as Row));
      return records.every((record) => record !== null) ? answer(records) : refuse('corrupted');
    });
  }

  function insert(
    content: ParsedPlanRecordPart<PlanRecordContent>,
    lifecycle: ParsedPlanRecordPart<PlanRecordLifecycle>,
  ): Answer<StoredPlanRecord> {
    // Both parts arrive as parse results, so this one check covers records with content and purged
    // ones alike.
    if (!content.ok || !lifecycle.ok) return refuse('invalid_input');
    // A summary may be left from an earlier record with this id, since discarding a draft does not
    // forget it.
    summaries.forget(lifecycle.value.recordId);
    return insertPlanRecordRow(port, cells, content.value, lifecycle.value);
  }

  function updatePlanRecordLifecycles(updates: readonly LifecycleUpdate[]) {
    return changeTogether(
      updates,
      ({ id, expectedRevision, next }) =>
        parsePlanRecordLifecycle(next).ok &&
        next.recordId === id &&
        next.revision === expectedRevision + 1,
      ({ id, expectedRevision, next }, row, atIso) => {
        // The lifecycle is opened without the content, so a purged record can be updated as well.
        // The revision is compared before the digest and the history, so a caller with an outdated
        // copy learns of the conflict first.
        const stored = cells.openLifecycleOrNull(row);
        if (!stored) return 'corrupted';
        if (stored.revision !== expectedRevision) return 'revision_conflict';
        // The digest ties the lifecycle to its content. An update must repeat it, or the lifecycle
        // would describe another body than the one in the row.
        if (stored.payloadSha256 !== next.payloadSha256) return 'invalid_input';
        if (!planRecordHistoryIsAppendOnly(stored.history, next.history)) return 'invalid_state';
        port
          .stmt('UPDATE plan_records SET lifecycle = ?, updated_at = ? WHERE id = ?')
          .run(cells.sealLifecycle(next), atIso, id);
        return null;
      },
    );
  }

  return {
    /** Stores a record with its content, whether captured here or imported. */
    insertPlanRecord: (body: unknown, lifecycle: unknown) =>
      insert(parsePlanRecordBody(body), parsePlanRecordLifecycle(lifecycle)),

    /** Stores an imported record whose content was removed before. */
    insertPurgedPlanRecord: (tombstone: unknown, lifecycle: unknown) =>
      insert(parsePlanRecordTombstone(tombstone), parsePlanRecordLifecycle(lifecycle)),

    loadPlanRecord(id: unknown): Answer<StoredPlanRecord> {
      if (!validPlanRecordId(id)) return refuse('invalid_input');
      const row = rowWith(id);
      if (!row) return refuse('not_found');
      const record = cells.openOrNull(row);
      return record ? answer(record) : refuse('corrupted');
    },

    /** The newest first. */
    listPlanRecords(filter: PlanRecordFilter = {}): ListedPlanRecord[] {
      summaries.refresh();
      return newestIds(port, 'plan_records', 'created_at', columnsOf(filter)).map((id) => {
        const known = summaries.get(id);
        if (known) return known;
        // The id was read from the table just before, hence the cast.
        const row = rowWith(id) as Row;
        const record = cells.openOrNull(row);
        // A record that does not open is listed from its plain columns and not remembered, so the
        // next listing tries to open it again.
        return record ? summaries.keep(id, listedRecord(record)) : unreadableRecord(row);
      });
    },

    /**
     * Returns the full records for a backup. Refused if one is unreadable, because the backup would
     * lack it without notice.
     */
    exportPlanRecords(clientId?: string): Answer<readonly StoredPlanRecord[]> {
      // Without `clientId` the filter is empty and the records of all clients are exported. If
      // there are none, the answer is an empty list, not a refusal.
      const ids = newestIds(port, 'plan_records', 'created_at', columnsOf({ clientId }));
      const records = ids.map((id) => cells.openOrNull(rowWith(id) as Row));
      return records.every((record) => record !== null) ? answer(records) : refuse('corrupted');
    },

    updatePlanRecordLifecycles,

    updatePlanRecordLifecycle(
      id: string,
      expectedRevision: number,
      next: PlanRecordLifecycle,
    ): Answer<StoredPlanRecord> {
      const updated = updatePlanRecordLifecycles([{ id, expectedRevision, next }]);
      return updated.ok ? answer(updated.value[0] as StoredPlanRecord) : updated;
    },

    /**
     * Replaces the contents of records by tombstones, for good. Their lifecycles and revisions do
     * not change.
     */
    writePlanRecordTombstones: (purges: readonly PlanRecordPurge[]) =>
      changeTogether(
        purges,
        ({ id, tombstone }) => parsePlanRecordTombstone(tombstone).ok && tombstone.recordId === id,
        ({ id, expectedRevision, tombstone }, row, atIso) => {
          // A purge leaves the revision as it was, so the revision cannot show that the content is
          // already gone. The missing body does, and a second tombstone is refused.
          if (row.body === null) return 'invalid_state';
          const lifecycle = cells.openLifecycleOrNull(row);
          if (!lifecycle) return 'corrupted';
          if (lifecycle.revision !== expectedRevision) return 'revision_conflict';
          if (lifecycle.payloadSha256 !== tombstone.payloadSha256) return 'invalid_input';
          // The tombstone names the status in which the record ended. It has to be the current
          // one, so a change of status must be stored before the purge.
          if (lifecycle.status !== tombstone.terminal) return 'invalid_state';
          // Checks the tombstone and the lifecycle against the row's own columns, so that a
          // tombstone made for another place is not written here.
          const isOfRow = planRecordRowBindingOk(placeOfRow(row), lifecycle, tombstone);
          if (!isOfRow) return 'invalid_input';
          // Body and tombstone are sealed together and written by one statement, so no row is left
          // between the two states. The lifecycle column is not touched.
          const sealed = cells.sealContent(tombstone);
          port
            .stmt('UPDATE plan_records SET body = ?, tombstone = ?, updated_at = ? WHERE id = ?')
            .run(sealed.body, sealed.tombstone, atIso, id);
          return null;
        },
      ),

    discardPlanRecordDraft(id: unknown, expectedRevision: unknown): Answer<null> {
      if (!validPlanRecordId(id) || !isRevision(expectedRevision)) return refuse('invalid_input');
      return port.transact(() => {
        const row = rowWith(id);
        if (!row) return refuse('not_found');
        const lifecycle = cells.openLifecycleOrNull(row);
        if (!lifecycle) return refuse('corrupted');
        // Rows in another status are never deleted here; they can lose their content to a
        // tombstone but keep their lifecycle. As the status is checked first, an outdated revision
        // of such a record gives 'invalid_state'.
        if (lifecycle.status !== 'draft') return refuse('invalid_state');
        if (lifecycle.revision !== expectedRevision) return refuse('revision_conflict');
        port.stmt('DELETE FROM plan_records WHERE id = ?').run(id);
        return answer(null);
      });
    },

    planRecordIntegrityOf: cells.integrityOf,
  };
}

/**
 * Turns a filter into column values. Undefined leaves a column out, while null stays as a value to
 * match: `{ clientId: 'a', predecessorRecordId: null }` gives `{ client_id: 'a',
 * predecessor_record_id: null }`.
 */
function columnsOf({
  clientId,
  sourcePlanId,
  predecessorRecordId,
}: PlanRecordFilter): Partial<Row> {
  return {
    ...(clientId !== undefined && { client_id: clientId }),
    ...(sourcePlanId !== undefined && { source_plan_id: sourcePlanId }),
    ...(predecessorRecordId !== undefined && { predecessor_record_id: predecessorRecordId }),
  };
}

function listedRecord(record: StoredPlanRecord): ListedPlanRecord {
  return record.kind === 'live' ? withoutLongTexts(record) : record;
}

/** Leaves out the long texts. They make up most of a record, and no list shows them. */
function withoutLongTexts({ body, ...record }: LivePlanRecord): ListedPlanRecord {
  // The underscored names take the long texts out of the copies. The record itself is not changed,
  // so the caller's full version stays whole.
  const { json: _plan, canonicalInputJson: _input, ...plan } = body.payload.plan;
  const { patchJson: _patch, ...scenarioDiff } = body.payload.scenarioDiff;
  const { json: _report, ...results } = body.payload.results;
  const payload = { ...body.payload, plan, scenarioDiff, results };
  return { ...record, body: { ...body, payload } };
}

/**
 * Uses the row's plain columns alone, because the sealed cells are what could not be read.
 */
function unreadableRecord(row: Row): UnreadablePlanRecord {
  const { recordId: id, ...place } = placeOfRow(row);
  return {
    kind: 'corrupted',
    id,
    ...place,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
  };
}
