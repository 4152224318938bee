import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import type { MeetingDecisionCaptureInput } from '#archive-parser/records/meetings/meetingDecisionInputs.ts';
import {
  type DecisionHistoryEntry,
  type DecisionState,
  type MeetingDecisionRecord,
  meetingDecisionBody,
  meetingDecisionRecord,
} from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { parseStoredPlan } from '../../library/storedPlan.ts';
import type { MemoryLibrary } from '../../library/testing/memoryLibrary.ts';

const ACTOR = 'jordan@hale.test';

/**
 * The meeting decisions of a library in memory. Their baselines are those of the given
 * `MemoryLibrary`.
 */
export class MemoryDecisions {
  /** The newest first. */
  decisions: readonly MeetingDecisionRecord[] = [];
  readonly #library: MemoryLibrary;
  #changes = 0;

  constructor(library: MemoryLibrary) {
    this.#library = library;
  }

  readonly api = {
    // Copies, because every answer of the desktop process consists of new objects.
    listMeetingDecisions: async () => answer(structuredClone(this.decisions)),
    captureMeetingDecision: async (input) => this.capture(input),
    updateMeetingDecision: async (id, { expectedRevision, ...state }) =>
      this.#change(id, expectedRevision, (decision) => ({
        ...decision,
        provenance:
          decision.provenance === 'imported_unverified' ? 'reaffirmed' : decision.provenance,
        history: [...decision.history, this.#entry(state)],
      })),
    promoteMeetingDecision: async (id, { expectedRevision, baselineName }) => {
      const decision = this.decisions.find((one) => one.id === id);
      if (!decision) return refuse('not_found');
      const { proposalPlanId, selectedPlanJson } = decision;
      const locked = this.#library.lockBaseline(proposalPlanId, baselineName);
      if (!locked.ok) return locked;
      const baseline = { ...locked.value, json: selectedPlanJson };
      const promoted = this.#change(id, expectedRevision, (one) =>
        one.status === 'accepted'
          ? {
              ...one,
              history: [
                ...one.history,
                {
                  kind: 'promoted',
                  promotedBaselineId: baseline.id,
                  actor: ACTOR,
                  atIso: this.#nowIso(),
                },
              ],
            }
          : 'not_accepted',
      );
      return promoted.ok ? answer({ decision: promoted.value, baseline }) : promoted;
    },
  } satisfies Partial<LibraryApi>;

  capture(
    input: Parameters<LibraryApi['captureMeetingDecision']>[0],
  ): Answer<MeetingDecisionRecord> {
    const { status, rationale, advisorAnnotation, nextAction, ...selected } =
      input as MeetingDecisionCaptureInput;
    const baseline = this.#library.baselines.find(({ id }) => id === selected.baselineId);
    const proposal = this.#library.plans.get(selected.proposalPlanId);
    if (!baseline || !proposal) return refuse('not_found');
    const hashOf = (json: string) => parsedPlanSnapshotHash(parseStoredPlan(json, 'The plan'));
    const subject = {
      ...selected,
      clientId: baseline.clientId,
      selectedPlanSha256: `sha256:${'0'.repeat(64)}`,
      baselineSnapshotHash: baseline.scenarioSnapshotHash,
      proposalSnapshotHash: hashOf(proposal.json),
      selectedPlanSnapshotHash: hashOf(selected.selectedPlanJson),
    };
    const proposed = { rationale: '', advisorAnnotation: '', nextAction: '' };
    const decided = this.#entry({ status, rationale, advisorAnnotation, nextAction });
    const history =
      status === 'proposed'
        ? [decided]
        : [this.#entry({ status: 'proposed', ...proposed }), decided];
    const id = `decision-${this.#changes}`;
    const decision = meetingDecisionRecord(meetingDecisionBody(id, subject, 'captured', history));
    this.decisions = [decision, ...this.decisions];
    return answer(decision);
  }

  #change(
    id: string,
    expectedRevision: number,
    changeOf: (decision: MeetingDecisionRecord) => MeetingDecisionRecord | RefusalReason,
  ): Answer<MeetingDecisionRecord> {
    const decision = this.decisions.find((one) => one.id === id);
    if (!decision) return refuse('not_found');
    if (decision.revision !== expectedRevision) return refuse('revision_conflict');
    const changed = changeOf(decision);
    if (typeof changed === 'string') return refuse(changed);
    const stored = meetingDecisionRecord(
      meetingDecisionBody(id, changed, changed.provenance, changed.history),
    );
    this.decisions = this.decisions.map((one) => (one.id === id ? stored : one));
    return answer(stored);
  }

  #entry(state: DecisionState): DecisionHistoryEntry {
    return { kind: 'status', ...state, actor: ACTOR, atIso: this.#nowIso() };
  }

  #nowIso(): string {
    this.#changes += 1;
    return new Date(Date.UTC(2026, 4, 4, 10, 0, this.#changes)).toISOString();
  }
}
