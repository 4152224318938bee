/*
 * Stores rollover reviews and decides which of them may be created, loaded or imported. The record
 * table handles rows and sealed bodies, while the rules for dispositions come from the archive
 * parser. What this store adds is the comparison with neighbouring records: the prior checklist,
 * its finalized memos, the baseline and the compared plans. `priorChecklistOf` sorts the checklist
 * into four cases, on which loading, importing and the soundness check all build. An absent
 * checklist is tolerated there, but creation requires one.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  applyRolloverReviewUpdate,
  cleanCreateRolloverReviewInput,
  cleanUpdateRolloverReviewInput,
  priorPinsBindChecklist,
  type RolloverReviewBody,
  type RolloverReviewCreateInput,
  type RolloverReviewRecord,
  type RolloverReviewSummary,
  rolloverReviewRecord,
  rolloverReviewSummary,
} from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import {
  buildCreateRolloverReviewParts,
  createRolloverReviewBody,
  isRolloverReviewBody,
  rederiveAndVerifyDispositions,
  validateRolloverReviewBackupEntry,
  verifyStandaloneSealedDispositions,
} from '#archive-parser/records/taxRecords/rolloverReviewRules.ts';
import type { TaxChecklistBody } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import { UNKNOWN_LAW_YEAR } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import { same } from '#engine/foundation/plainData.ts';
import { compareStartYear } from '#engine/projection/projectionStartYear.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import { type ImportOutcome, importCounts, importRecords } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { hasRow, recordTable, rowOf } from '../../database/recordTable.ts';
import { openComparedPlans, type PlanSources } from './comparedPlans.ts';
import type { cpaMemoStore } from './cpaMemos.ts';
import type { taxChecklistStore } from './taxChecklists.ts';

export interface RolloverReviewFilter {
  readonly clientId?: string | undefined;
  readonly planId?: string | undefined;
  readonly priorChecklistId?: string | undefined;
}

/**
 * Lists just the reads that this store needs from the checklist and memo stores, so their other
 * methods cannot be called from here.
 */
type TaxRecords = Pick<
  ReturnType<typeof taxChecklistStore>,
  'getTaxChecklistRow' | 'openTaxChecklistBody'
> &
  Pick<
    ReturnType<typeof cpaMemoStore>,
    'getCpaMemoRow' | 'openCpaMemoBody' | 'listCpaMemos' | 'loadCpaMemo'
  >;

/**
 * Rollover reviews: each compares a tax checklist with what its plan results in later. The earlier
 * results are not calculated again.
 */
