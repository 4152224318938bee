/*
 * Stores meeting decisions and takes them from capture through updates to promotion as a baseline,
 * and between libraries by export and import. A decision is bound to a baseline and a proposal
 * plan of the same client, which the store looks up through `Sources`. Updates and promotion
 * append to the history and must name the revision they were based on, so a stale caller is
 * refused. A decision marked `imported_unverified` has to pass an update, which checks it against
 * the proposal in this library, before it can be promoted.
 */
import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import {
  cleanMeetingDecisionCapture,
  cleanMeetingDecisionUpdate,
} from '#archive-parser/records/meetings/meetingDecisionInputs.ts';
import {
  type DecisionHistoryEntry,
  isMeetingDecisionBody,
  type MeetingDecisionBody,
  type MeetingDecisionRecord,
  type MeetingDecisionSummary,
  meetingDecisionBody,
  meetingDecisionRecord,
  meetingDecisionSummary,
} from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import {
  buildCapturedMeetingDecisionBody,
  meetingDecisionDisproof,
  meetingDecisionSelectionMatchesProposal,
  parseMeetingDecisionPlan,
  resolveCapturedMeetingDecisionSelection,
  validateMeetingDecisionBackupEntry,
} from '#archive-parser/records/meetings/meetingDecisionSelection.ts';
import {
  type BaselineSummary,
  cleanBaselineName,
  shouldVerifyScenarioSnapshotHash,
} from '#archive-parser/records/plans/baselineRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import { MAX_MEETING_DECISION_HISTORY } from '#archive-parser/records/recordLimits.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { type ImportOutcome, importCounts, importRecords } from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { hasRow, recordTable, rowOf } from '../database/recordTable.ts';
import type { baselineStore } from '../plans/planBaselines.ts';
import type { planStore } from '../plans/plans.ts';

interface Sources {
  readonly plans: Pick<ReturnType<typeof planStore>, 'getPlanClientId' | 'loadPlan'>;
  readonly baselines: Pick<
    ReturnType<typeof baselineStore>,
    'openBaselineMeta' | 'openVerifiedBaseline' | 'lockPlanText'
  >;
}

