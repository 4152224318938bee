import { canonicalScenarioJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { parsePlan } from '#engine/model/parsePlan.ts';
import type { Plan } from '#engine/model/plan.ts';
import { applyScenarioPatchDocument } from '#engine/scenarios/applyOperations.ts';
import { createScenarioPatch } from '#engine/scenarios/derivePatch.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { type Answer, answer, refuse } from '../answers.ts';
import {
  type BaselineMeta,
  parseBaselinePlan,
  type ReadPlan,
  shouldVerifyScenarioSnapshotHash,
} from '../plans/baselineRules.ts';
import { tellPlanRepairs } from '../plans/planRepairsOnConsole.ts';
import { sha256Prefixed } from '../recordDigests.ts';
import { type ChangeStamp, parseJson, parseRawPlanDocFields } from '../recordKinds.ts';
import type { MeetingDecisionCaptureInput } from './meetingDecisionInputs.ts';
import {
  type DecisionHistoryEntry,
  type DecisionSubject,
  isMeetingDecisionBody,
  type MeetingDecisionBody,
  type MeetingDecisionSelection,
  meetingDecisionBody,
  meetingDecisionSelectionIdentity,
} from './meetingDecisionRules.ts';

/** Reads a plan of a decision, and reports on the terminal which repairs it needed. */
export function parseMeetingDecisionPlan(json: string): ReadPlan | null {
  const read = parseBaselinePlan(json);
  if (read) tellPlanRepairs(read.repairs);
  return read;
}

/**
 * Checks that the selection turns the stored proposal into the selected plan. Returns the selection
 * with the hashes of both plans.
 */
export function resolveCapturedMeetingDecisionSelection(
  input: MeetingDecisionCaptureInput,
  proposalJson: string,
  step: ChangeStamp,
): Answer<
  Pick<DecisionSubject, 'selection' | 'proposalSnapshotHash' | 'selectedPlanSnapshotHash'>,
  'invalid_input' | 'conflict'
> {
  const proposal = parseMeetingDecisionPlan(proposalJson)?.plan;
  const selected = parsePlan(parseJson(input.selectedPlanJson));
  if (!proposal || !selected.ok) return refuse('invalid_input');
  const { proposalPlanId } = input;
  if (proposal.id !== proposalPlanId || selected.plan.id !== proposalPlanId) {
    return refuse('invalid_input');
  }
  if (!givesPlan(proposal, input.selection, selected.plan)) return refuse('conflict');
  const selection = remadeSelection(input, proposal, selected.plan, step);
  if (!selection) return refuse('invalid_input');
  return answer({
    selection,
    proposalSnapshotHash: parsedPlanSnapshotHash(proposal),
    selectedPlanSnapshotHash: parsedPlanSnapshotHash(selected.plan),
  });
}

function givesPlan(proposal: Plan, selection: MeetingDecisionSelection, selected: Plan): boolean {
  if (selection.kind === 'current') return isSamePlan(proposal, selected);
  const applied = applyScenarioPatchDocument(proposal, selection.patch);
  return applied.ok && isSamePlan(applied.plan, selected);
}

function isSamePlan(one: Plan, other: Plan): boolean {
  return canonicalScenarioJson(one) === canonicalScenarioJson(other);
}

/**
 * Creates the patch of a selection again, so that its author and time are those of the decision.
 */
function remadeSelection(
  { selection, scenarioLabel, rationale }: MeetingDecisionCaptureInput,
  proposal: Plan,
  selected: Plan,
  { actor, atIso }: ChangeStamp,
): MeetingDecisionSelection | null {
  if (selection.kind === 'current') return selection;
  const remade = createScenarioPatch(proposal, selected, {
    title: scenarioLabel,
    rationale: rationale || null,
    createdAtIso: atIso,
    actor: { kind: 'advisor', ...(actor !== null && { id: actor }) },
  });
  return remade.ok ? { kind: 'patch', patch: remade.patch } : null;
}

/**
 * Creates a decision. If it is accepted or rejected at once, its history still begins with the
 * status `proposed`.
 */
export function buildCapturedMeetingDecisionBody(
  decisionId: string,
  subject: DecisionSubject,
  { status, rationale, advisorAnnotation, nextAction }: MeetingDecisionCaptureInput,
  step: ChangeStamp,
): MeetingDecisionBody {
  const decided = { kind: 'status', status, rationale, advisorAnnotation, nextAction, ...step };
  const proposed = {
    ...decided,
    status: 'proposed',
    rationale: '',
    advisorAnnotation: '',
    nextAction: '',
  };
  const history = status === 'proposed' ? [decided] : [proposed, decided];
  return meetingDecisionBody(decisionId, subject, 'captured', history as DecisionHistoryEntry[]);
}

/**
 * Checks a decision against its selected plan and its baseline. Returns what contradicts it, or
 * null if nothing does.
 */
export function meetingDecisionDisproof(
  decision: DecisionSubject,
  /** The decision's baseline. Null if it is missing, unreadable or another client's. */
  baseline: Pick<BaselineMeta, 'engineVersion'> | null,
): string | null {
  const { selection, selectedPlanJson, proposalPlanId } = decision;
  const { proposalSnapshotHash, selectedPlanSnapshotHash } = decision;
  const read = parseBaselinePlan(selectedPlanJson);
  const isTheirs =
    read !== null &&
    parseRawPlanDocFields(selectedPlanJson)?.id === proposalPlanId &&
    sha256Prefixed(selectedPlanJson) === decision.selectedPlanSha256;
  if (!isTheirs) return 'meeting decision selected-plan mismatch';
  if (selection.kind === 'patch' && selection.patch.base.snapshotHash !== proposalSnapshotHash) {
    return 'meeting decision patch provenance mismatch';
  }
  if (!baseline) return 'meeting decision baseline binding mismatch';
  const isSameScenario =
    !shouldVerifyScenarioSnapshotHash(baseline.engineVersion) ||
    parsedPlanSnapshotHash(read.plan) === selectedPlanSnapshotHash;
  if (!isSameScenario) return 'meeting decision selected-plan mismatch';
  return selection.kind === 'current' && selectedPlanSnapshotHash !== proposalSnapshotHash
    ? 'meeting decision current proposal mismatch'
    : null;
}

/** Whether the selection still turns the proposal into the selected plan. */
export function meetingDecisionSelectionMatchesProposal(
  { selection, selectedPlanJson, proposalPlanId, proposalSnapshotHash }: DecisionSubject,
  proposal: Plan,
  verifiesSnapshotHash: boolean,
): boolean {
  if (proposal.id !== proposalPlanId) return false;
  if (verifiesSnapshotHash && parsedPlanSnapshotHash(proposal) !== proposalSnapshotHash) {
    return false;
  }
  const selected = parseMeetingDecisionPlan(selectedPlanJson)?.plan;
  return selected !== undefined && givesPlan(proposal, selection, selected);
}

/**
 * Reads a decision from a backup or an archive. Null if it is invalid. It becomes
 * `imported_unverified`, because nobody here has witnessed its history.
 */
export function validateMeetingDecisionBackupEntry(value: unknown): MeetingDecisionBody | null {
  if (!isPlainRecord(value)) return null;
  const { id: decisionId, ...decision } = value;
  const candidate = {
    ...decision,
    formatVersion: 1,
    decisionId,
    provenance: 'imported_unverified',
    selectionIdentity: meetingDecisionSelectionIdentity(value as unknown as DecisionSubject),
  };
  if (!isMeetingDecisionBody(candidate)) return null;
  if (meetingDecisionDisproof(candidate, BASELINE_ELSEWHERE)) return null;
  return meetingDecisionBody(
    candidate.decisionId,
    candidate,
    candidate.provenance,
    candidate.history,
  );
}

/**
 * Stands in for a baseline that is not known here. It names no engine version, so the snapshot hash
 * of the selected plan is not computed again.
 */
const BASELINE_ELSEWHERE = { engineVersion: '' };
