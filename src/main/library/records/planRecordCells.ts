/*
 * Turns rows of `plan_records` into records and back, with the lifecycle in one sealed cell and
 * the content in another. Content is a body while the record is live and a tombstone afterwards,
 * and a null `body` tells which to open. Opening a record decrypts and parses both cells, then
 * compares them with the plain columns of the row, because a cell can be readable and still belong
 * elsewhere. `integrityOf` makes the same checks but reports them cell by cell.
 */
import {
  type ParsedPlanRecordPart,
  parsePlanRecordBody,
  parsePlanRecordLifecycle,
  parsePlanRecordTombstone,
} from '#archive-parser/records/planRecords/planRecordParsers.ts';
import {
  type PlanRecordContent,
  type PlanRecordPlace,
  planRecordRowBindingOk,
  storedPlanRecord,
} from '#archive-parser/records/planRecords/planRecordPlace.ts';
import type {
  PlanRecordLifecycle,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { PlanRecordIntegrity } from '#archive-parser/records/plans/libraryIntegrity.ts';
import {
  MAX_PLAN_RECORD_BODY_BYTES,
  MAX_PLAN_RECORD_BODY_CHARS,
  MAX_PLAN_RECORD_LIFECYCLE_CHARS,
  MAX_PLAN_RECORD_TOMBSTONE_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { orNull, SealedRecordError } from '../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { sealedColumn } from '../database/sealedColumn.ts';

type Row = LibraryRow<'plan_records'>;

/**
 * Encrypts and decrypts the cells of a plan record: its lifecycle, and its body or tombstone.
 * `openOrNull` also checks that they belong together.
 */
export function planRecordCells(port: StorePort) {
  // Bodies have a limit in bytes besides the one in characters; the other two cells are limited in
  // characters alone.
  const bodies = sealedColumn(port, 'plan_records', 'body', {
    read: (value) => soundPart(parsePlanRecordBody(value)),
    unreadable: 'unsupported plan record body',
    maxChars: MAX_PLAN_RECORD_BODY_CHARS,
    maxBytes: MAX_PLAN_RECORD_BODY_BYTES,
    tooLong: 'plan record body exceeds cap',
  });
  const lifecycles = sealedColumn(port, 'plan_records', 'lifecycle', {
    read: (value) => soundPart(parsePlanRecordLifecycle(value)),
    unreadable: 'unsupported plan record lifecycle',
    maxChars: MAX_PLAN_RECORD_LIFECYCLE_CHARS,
    tooLong: 'plan record lifecycle exceeds cap',
  });
  const tombstones = sealedColumn(port, 'plan_records', 'tombstone', {
    read: (value) => soundPart(parsePlanRecordTombstone(value)),
    unreadable: 'unsupported plan record tombstone',
    maxChars: MAX_PLAN_RECORD_TOMBSTONE_CHARS,
    tooLong: 'plan record tombstone exceeds cap',
  });

  const openContent = (row: Row): PlanRecordContent =>
    row.body === null ? tombstones.open(row) : bodies.open(row);

  function open(row: Row): StoredPlanRecord {
    const lifecycle = lifecycles.open(row);
    const content = openContent(row);
    // The plain columns are not encrypted, so a changed one shows up only here. If `client_id` is
    // switched to another client, both cells still decrypt, but the content names the old client
    // and the record is refused.
    if (!planRecordRowBindingOk(placeOfRow(row), lifecycle, content)) {
      throw new SealedRecordError('plan record row binding failed');
    }
    // The times are taken from the row as they stand; `placeOfRow` does not include them in the
    // comparison.
    const times = { createdAtIso: row.created_at, updatedAtIso: row.updated_at };
    return storedPlanRecord(content, lifecycle, times);
  }

  return {
    openOrNull: (row: Row) => orNull(() => open(row)),
    openLifecycleOrNull: (row: Row) => orNull(() => lifecycles.open(row)),
    // Says nothing about whether the content fits its row or lifecycle. `openOrNull` is the one
    // that checks this.
    openContentOrNull: (row: Row) => orNull(() => openContent(row)),

    sealLifecycle: (lifecycle: PlanRecordLifecycle) =>
      lifecycles.seal(lifecycle.recordId, lifecycle),
    /**
     * Encrypts the content of a record into its cell `body` or `tombstone`. The other cell is null.
     */
    sealContent: (content: PlanRecordContent) =>
      'payload' in content
        ? { body: bodies.seal(content.payload.recordId, content), tombstone: null }
        : { body: null, tombstone: tombstones.seal(content.recordId, content) },

    /** Checks each cell by itself, and if both are readable, whether they belong together. */
    integrityOf(row: Row): Omit<PlanRecordIntegrity, 'id'> {
      // The cells are opened separately, so that damage to one does not hide the state of the
      // other.
      const lifecycle = orNull(() => lifecycles.open(row));
      const content = orNull(() => openContent(row));
      // With one cell unreadable there is nothing to compare, and the pair counts as matching. A
      // truncated body thus gives `bodyOk` false but leaves `lifecycleOk` true. If both are
      // readable but do not match, both are reported as damaged.
      const isPair =
        !lifecycle || !content || planRecordRowBindingOk(placeOfRow(row), lifecycle, content);
      const contentOk = content !== null && isPair;
      // A null cell is reported as sound, so a live record has `tombstoneOk` true even when its
      // body is damaged.
      return {
        bodyOk: row.body === null || contentOk,
        lifecycleOk: lifecycle !== null && isPair,
        tombstoneOk: row.tombstone === null || contentOk,
      };
    },
  };
}

/**
 * Drops the reason why a part could not be parsed; the column definitions above supply their own
 * message.
 */
function soundPart<Value>(part: ParsedPlanRecordPart<Value>): Value | null {
  return part.ok ? part.value : null;
}

/**
 * Gives the place that the row claims, read from its plain columns. It proves nothing until it is
 * compared with the sealed content.
 */
export function placeOfRow(row: Row): PlanRecordPlace {
  return {
    recordId: row.id,
    clientId: row.client_id,
    sourcePlanId: row.source_plan_id,
    predecessorRecordId: row.predecessor_record_id,
  };
}
