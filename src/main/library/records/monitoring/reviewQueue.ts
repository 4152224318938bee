/*
 * Lists, loads, changes and exports the items of the review queue. The projection judges whether
 * each finding still holds, while the item's body keeps its notes and history; a detail joins the
 * two. Changes share one path that checks the input, opens the body, applies the rules, writes the
 * result and loads it again, all in one transaction. Each operation reads the clock once where it
 * can and passes that instant on, so that validity and time stamps agree.
 */
import type * as z from 'zod';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  applyAddNote,
  applyAssign,
  applyDismiss,
  applyReopen,
  applyResolve,
  applySetReviewDate,
  applySetStatus,
  applySnooze,
  type ChangedReviewQueueItem,
  REVIEW_QUEUE_INPUTS,
  type ReviewQueueInput,
} from '#archive-parser/records/monitoring/reviewQueueChanges.ts';
import type {
  ReviewQueueItemBody,
  ReviewQueueLink,
} from '#archive-parser/records/monitoring/reviewQueueItem.ts';
import type {
  ReviewQueueItemDetail,
  ReviewQueueItemSummary,
  ReviewQueueSnapshot,
} from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { type ChangeStamp, isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import { REVIEW_QUEUE_EXPORT_SOURCE_BYTE_CAP } from '#archive-parser/records/recordLimits.ts';
import { readAs } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { orNull, unlessTooLarge } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { hasRow, rowOf } from '../../database/recordTable.ts';
import type { planStore } from '../../plans/plans.ts';
import type { reviewQueueProjection } from './reviewQueueProjection.ts';
import type { reviewQueueRows } from './reviewQueueRows.ts';
import type { scanRows } from './scanRows.ts';

/** Items of the review queue, with their notes and history. */
export interface ReviewQueueExportProjection {
  readonly generatedAtIso: string;
  /**
   * The engine that runs now, which may differ from the one that made the scan.
   */
  readonly currentEngineVersion: string;
  readonly items: readonly ReviewQueueItemDetail[];
}

interface Sources {
  readonly plans: Pick<ReturnType<typeof planStore>, 'getPlanClientId'>;
  readonly scans: Pick<ReturnType<typeof scanRows>, 'scansOfClient'>;
  readonly queue: ReturnType<typeof reviewQueueRows>;
  readonly projection: ReturnType<typeof reviewQueueProjection>;
}

/** The review queue: what fleet scans have found, and what advisers do about it. */
export function reviewQueueStore(port: StorePort, { plans, scans, queue, projection }: Sources) {
  const { transact, now } = port;
  const { projectReviewQueueItems } = projection;

  /** Null if the item cannot be read. */
  function detailOf(summary: ReviewQueueItemSummary): ReviewQueueItemDetail | null {
    // The summary has neither notes nor history, so the row is read and its body opened here.
    const row = queue.getReviewQueueRow(summary.id);
    const body = row && orNull(() => queue.openReviewQueueBody(row));
    return body ? { ...summary, notes: body.notes, history: body.history } : null;
  }

  // Call it inside a transaction, since it reads the item more than once and the reads must agree.
  function loadWithin(id: string, at: Date): Answer<ReviewQueueItemDetail> {
    const [item] = projectReviewQueueItems([id], at).items;
    const detail = item && detailOf(item);
    if (detail) return answer(detail);
    // The projection leaves out an unreadable item just as it does a missing one, so the row
    // itself is asked which of the two it is.
    return refuse(hasRow(port, 'review_queue_items', id) ? 'corrupted' : 'not_found');
  }

  /**
   * Creates the operation for one kind of change. `admit` can refuse the change before `apply`
   * checks the item's own rules.
   */
  function change<Schema extends z.ZodType>(
    schema: Schema,
    apply: (
      body: ReviewQueueItemBody,
      input: z.output<Schema>,
      made: ChangeStamp,
    ) => ChangedReviewQueueItem,
    admit: (
      body: ReviewQueueItemBody,
      input: z.output<Schema>,
    ) => 'source_invalid' | 'invalid_input' | null = () => null,
  ) {
    return (id: unknown, sent: unknown, actor: string | null): Answer<ReviewQueueItemDetail> => {
      const input = readAs(schema, sent);
      if (!isRecordId(id) || !input || !isActor(actor)) return refuse('invalid_input');
      return transact(() => {
        const row = queue.getReviewQueueRow(id);
        if (!row) return refuse('not_found');
        const body = orNull(() => queue.openReviewQueueBody(row));
        if (!body) return refuse('corrupted');
        // Comes before `apply`, which compares revisions. A request with an outdated revision and
        // a link to another client's plan therefore gets invalid_input, not revision_conflict.
        const reason = admit(body, input);
        if (reason) return refuse(reason);
        const at = now();
        const atIso = at.toISOString();
        const next = apply(body, input, { actor, atIso });
        // A string is a reason for refusal; otherwise `next` is the changed body.
        if (typeof next === 'string') return refuse(next);
        return unlessTooLarge(() => {
          queue.writeReviewQueueBody(next, atIso);
          // Loads the item anew so that the answer shows what was stored, judged at the same
          // instant as the change.
          return loadWithin(id, at);
        });
      });
    };
  }

  /**
   * Returns why a finding cannot be resolved: it is unreadable, or the link does not lead to a
   * record of its client. Null otherwise, even if the finding no longer holds.
   */
  function resolveRefusal(
    { source }: ReviewQueueItemBody,
    { link }: ReviewQueueInput<'resolve'>,
  ): 'source_invalid' | 'invalid_input' | null {
    const { clientId, sessionId, cardIndex, cardSha256 } = source;
    // A missing session, cards that are not there and an index past the end all come out as
    // undefined, which the next line refuses. Comparing the hash makes sure that the card at this
    // index is still the one the item was made from.
    const found = scans.scansOfClient(clientId).get(sessionId)?.cards?.[cardIndex];
    if (found?.cardSha256 !== cardSha256 || found.card.state !== 'valid') return 'source_invalid';
    // A link is optional, and only one that was given has to belong to the client.
    return !link || isLinkOfClient(link, clientId) ? null : 'invalid_input';
  }

  function isLinkOfClient(link: ReviewQueueLink, clientId: string): boolean {
    const isPlanOfClient = (planId: string) => plans.getPlanClientId(planId) === clientId;
    switch (link.kind) {
      case 'meeting-workspace':
        // This link names a client itself, which must match first. Without a plan, it is enough
        // that the client exists.
        if (link.clientId !== clientId) return false;
        return link.planId === null
          ? hasRow(port, 'clients', clientId)
          : isPlanOfClient(link.planId);
      case 'meeting-decision':
        // A missing decision gives undefined here, which never equals the client's id.
        return rowOf(port, 'meeting_decisions', link.decisionId)?.client_id === clientId;
      case 'plan':
        return isPlanOfClient(link.planId);
      case 'plan-version':
        // Both halves are needed: the plan must be the client's, and the version must be one of
        // that plan. The second alone would accept another client's plan, the first alone a
        // version of some other plan.
        return (
          isPlanOfClient(link.planId) &&
          rowOf(port, 'plan_history', link.versionId)?.plan_id === link.planId
        );
    }
  }

  return {
    projectReviewQueueItems,
    getReviewQueueRow: queue.getReviewQueueRow,
    openReviewQueueBody: queue.openReviewQueueBody,

    /** The oldest first. */
    listReviewQueue: (): Answer<ReviewQueueSnapshot> =>
      transact(() => {
        const at = now();
        // Null asks for the whole queue. The counts of unreadable items and of source issues come
        // from the projection along with the items.
        return answer({
          generatedAtIso: at.toISOString(),
          currentEngineVersion: ENGINE_VERSION,
          ...projectReviewQueueItems(null, at),
        });
      }),

    loadReviewQueueItem: (id: unknown): Answer<ReviewQueueItemDetail> =>
      isRecordId(id) ? transact(() => loadWithin(id, now())) : refuse('invalid_input'),

    setReviewQueueStatus: change(REVIEW_QUEUE_INPUTS.setStatus, applySetStatus),
    assignReviewQueue: change(REVIEW_QUEUE_INPUTS.assign, applyAssign),
    setReviewQueueReviewDate: change(REVIEW_QUEUE_INPUTS.setReviewDate, applySetReviewDate),
    snoozeReviewQueue: change(REVIEW_QUEUE_INPUTS.snooze, applySnooze),
    addReviewQueueNote: change(REVIEW_QUEUE_INPUTS.addNote, (body, input, made) =>
      applyAddNote(body, { ...input, noteId: port.newId() }, made),
    ),
    dismissReviewQueue: change(REVIEW_QUEUE_INPUTS.dismiss, applyDismiss),
    resolveReviewQueue: change(REVIEW_QUEUE_INPUTS.resolve, applyResolve, resolveRefusal),
    reopenReviewQueue: change(REVIEW_QUEUE_INPUTS.reopen, applyReopen),

    /**
     * Returns the items in the order of `ids`. Refused if any of them is missing or unreadable, or
     * if they are too large for a report.
     */
    reviewQueueExportProjection: (ids: readonly string[]): Answer<ReviewQueueExportProjection> =>
      transact(() => {
        // Adds up the stored sizes before any body is opened, and stops at the first item that
        // goes over. With a cap of 100 and bodies of 60, 30 and 20, the sum runs 60, 90, 110 and
        // the third is refused; a sum of exactly 100 passes. An id given twice counts twice.
        let bytes = 0;
        for (const id of ids) {
          const size = port.row<{ bytes: number }>(
            'SELECT length(body) AS bytes FROM review_queue_items WHERE id = ?',
            id,
          );
          if (!size) return refuse('not_found');
          bytes += size.bytes;
          if (bytes > REVIEW_QUEUE_EXPORT_SOURCE_BYTE_CAP) return refuse('cap_reached');
        }
        const at = now();
        // Keyed by id so that the result can follow the order of `ids`, whatever order the
        // projection returns.
        const found = new Map(
          projectReviewQueueItems(ids, at).items.map((item) => [item.id, detailOf(item)]),
        );
        const items = ids.map((id) => found.get(id) ?? null);
        // Every row was found above in the same transaction, so a gap here means an unreadable
        // item, not a missing one. With no ids there is no gap, and the answer is an empty list.
        if (!items.every((item) => item !== null)) return refuse('corrupted');
        const generatedAtIso = at.toISOString();
        return answer({ generatedAtIso, currentEngineVersion: ENGINE_VERSION, items });
      }),
  };
}
