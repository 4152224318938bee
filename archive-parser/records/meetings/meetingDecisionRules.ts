/*
 * Defines what a meeting decision consists of and which values count as one. A decision is a fixed
 * subject plus a history, and its current state, actor, revision and times are derived from that
 * history. Validation relies on this: it checks the subject and the history, builds the body again
 * from them and compares the result with the given value. The cleaning functions serve both new
 * input and stored values, which must already equal their cleaned form. Other functions turn a
 * body into a record or a list summary.
 */
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { parseScenarioPatch, type ScenarioPatch } from '#engine/scenarios/contract.ts';
import {
  cleanRequiredText,
  hasControlCharacters,
  isActor,
  isCleanText,
  isInstant,
  isRecordId,
  isSameCanonicalJson,
  isScenarioSnapshotHash,
  isSha256Digest,
  isTextOf,
  RECORD_PROVENANCES,
} from '../recordKinds.ts';
import {
  MAX_MEETING_DECISION_HISTORY,
  MAX_MEETING_DECISION_LABEL_CHARS,
  MAX_MEETING_DECISION_PLAN_CHARS,
  MAX_MEETING_DECISION_TEXT_CHARS,
} from '../recordLimits.ts';

const STATUSES = ['proposed', 'accepted', 'rejected'] as const;
export type MeetingDecisionStatus = (typeof STATUSES)[number];

type Provenance = (typeof RECORD_PROVENANCES)[number];

