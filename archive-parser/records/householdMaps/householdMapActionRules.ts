/*
 * Turns untrusted input into household map actions, changes them and checks those that come back
 * from storage or an archive. The history is the source of truth: creation writes its first entry,
 * an update appends a full new entry, and `bodyOf` derives the current state, revision and times
 * from it. Validation of a stored body repeats that derivation and compares the results. The
 * functions build new objects instead of altering their arguments, and report refusals as null,
 * false or a result string.
 */
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  cleanOptionalText,
  cleanRequiredText,
  isActor,
  isCleanText,
  isInstant,
  isRecordId,
  isRevision,
} from '../recordKinds.ts';
import {
  MAX_HOUSEHOLD_MAP_HISTORY,
  MAX_HOUSEHOLD_MAP_LABEL_CHARS,
  MAX_HOUSEHOLD_MAP_TEXT_CHARS,
} from '../recordLimits.ts';
import {
  cleanAsOfIso,
  cleanNodeKey,
  followsFromHistory,
  HOUSEHOLD_MAP_FORMAT_VERSION,
  type HouseholdMapSubject,
} from './householdMapFields.ts';

/**
 * Both the type and the runtime check in `isStatus` come from this list, so a new status is added
 * here only.
 */
const STATUSES = ['open', 'done', 'dismissed'] as const;
type HouseholdMapActionStatus = (typeof STATUSES)[number];

/**
 * A follow-up that an adviser notes for a part of a household map, such as an account, or for a
 * prompt of a stencil.
 */