/** Decisions that households and their advisers made in meetings. */
export function meetingDecisionStore(port: StorePort, { plans, baselines }: Sources) {
  // `columns` names the body field that each column repeats. Listing filters on `client_id` and
  // `selection_identity`, and a row whose body belongs to another decision is reported as
  // corrupted.
  const decisions = recordTable(port, {
    table: 'meeting_decisions',
    store: 'meeting-decisions',
    columns: {
      id: 'decisionId',
      client_id: 'clientId',
      baseline_id: 'baselineId',
      proposal_plan_id: 'proposalPlanId',
      selection_identity: 'selectionIdentity',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    isBody: isMeetingDecisionBody,
    // The baseline is null here if it is gone, belongs to another client or cannot be opened.
    disproof: (body) => meetingDecisionDisproof(body, baselineMetaOf(body)),
    newestBy: 'created_at',
    view: meetingDecisionRecord,
    summary: meetingDecisionSummary,
    placeholder: unreadableDecision,
    complaints: {
      body: 'invalid meeting decision body',
      binding: 'meeting decision row binding mismatch',
    },
  });

  // A baseline of another client counts as missing, so a decision cannot lean on a different
  // household's baseline.
  function baselineRowOf({ baselineId, clientId }: MeetingDecisionBody) {
    const row = rowOf(port, 'plan_baselines', baselineId);
    return row?.client_id === clientId ? row : null;
  }

  function baselineMetaOf(body: MeetingDecisionBody) {
    const row = baselineRowOf(body);
    return row && orNull(() => baselines.openBaselineMeta(row));
  }

  /**
   * Returns why an imported decision cannot be confirmed, for example because its proposal no
   * longer leads to the selected plan. Null if it can.
   */
  function verifyMeetingDecisionProposal(body: MeetingDecisionBody): RefusalReason | null {
    // The checks run from the cheapest to the dearest: the plan exists, it belongs to the
    // decision's client, plan and baseline can be read, and finally the selection still leads from
    // the proposal to the selected plan.
    const owner = plans.getPlanClientId(body.proposalPlanId);
    if (owner === undefined) return 'not_found';
    if (owner !== body.clientId) return 'conflict';
    const text = plans.loadPlan(body.proposalPlanId);
    const proposal = text.ok ? parseMeetingDecisionPlan(text.value) : null;
    const baseline = baselineMetaOf(body);
    if (!proposal || !baseline) return 'corrupted';
    // Whether snapshot hashes are compared depends on the engine version recorded with the
    // baseline.
    const verifiesHash = shouldVerifyScenarioSnapshotHash(baseline.engineVersion);
    return meetingDecisionSelectionMatchesProposal(body, proposal.plan, verifiesHash)
      ? null
      : 'conflict';
  }

  // Without a client id the decisions of all households are listed.
  const list = (clientId?: string) =>
    decisions.list(clientId === undefined ? {} : { client_id: clientId });
  // A selection can be decided once. Capture and import both ask this before they add a decision.
  const isDecided = (selectionIdentity: string) =>
    decisions.list({ selection_identity: selectionIdentity }).length > 0;

  /**
   * Imports one decision from a backup or an archive, even if its proposal has been changed or
   * deleted since. The baseline proves whose decision it is.
   */
  function importMeetingDecision(entry: unknown): ImportOutcome {
    const body = validateMeetingDecisionBackupEntry(entry);
    // The client has to exist in this library as well as in the entry.
    if (!body || !hasRow(port, 'clients', body.clientId)) return 'deliberatelySkipped';
    const row = baselineRowOf(body);
    // Opens the baseline in its verified form, as capture does, since it is the evidence for the
    // whole entry. One that cannot be opened makes the entry be skipped.
    const baseline = row && orNull(() => baselines.openVerifiedBaseline(row))?.meta;
    if (!baseline || meetingDecisionDisproof(body, baseline)) return 'deliberatelySkipped';
    // A differing snapshot hash counts against the entry only if hashes of that engine version are
    // to be verified.
    const isOfBaseline =
      !shouldVerifyScenarioSnapshotHash(baseline.engineVersion) ||
      baseline.scenarioSnapshotHash === body.baselineSnapshotHash;
    if (!isOfBaseline) return 'deliberatelySkipped';
    // Asks about the selection only if the id is new here. A known decision imported again goes on
    // to `take` and ends as a duplicate; without the first condition it would conflict with
    // itself. The same selection under another id is a conflict.
    if (!decisions.row(body.decisionId) && isDecided(body.selectionIdentity)) return 'conflicts';
    return decisions.take(body);
  }

  return {
    listMeetingDecisions: (clientId?: string) => answer(list(clientId)),
    loadMeetingDecision: decisions.load,
    openMeetingDecisionBody: decisions.open,

    captureMeetingDecision(value: unknown, actor: string | null): Answer<MeetingDecisionRecord> {
      const input = cleanMeetingDecisionCapture(value);
      if (!input || !isActor(actor)) return refuse('invalid_input');
      const { baselineId, proposalPlanId, scenarioId, scenarioLabel, selectedPlanJson } = input;
      const row = rowOf(port, 'plan_baselines', baselineId);
      const clientId = plans.getPlanClientId(proposalPlanId);
      // An unknown baseline, an unknown plan and a pair from different households get the same
      // answer.
      if (!row || clientId === undefined || row.client_id !== clientId) return refuse('not_found');
      const baseline = orNull(() => baselines.openVerifiedBaseline(row));
      if (!baseline) return refuse('corrupted');
      const proposal = plans.loadPlan(proposalPlanId);
      if (!proposal.ok) return proposal;

      // Taken once and used for both the selection and the body, so the patch and the first
      // history entries carry the same time.
      const step = { actor, atIso: port.now().toISOString() };
      const selected = resolveCapturedMeetingDecisionSelection(input, proposal.value, step);
      if (!selected.ok) return selected;
      const id = decisions.freshId();
      if (id === null) return refuse('conflict');
      // The digest is taken from the exact text, so even a change of spacing gives another one.
      // The resolved selection is spread last and wins over fields of the same name.
      const subject = {
        clientId,
        baselineId,
        proposalPlanId,
        scenarioId,
        scenarioLabel,
        selectedPlanJson,
        selectedPlanSha256: sha256Prefixed(selectedPlanJson),
        baselineSnapshotHash: baseline.meta.scenarioSnapshotHash,
        ...selected.value,
      };
      const body = buildCapturedMeetingDecisionBody(id, subject, input, step);
      // Check and insert share a transaction, so no second decision on the same selection can come
      // between them.
      return port.transact(() =>
        isDecided(body.selectionIdentity) ? refuse('conflict') : answer(decisions.insert(body)),
      );
    },

    updateMeetingDecision(id: unknown, value: unknown, actor: string | null) {
      const input = cleanMeetingDecisionUpdate(value);
      if (!input || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      const { expectedRevision, ...state } = input;
      // The callback returns either the next body or the reason for refusing the change.
      return decisions.change(id, (body, atIso) => {
        // Comes first, so a promoted decision is refused even with the right revision.
        if (body.promotedBaselineId !== undefined) return 'conflict';
        if (body.revision !== expectedRevision) return 'revision_conflict';
        const isImported = body.provenance === 'imported_unverified';
        // Checks only imported decisions. One captured here can still be updated after its
        // proposal plan has changed.
        const reason = isImported ? verifyMeetingDecisionProposal(body) : null;
        if (reason) return reason;
        const next = withEntry(body, { kind: 'status', ...state, actor, atIso });
        // `withEntry` may return a reason, which is a string. Spreading that would produce an
        // object of single characters, so it is passed on as it is.
        return typeof next !== 'string' && isImported
          ? { ...next, provenance: 'reaffirmed' }
          : next;
      });
    },

    /**
     * Stores the plan of an accepted decision as a baseline. The decision cannot be changed
     * afterwards.
     */
    promoteMeetingDecision(
      id: unknown,
      value: unknown,
      actor: string | null,
    ): Answer<{ readonly decision: MeetingDecisionRecord; readonly baseline: BaselineSummary }> {
      // Anything but a plain object leaves both fields undefined, and the checks below then refuse
      // it.
      const { expectedRevision, baselineName } = isPlainRecord(value) ? value : {};
      const name = cleanBaselineName(baselineName);
      if (name === null || !isRecordId(id) || !isRevision(expectedRevision) || !isActor(actor)) {
        return refuse('invalid_input');
      }
      // Carries the baseline out of the callback, because `change` answers with the decision
      // alone.
      const made: { baseline?: BaselineSummary } = {};
      const decision = decisions.change(id, (body) => {
        // The revision comes first: somebody holding an outdated copy should learn that before
        // anything about the status. With revision 1 given for a rejected decision at revision 2,
        // the answer is `revision_conflict`, not `not_accepted`.
        if (body.revision !== expectedRevision) return 'revision_conflict';
        if (body.provenance === 'imported_unverified') return 'reaffirmation_required';
        if (body.status !== 'accepted') return 'not_accepted';
        if (body.promotedBaselineId !== undefined) return 'conflict';
        const { clientId, proposalPlanId: planId, selectedPlanJson: json } = body;
        // Runs after the four checks, so a promotion they refuse locks no baseline. The stored
        // text is handed over as it is, not parsed and written anew.
        const locked = baselines.lockPlanText({ clientId, planId, json, name, actor });
        if (!locked.ok) return locked.reason;
        made.baseline = locked.value;
        // The history entry takes the baseline's creation time, so the two records agree.
        const { id: promotedBaselineId, createdAtIso: atIso } = locked.value;
        return withEntry(body, { kind: 'promoted', promotedBaselineId, actor, atIso });
      });
      if (!decision.ok) return decision;
      // The cast holds because a successful change means that the callback got past the
      // assignment.
      return answer({ decision: decision.value, baseline: made.baseline as BaselineSummary });
    },

    /** Returns the full records for a backup, without unreadable ones. */
    exportMeetingDecisions: (clientId?: string) =>
      answer(list(clientId).flatMap(({ id }) => decisions.stored(id) ?? [])),

    importMeetingDecision,
    // Entries of clients outside the restored set are skipped before they are examined, and are
    // counted as invalid. The cast is harmless, since a value that is not a string is simply not
    // in the set.
    importMeetingDecisions: (entries: readonly unknown[], restoredClientIds: ReadonlySet<string>) =>
      answer(
        importCounts(
          importRecords(port, entries, (entry) =>
            isPlainRecord(entry) && restoredClientIds.has(entry['clientId'] as string)
              ? importMeetingDecision(entry)
              : 'deliberatelySkipped',
          ),
        ),
      ),
  };
}

/**
 * Leaves the given body untouched and builds a new one from a longer history. The new state is
 * handed over only as the last entry.
 */
function withEntry(
  body: MeetingDecisionBody,
  entry: DecisionHistoryEntry,
): MeetingDecisionBody | 'invalid_input' {
  // A full history refuses the change instead of dropping its oldest entry. The entry that brings
  // it up to the limit is still accepted.
  if (body.history.length >= MAX_MEETING_DECISION_HISTORY) return 'invalid_input';
  return meetingDecisionBody(body.decisionId, body, body.provenance, [...body.history, entry]);
}

/**
 * Takes what it can from the row's columns, because the body cannot be relied on. Status and
 * provenance are filled in to satisfy the type and say nothing about the decision, so readers have
 * to look at `corrupted` first. Revision 0 matches no readable decision, as a capture already
 * starts with a history entry.
 */
function unreadableDecision(row: LibraryRow<'meeting_decisions'>): MeetingDecisionSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    baselineId: row.baseline_id,
    proposalPlanId: row.proposal_plan_id,
    scenarioId: '',
    scenarioLabel: CORRUPTED_DECISION_LABEL,
    selectedPlanSha256: '',
    baselineSnapshotHash: '',
    proposalSnapshotHash: '',
    selectedPlanSnapshotHash: '',
    status: 'proposed',
    provenance: 'captured',
    rationale: '',
    advisorAnnotation: '',
    nextAction: '',
    actor: null,
    revision: 0,
    history: [],
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}

const CORRUPTED_DECISION_LABEL = 'Unreadable decision';