/** A decision that a household and its adviser made in a meeting about one variant of a plan. */
export interface MeetingDecisionRecord extends DecisionSubject, DecisionState {
  readonly id: string;
  readonly provenance: Provenance;
  readonly actor: string | null;
  readonly revision: number;
  readonly history: readonly DecisionHistoryEntry[];
  /** The baseline that was made from the plan of an accepted decision. */
  readonly promotedBaselineId?: string;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

/**
 * Differs from the record by the name of its id and by two more members, which
 * meetingDecisionRecord removes again.
 */
export interface MeetingDecisionBody extends Omit<MeetingDecisionRecord, 'id'> {
  readonly formatVersion: 1;
  readonly decisionId: string;
  /** Identifies what was selected. There is only one decision about each selection. */
  readonly selectionIdentity: string;
}

/**
 * A decision in a list, without its selection and the text of the selected plan. `corrupted` marks
 * the placeholder for an unreadable decision.
 */
export interface MeetingDecisionSummary
  extends Omit<MeetingDecisionRecord, 'selection' | 'selectedPlanJson'> {
  readonly corrupted?: true;
}

/** What a decision is about. It never changes. */
export interface DecisionSubject {
  readonly clientId: string;
  readonly baselineId: string;
  readonly proposalPlanId: string;
  readonly scenarioId: string;
  readonly scenarioLabel: string;
  readonly selection: MeetingDecisionSelection;
  /** The exact text of the selected plan. */
  readonly selectedPlanJson: string;
  /**
   * The digest of the exact text, so even a changed space breaks it. The snapshot hash below is
   * computed from the parsed plan instead.
   */
  readonly selectedPlanSha256: string;
  readonly baselineSnapshotHash: string;
  readonly proposalSnapshotHash: string;
  readonly selectedPlanSnapshotHash: string;
}

/** The proposal as it is, or with a scenario applied to it. */
export type MeetingDecisionSelection =
  { readonly kind: 'current' } | { readonly kind: 'patch'; readonly patch: ScenarioPatch };

export interface DecisionState {
  readonly status: MeetingDecisionStatus;
  readonly rationale: string;
  /** A private note, which clients must not see. */
  readonly advisorAnnotation: string;
  readonly nextAction: string;
}

/**
 * A status entry carries the complete state, not just what changed, so the latest one suffices to
 * know the current state. A promotion carries no state.
 */
export type DecisionHistoryEntry = { readonly actor: string | null; readonly atIso: string } & (
  | ({ readonly kind: 'status' } & DecisionState)
  | { readonly kind: 'promoted'; readonly promotedBaselineId: string }
);

/** Builds a decision from its subject and its history. */
export function meetingDecisionBody(
  decisionId: string,
  subject: DecisionSubject,
  provenance: Provenance,
  history: readonly DecisionHistoryEntry[],
): MeetingDecisionBody {
  // The cast presumes a history that is not empty. The builder does not check this itself: without
  // a status entry, reading the state below would throw.
  type Ends = [DecisionHistoryEntry, DecisionHistoryEntry];
  const [first, last] = [history[0], history.at(-1)] as Ends;
  // A promotion may be the last entry, so the state comes from the last status entry instead. For
  // proposed, accepted, promoted, the status is 'accepted' and the revision 3, while the actor and
  // the update time are those of the promotion.
  const state = history.findLast((entry) => entry.kind === 'status') as DecisionState;
  return {
    formatVersion: 1,
    decisionId,
    clientId: subject.clientId,
    baselineId: subject.baselineId,
    proposalPlanId: subject.proposalPlanId,
    scenarioId: subject.scenarioId,
    scenarioLabel: subject.scenarioLabel,
    selectionIdentity: meetingDecisionSelectionIdentity(subject),
    selection: subject.selection,
    selectedPlanJson: subject.selectedPlanJson,
    selectedPlanSha256: subject.selectedPlanSha256,
    baselineSnapshotHash: subject.baselineSnapshotHash,
    proposalSnapshotHash: subject.proposalSnapshotHash,
    selectedPlanSnapshotHash: subject.selectedPlanSnapshotHash,
    status: state.status,
    provenance,
    rationale: state.rationale,
    advisorAnnotation: state.advisorAnnotation,
    nextAction: state.nextAction,
    actor: last.actor,
    revision: history.length,
    history,
    ...(last.kind === 'promoted' && { promotedBaselineId: last.promotedBaselineId }),
    createdAtIso: first.atIso,
    updatedAtIso: last.atIso,
  };
}

/**
 * Contains the ids and the two plan hashes, but not the label, so renaming a scenario does not
 * make a new selection. JSON keeps the parts apart, and their order must stay the same for stored
 * identities to match.
 */
export function meetingDecisionSelectionIdentity(subject: DecisionSubject): string {
  const { clientId, baselineId, proposalPlanId, scenarioId } = subject;
  const { proposalSnapshotHash, selectedPlanSnapshotHash } = subject;
  const ids = [clientId, baselineId, proposalPlanId, scenarioId];
  return JSON.stringify([...ids, proposalSnapshotHash, selectedPlanSnapshotHash]);
}

/**
 * Whether the value has the form of a decision. `meetingDecisionDisproof` checks whether it
 * contains the right plan.
 */
export function isMeetingDecisionBody(value: unknown): value is MeetingDecisionBody {
  // The order matters: meetingDecisionBody needs a valid subject and a history with at least one
  // status entry.
  if (!isPlainRecord(value) || !isSubject(value) || !isHistory(value.history)) return false;
  const { decisionId, provenance, history } = value;
  if (!isRecordId(decisionId) || !RECORD_PROVENANCES.includes(provenance as Provenance))
    return false;
  // Every derived member is compared with its rebuilt value, so a revision of 4 with three history
  // entries is refused.
  const body = meetingDecisionBody(decisionId, value, provenance as Provenance, history);
  // Strict equality also works for the selection and the history, because the rebuilt body refers
  // to the same objects. The promoted baseline is compared separately: the rebuilt body lacks that
  // member without a promotion, so the loop would miss a stray one.
  return (
    Object.entries(body).every(([member, content]) => value[member] === content) &&
    value['promotedBaselineId'] === body.promotedBaselineId
  );
}

function isSubject(value: JsonRecord): value is JsonRecord & DecisionSubject & BodyMembers {
  const { selectedPlanJson, selectedPlanSha256, scenarioLabel } = value;
  const selection = cleanSelection(value['selection']);
  const ids = ['clientId', 'baselineId', 'proposalPlanId', 'scenarioId'];
  const hashes = ['baselineSnapshotHash', 'proposalSnapshotHash', 'selectedPlanSnapshotHash'];
  // The label must be a string before it is compared, since a label of null would equal the null
  // that cleaning returns. The selection must equal its cleaned form, so a 'current' selection
  // with an additional member is refused.
  return (
    ids.every((name) => isRecordId(value[name])) &&
    hashes.every((name) => isScenarioSnapshotHash(value[name])) &&
    typeof scenarioLabel === 'string' &&
    scenarioLabel === cleanScenarioLabel(scenarioLabel) &&
    isSelectedPlanText(selectedPlanJson) &&
    isSha256Digest(selectedPlanSha256) &&
    selection !== null &&
    isSameCanonicalJson(selection, value['selection'])
  );
}

/**
 * Lets the members be named after isSubject has passed. They stay unknown, because isSubject does
 * not check them.
 */
interface BodyMembers {
  readonly decisionId: unknown;
  readonly provenance: unknown;
  readonly history: unknown;
}

export function cleanScenarioLabel(value: unknown): string | null {
  // Control characters are looked for before trimming, which would otherwise remove a line break
  // at either end unnoticed.
  return typeof value === 'string' && !hasControlCharacters(value)
    ? cleanRequiredText(value.trim(), MAX_MEETING_DECISION_LABEL_CHARS)
    : null;
}

export function isSelectedPlanText(value: unknown): value is string {
  return isTextOf(value, 1, MAX_MEETING_DECISION_PLAN_CHARS);
}

/**
 * Returns a new object with only the known members. Null stands for an unknown kind or a patch
 * that does not parse.
 */
export function cleanSelection(value: unknown): MeetingDecisionSelection | null {
  if (!isPlainRecord(value)) return null;
  if (value['kind'] === 'current') return { kind: 'current' };
  const parse = value['kind'] === 'patch' ? parseScenarioPatch(value['patch']) : null;
  return parse?.ok ? { kind: 'patch', patch: parse.patch } : null;
}

/** A valid history begins with a proposal, and ends once the decision has become a baseline. */
function isHistory(value: unknown): value is readonly DecisionHistoryEntry[] {
  if (!Array.isArray(value) || value.length === 0) return false;
  if (value.length > MAX_MEETING_DECISION_HISTORY || !value.every(isDecisionHistoryEntry)) {
    return false;
  }
  const [first, ...later] = value;
  if (first?.kind !== 'status' || first.status !== 'proposed') return false;
  // The index counts from the second entry, so the same index in the whole history is the entry
  // just before the promotion. For proposed, accepted, promoted it is 1, and entry 1 is the
  // acceptance. For proposed, promoted it is 0, which finds the proposal and fails.
  const promotion = later.findIndex(({ kind }) => kind === 'promoted');
  if (promotion === -1) return true;
  const decided = value[promotion];
  return (
    promotion === later.length - 1 && decided?.kind === 'status' && decided.status === 'accepted'
  );
}

function isDecisionHistoryEntry(value: unknown): value is DecisionHistoryEntry {
  if (!isPlainRecord(value) || !isInstant(value['atIso']) || !isActor(value['actor'])) return false;
  // A promotion needs no texts or status, so it is settled before those are checked.
  if (value['kind'] === 'promoted') return isRecordId(value['promotedBaselineId']);
  const { status, rationale, advisorAnnotation, nextAction } = value;
  return (
    value['kind'] === 'status' &&
    isMeetingDecisionStatus(status) &&
    [rationale, advisorAnnotation, nextAction].every((text) =>
      isCleanText(text, MAX_MEETING_DECISION_TEXT_CHARS),
    ) &&
    hasReason(status, rationale)
  );
}

export function isMeetingDecisionStatus(value: unknown): value is MeetingDecisionStatus {
  return STATUSES.includes(value as MeetingDecisionStatus);
}

/** Whether the rationale is sufficient: accepting or rejecting needs one. */
export function hasReason(status: MeetingDecisionStatus, rationale: unknown): boolean {
  return status === 'proposed' || rationale !== '';
}

export function meetingDecisionRecord({
  formatVersion: _version,
  selectionIdentity: _identity,
  decisionId: id,
  ...decision
}: MeetingDecisionBody): MeetingDecisionRecord {
  return { id, ...decision };
}

/**
 * The private annotation and the whole history remain in the summary.
 */
export function meetingDecisionSummary(body: MeetingDecisionBody): MeetingDecisionSummary {
  const {
    selection: _selection,
    selectedPlanJson: _plan,
    ...summary
  } = meetingDecisionRecord(body);
  return summary;
}

/**
 * Provenance is left out, and an imported decision is given its own. The type check refuses a name
 * that is no member of the record, but does not notice a member missing from this list.
 */
export const MEETING_DECISION_PERSIST_KEYS = [
  'id',
  'clientId',
  'baselineId',
  'proposalPlanId',
  'scenarioId',
  'scenarioLabel',
  'selection',
  'selectedPlanJson',
  'selectedPlanSha256',
  'baselineSnapshotHash',
  'proposalSnapshotHash',
  'selectedPlanSnapshotHash',
  'status',
  'rationale',
  'advisorAnnotation',
  'nextAction',
  'actor',
  'revision',
  'history',
  'promotedBaselineId',
  'createdAtIso',
  'updatedAtIso',
] as const satisfies readonly (keyof MeetingDecisionRecord)[];