export function rolloverReviewStore(port: StorePort, sources: PlanSources, taxRecords: TaxRecords) {
  // `columns` pairs each table column with the body field it mirrors. These columns stay readable
  // when a body cannot be opened, and `unreadableReview` builds its summary from them.
  const reviews = recordTable(port, {
    table: 'rollover_reviews',
    store: 'rollover-reviews',
    columns: {
      id: 'reviewId',
      client_id: 'clientId',
      plan_id: 'planId',
      prior_checklist_id: 'priorChecklistId',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    isBody: isRolloverReviewBody,
    newestBy: 'created_at',
    view: rolloverReviewRecord,
    summary: rolloverReviewSummary,
    placeholder: unreadableReview,
    complaints: {
      body: 'invalid rollover review body',
      binding: 'rollover review row binding mismatch',
    },
  });

  // A filter that is undefined is left out of the conditions altogether, not passed on as an
  // undefined column value. Filters that are given apply together, and with none of them the
  // conditions are empty.
  const list = ({ clientId, planId, priorChecklistId }: RolloverReviewFilter = {}) =>
    reviews.list({
      ...(clientId !== undefined && { client_id: clientId }),
      ...(planId !== undefined && { plan_id: planId }),
      ...(priorChecklistId !== undefined && { prior_checklist_id: priorChecklistId }),
    });

  /**
   * Returns the checklist that a review looks back on. "another" means that the library has a
   * different checklist under this id.
   */
  function priorChecklistOf(
    review: RolloverReviewBody,
  ): TaxChecklistBody | 'absent' | 'another' | 'unreadable' {
    const row = taxRecords.getTaxChecklistRow(review.priorChecklistId);
    if (!row) return 'absent';
    // The row's own columns are compared before the body is opened. A checklist of another client
    // or plan is therefore "another" even when its body is unreadable.
    if (row.client_id !== review.clientId || row.plan_id !== review.planId) return 'another';
    const checklist = orNull(() => taxRecords.openTaxChecklistBody(row));
    if (!checklist) return 'unreadable';
    return priorPinsBindChecklist(review, checklist) ? checklist : 'another';
  }

  // Refuses a review whose checklist is present but unreadable or different, and accepts one whose
  // checklist is absent. It does not derive the dispositions again; `isRolloverReviewSound` does
  // that.
  function loadRolloverReview(id: string): Answer<RolloverReviewRecord, 'not_found' | 'corrupted'> {
    const row = reviews.row(id);
    if (!row) return refuse('not_found');
    const review = reviews.openOrNull(row);
    const prior = review && priorChecklistOf(review);
    return review && prior !== 'another' && prior !== 'unreadable'
      ? answer(rolloverReviewRecord(review))
      : refuse('corrupted');
  }

  /**
   * Returns why a review cannot cover these memos, or null. It must cover all finalized memos of
   * its checklist, and no others.
   */
  function coveredMemosRefusal({
    clientId,
    planId,
    priorChecklistId: checklistId,
    coveredMemoIds,
  }: RolloverReviewCreateInput): 'corrupted' | 'invalid_state' | null {
    const memos = taxRecords.listCpaMemos({ clientId, planId, checklistId }).value;
    // The status of a damaged memo cannot be relied on, so it is unknown whether the memo belongs
    // in the set. One such memo blocks the review.
    if (memos.some(({ corrupted }) => corrupted)) return 'corrupted';
    const finalized = memos.filter(({ status }) => status === 'finalized').map(({ id }) => id);
    // Order does not matter, but duplicates do: finalized `['b', 'a']` matches covered `['a',
    // 'b']`, and finalized `['a']` does not match `['a', 'a']`. `finalized` is a fresh array and
    // may be sorted in place, while the ids of the input are copied first because their order must
    // survive.
    if (!same(finalized.sort(), [...coveredMemoIds].sort())) return 'invalid_state';
    // Summaries alone do not settle it: each memo must also load in full, or the review is refused
    // as corrupted.
    return coveredMemoIds.every((id) => taxRecords.loadCpaMemo(id).ok) ? null : 'corrupted';
  }

  /**
   * Whether an imported review may name the memo: the library lacks it, or it is a finalized memo
   * of the same checklist.
   */
  function isCoveredMemo(id: string, review: RolloverReviewBody): boolean {
    const row = taxRecords.getCpaMemoRow(id);
    if (!row) return true;
    // A memo that is present but cannot be opened becomes null, fails the status test below and so
    // counts as not covered. Only a missing row gets the benefit of the doubt.
    const memo = orNull(() => taxRecords.openCpaMemoBody(row));
    return (
      memo?.status === 'finalized' &&
      memo.clientId === review.clientId &&
      memo.planId === review.planId &&
      memo.checklistId === review.priorChecklistId
    );
  }

  /**
   * Imports one review from a backup or an archive. Import its checklist and its memos before it.
   */
  function importRolloverReview(
    entry: unknown,
    restoredClientIds: ReadonlySet<string>,
  ): ImportOutcome {
    const review = validateRolloverReviewBackupEntry(entry);
    if (!review || !restoredClientIds.has(review.clientId)) return 'deliberatelySkipped';
    const { clientId, baselineId } = review;
    if (!hasRow(port, 'clients', clientId)) return 'deliberatelySkipped';
    // The baseline shows whose review this is. The plan does not: if it was deleted, another
    // client's plan may have its id by now.
    const owner = rowOf(port, 'plan_baselines', baselineId)?.client_id ?? clientId;
    // Without the baseline the owner falls back to the review's own client, so a missing baseline
    // does not stop the import.
    if (owner !== clientId) return 'deliberatelySkipped';
    const prior = priorChecklistOf(review);
    // The entry cannot be judged against a checklist that will not open, so it is reported as a
    // conflict and not as invalid. The case "another" needs no line of its own:
    // `areDispositionsProven` returns false for it.
    if (prior === 'unreadable') return 'conflicts';
    const isProven =
      areDispositionsProven(review, prior) &&
      review.coveredMemoIds.every((id) => isCoveredMemo(id, review));
    if (!isProven) return 'deliberatelySkipped';
    return reviews.take(review);
  }

  return {
    listRolloverReviews: (filter?: RolloverReviewFilter) => answer(list(filter)),
    loadRolloverReview,

    /**
     * Whether a stored review is undamaged and agrees with its checklist, if the library has that.
     */
    isRolloverReviewSound(row: LibraryRow<'rollover_reviews'>): boolean {
      // Stricter than loading: the dispositions must also follow from the checklist, so a review
      // can load and still be reported as unsound.
      const review = reviews.openOrNull(row);
      return review !== null && areDispositionsProven(review, priorChecklistOf(review));
    },

    // Each check returns its own reason and the insert comes last, so a refusal leaves no row
    // behind. The checklist must be opened first, because the ownership test, the parts and the
    // body all use it.
    createRolloverReview(value: unknown, actor: string | null): Answer<RolloverReviewRecord> {
      const input = cleanCreateRolloverReviewInput(value);
      if (!input || !isActor(actor)) return refuse('invalid_input');
      const row = taxRecords.getTaxChecklistRow(input.priorChecklistId);
      if (!row) return refuse('not_found');
      const prior = orNull(() => taxRecords.openTaxChecklistBody(row));
      if (!prior) return refuse('corrupted');
      const isOfPlans =
        prior.clientId === input.clientId &&
        prior.planId === input.planId &&
        prior.baselineId === input.baselineId;
      if (!isOfPlans) return refuse('invalid_input');
      const memosRefusal = coveredMemosRefusal(input);
      if (memosRefusal) return refuse(memosRefusal);

      // The result is either the parts or a string, and the string is itself the reason for the
      // refusal.
      const parts = buildCreateRolloverReviewParts(input, prior);
      if (typeof parts === 'string') return refuse(parts);
      const plans = openComparedPlans(port, sources, input);
      if (!plans.ok) return plans;
      // The clock is read once. The start year and the creation time then come from the same
      // instant, even if the year ends while this runs.
      const now = port.now();
      const startYear = compareStartYear(plans.value.baseline, plans.value.proposal, now);
      // The documents must have been calculated for the year in which a comparison would start
      // now. Documents for 2027 are refused while that year is still 2026, for example.
      if (parts.freshLawYearProvenance.startYear !== startYear) {
        return refuse('start_year_changed');
      }
      const id = reviews.freshId();
      if (id === null) return refuse('conflict');
      const atIso = now.toISOString();
      const body = createRolloverReviewBody({ id, input, prior, parts, actor, atIso });
      return body ? answer(reviews.insert(body)) : refuse('invalid_input');
    },

    updateRolloverReview(id: unknown, value: unknown) {
      const input = cleanUpdateRolloverReviewInput(value);
      if (!input || !isRecordId(id)) return refuse('invalid_input');
      // The new body is worked out from the stored body, the cleaned input and the time alone. The
      // checklist and the memos are not consulted again.
      return reviews.change(id, (body, atIso) => applyRolloverReviewUpdate(body, input, atIso));
    },

    /** Returns the full records for a backup, without those that `loadRolloverReview` refuses. */
    exportRolloverReviews: (filter?: RolloverReviewFilter) =>
      answer(
        list(filter)
          .map(({ id }) => loadRolloverReview(id))
          .flatMap((review) => (review.ok ? [review.value] : [])),
      ),

    importRolloverReview,
    importRolloverReviews: (entries: readonly unknown[], restoredClientIds: ReadonlySet<string>) =>
      answer(
        importCounts(
          importRecords(port, entries, (entry) => importRolloverReview(entry, restoredClientIds)),
        ),
      ),
  };
}

function areDispositionsProven(
  review: RolloverReviewBody,
  prior: TaxChecklistBody | 'absent' | 'another' | 'unreadable',
): boolean {
  // Without the checklist a review can only be checked against itself, which does not reveal an
  // action that was left out consistently. With the checklist, the dispositions are derived again
  // and compared. The two remaining strings prove nothing and give false.
  if (prior === 'absent') return verifyStandaloneSealedDispositions(review);
  return typeof prior === 'object' && rederiveAndVerifyDispositions(review, prior);
}

/**
 * Stands in for a review whose body cannot be opened, so that lists still show it. Only the ids
 * and times that have columns are real. The rest are blanks, and `corrupted` tells callers not to
 * read them as data; revision 0 cannot be mistaken for a new review, which starts at 1.
 */
function unreadableReview(row: LibraryRow<'rollover_reviews'>): RolloverReviewSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    planId: row.plan_id,
    baselineId: '',
    priorChecklistId: row.prior_checklist_id,
    priorChecklistRevision: 0,
    priorEvaluationHash: '',
    priorViewHash: '',
    priorTradeoffsHash: '',
    priorLawYearProvenance: UNKNOWN_LAW_YEAR,
    priorEngineVersion: '',
    priorCreatedAtIso: '',
    coveredMemoIds: [],
    freshEvaluationHash: '',
    freshViewHash: '',
    freshTradeoffsHash: '',
    freshLawYearProvenance: UNKNOWN_LAW_YEAR,
    freshEngineVersion: '',
    freshBaselineSnapshotHash: '',
    freshProposalSnapshotHash: '',
    freshPlanDocumentSha256: '',
    dispositionsSha256: '',
    note: '',
    acknowledgedAtIso: null,
    actor: null,
    revision: 0,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}