export interface HouseholdMapAction extends HouseholdMapSubject, ActionState {
  readonly origin: 'household-map';
  /**
   * Equals the length of `history`, so a new action has revision 1.
   */
  readonly revision: number;
  /** The whole state after each change, oldest first. */
  readonly history: readonly ActionEntry[];
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

/** An action in a list. `corrupted` marks the placeholder for an unreadable one. */
export type ListedHouseholdMapAction = HouseholdMapAction & { readonly corrupted?: true };

export interface HouseholdMapActionBody extends HouseholdMapAction {
  readonly formatVersion: typeof HOUSEHOLD_MAP_FORMAT_VERSION;
}

/**
 * Each history entry repeats all of these members, so the newest entry alone gives the current
 * state without replaying older ones.
 */
interface ActionState {
  readonly status: HouseholdMapActionStatus;
  readonly title: string;
  readonly detail: string;
  readonly sourceLabel: string;
  readonly asOfIso: string | null;
  readonly actor: string | null;
}

interface ActionEntry extends ActionState {
  readonly atIso: string;
}

/**
 * The omitted members are supplied at creation: the id and actor by the caller, the status as
 * `open`.
 */
export type NewHouseholdMapAction = Omit<
  HouseholdMapSubject & ActionState,
  'id' | 'status' | 'actor'
>;

/**
 * Only the status and the detail can change. Title, source label and date carry over from the
 * previous entry.
 */
export interface HouseholdMapActionUpdate {
  readonly expectedRevision: number;
  readonly status?: HouseholdMapActionStatus;
  readonly detail?: string;
}

export function cleanCreateHouseholdMapAction(value: unknown): NewHouseholdMapAction | null {
  if (!isPlainRecord(value) || !isRecordId(value['clientId'])) return null;
  const { clientId } = value;
  const nodeKey = cleanNodeKey(value['nodeKey']);
  const title = cleanRequiredText(value['title'], MAX_HOUSEHOLD_MAP_LABEL_CHARS);
  const detail = cleanOptionalText(value['detail'], MAX_HOUSEHOLD_MAP_TEXT_CHARS);
  const sourceLabel = cleanOptionalText(value['sourceLabel'], MAX_HOUSEHOLD_MAP_LABEL_CHARS);
  const asOfIso = cleanAsOfIso(value['asOfIso']);
  if (nodeKey === null || title === null || detail === null) return null;
  // `cleanAsOfIso` returns null for a date that is not given, which is allowed, and undefined for
  // an invalid one. A test for null here would refuse every action without a date.
  if (sourceLabel === null || asOfIso === undefined) return null;
  return { clientId, nodeKey, title, detail, sourceLabel, asOfIso };
}

export function cleanUpdateHouseholdMapAction(value: unknown): HouseholdMapActionUpdate | null {
  if (!isPlainRecord(value) || !isRevision(value['expectedRevision'])) return null;
  const { expectedRevision, status, detail } = value;
  // Compares with undefined so that an empty `detail`, which clears the text, still counts as a
  // change.
  if (status === undefined && detail === undefined) return null;
  if (status !== undefined && !isStatus(status)) return null;
  const cleanDetail = cleanOptionalText(detail, MAX_HOUSEHOLD_MAP_TEXT_CHARS);
  if (cleanDetail === null) return null;
  // Members that were not given are left out altogether. The update is later spread over the
  // current body, where a blank or undefined member would overwrite the stored value.
  return {
    expectedRevision,
    ...(status !== undefined && { status }),
    ...(detail !== undefined && { detail: cleanDetail }),
  };
}

export function createHouseholdMapActionBody(
  id: string,
  action: NewHouseholdMapAction,
  actor: string | null,
  atIso: string,
): HouseholdMapActionBody {
  // `status` comes after the spread, so it wins over any status that `action` might carry at run
  // time.
  return bodyOf({ ...action, id }, [entryOf({ ...action, status: 'open' }, actor, atIso)]);
}

export function applyHouseholdMapActionUpdate(
  body: HouseholdMapActionBody,
  { expectedRevision, ...update }: HouseholdMapActionUpdate,
  actor: string | null,
  atIso: string,
): HouseholdMapActionBody | 'revision_conflict' | 'invalid_input' {
  // Keeps one change from silently overwriting another. If two callers both read revision 3, the
  // first change produces revision 4 and the second, still expecting 3, gets the conflict.
  if (expectedRevision !== body.revision) return 'revision_conflict';
  // One more entry would exceed the length that `isHouseholdMapActionBody` accepts, and the stored
  // action would then be refused.
  if (body.history.length >= MAX_HOUSEHOLD_MAP_HISTORY) return 'invalid_input';
  // The update is spread last so that it overrides the current state. `entryOf` picks out the
  // state members, which keeps the body's own history from being nested in the new entry.
  return bodyOf(body, [...body.history, entryOf({ ...body, ...update }, actor, atIso)]);
}

function entryOf(
  { status, title, detail, sourceLabel, asOfIso }: Omit<ActionState, 'actor'>,
  actor: string | null,
  atIso: string,
): ActionEntry {
  return { atIso, actor, status, title, detail, sourceLabel, asOfIso };
}

/** Builds an action from its subject and its history. The newest entry is its current state. */
function bodyOf(
  { id, clientId, nodeKey }: HouseholdMapSubject,
  history: readonly ActionEntry[],
): HouseholdMapActionBody {
  // The cast holds only for a non-empty history. Creation passes one entry, an update appends one,
  // and `followsFromHistory` checks the length first. With a single entry, `first` and `last` are
  // the same.
  const [first, last] = [history[0], history.at(-1)] as [ActionEntry, ActionEntry];
  return {
    formatVersion: HOUSEHOLD_MAP_FORMAT_VERSION,
    id,
    clientId,
    origin: 'household-map',
    nodeKey,
    title: last.title,
    detail: last.detail,
    sourceLabel: last.sourceLabel,
    asOfIso: last.asOfIso,
    status: last.status,
    actor: last.actor,
    revision: history.length,
    history,
    createdAtIso: first.atIso,
    updatedAtIso: last.atIso,
  };
}

/**
 * Members are compared with `===`. That works for `history` too, because `bodyOf` passes the same
 * array through. Additional members do not cause a refusal.
 */
export function isHouseholdMapActionBody(value: unknown): value is HouseholdMapActionBody {
  return followsFromHistory(value, isEntry, bodyOf);
}

/**
 * The date must equal its own cleaned form. Null stays null and passes; a missing date becomes
 * null and an invalid one undefined, so neither equals the original.
 */
function isEntry(value: unknown): value is ActionEntry {
  if (!isPlainRecord(value)) return false;
  const { atIso, actor, status, title, detail, sourceLabel, asOfIso } = value;
  return (
    isInstant(atIso) &&
    isActor(actor) &&
    isStatus(status) &&
    isCleanText(title, MAX_HOUSEHOLD_MAP_LABEL_CHARS) &&
    title !== '' &&
    isCleanText(detail, MAX_HOUSEHOLD_MAP_TEXT_CHARS) &&
    isCleanText(sourceLabel, MAX_HOUSEHOLD_MAP_LABEL_CHARS) &&
    asOfIso === cleanAsOfIso(asOfIso)
  );
}

function isStatus(value: unknown): value is HouseholdMapActionStatus {
  return STATUSES.includes(value as HouseholdMapActionStatus);
}

/** Returns the action in the form that the window and archives use. */
export function householdMapActionFromBody({
  formatVersion: _,
  ...action
}: HouseholdMapActionBody): HouseholdMapAction {
  return action;
}

/** Reads an action from an archive. Null if it is invalid. */
export function householdMapActionBodyFromRecord(record: unknown): HouseholdMapActionBody | null {
  if (!isPlainRecord(record)) return null;
  const body = {
    ...record,
    formatVersion: HOUSEHOLD_MAP_FORMAT_VERSION,
    origin: 'household-map',
  };
  // Rebuilds the body instead of returning the spread record, which drops top-level members that
  // `bodyOf` does not know.
  return isHouseholdMapActionBody(body) ? bodyOf(body, body.history) : null;
}

/**
 * `satisfies` rejects a name that is not a member of the action, but does not notice a member
 * missing from this list. Add new members here by hand.
 */
export const HOUSEHOLD_MAP_ACTION_PERSIST_KEYS = [
  'id',
  'clientId',
  'origin',
  'nodeKey',
  'title',
  'detail',
  'sourceLabel',
  'asOfIso',
  'status',
  'actor',
  'revision',
  'history',
  'createdAtIso',
  'updatedAtIso',
] as const satisfies readonly (keyof HouseholdMapAction)[];
