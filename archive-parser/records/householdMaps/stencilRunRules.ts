import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  cleanOptionalText,
  hasExactKeys,
  isActor,
  isCleanText,
  isInstant,
  isRecordId,
  isRevision,
  isSameCanonicalJson,
} from '../recordKinds.ts';
import {
  MAX_HOUSEHOLD_MAP_HISTORY,
  MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS,
} from '../recordLimits.ts';
import {
  cleanCreateHouseholdMapAction,
  type NewHouseholdMapAction,
} from './householdMapActionRules.ts';
import { isHouseholdMapHistory } from './householdMapFields.ts';
import {
  type HouseholdMapPrompt,
  type HouseholdMapStencil,
  hasOnlyKeys,
  isPromptList,
  isStencilName,
  isStencilPersona,
  PROMPT_KEYS,
} from './stencilRules.ts';

const HOUSEHOLD_MAP_STENCIL_FORMAT_VERSION = 1;
const STATES = ['pending', 'confirmed', 'not_applicable', 'follow_up'] as const;
type HouseholdMapPromptStateKind = (typeof STATES)[number];

/** A household's progress through the questions of a stencil. */
export interface HouseholdMapStencilRun extends RunStart {
  /** One for each prompt, in the order of `promptSnapshot`. */
  readonly promptStates: readonly HouseholdMapPromptState[];
  readonly actor: string | null;
  readonly revision: number;
  /** The start of the run, then the new state of one prompt for each change. */
  readonly history: readonly RunEntry[];
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

/** A run in a list. `corrupted` marks the placeholder for an unreadable one. */
export type ListedHouseholdMapStencilRun = HouseholdMapStencilRun & { readonly corrupted?: true };

export interface HouseholdMapStencilRunBody extends HouseholdMapStencilRun {
  readonly formatVersion: typeof HOUSEHOLD_MAP_STENCIL_FORMAT_VERSION;
}

/**
 * The start of a run. It contains a copy of the stencil, so that later changes to the stencil do
 * not affect the run.
 */
interface RunStart {
  readonly id: string;
  readonly clientId: string;
  readonly stencilId: string;
  readonly stencilName: string;
  readonly persona: string;
  readonly promptSnapshot: readonly HouseholdMapPrompt[];
}

interface HouseholdMapPromptState {
  readonly promptId: string;
  readonly state: HouseholdMapPromptStateKind;
  readonly note: string;
  /** The `HouseholdMapAction` that follows up on this prompt. */
  readonly actionId: string | null;
}

const STATE_KEYS = ['promptId', 'state', 'note', 'actionId'] as const;
const ENTRY_KEYS = ['atIso', 'actor', ...STATE_KEYS] as const;

type RunEntry = { readonly atIso: string; readonly actor: string | null } & (
  | HouseholdMapPromptState
  | { readonly [Member in keyof HouseholdMapPromptState]: null }
);

export interface NewHouseholdMapStencilRun {
  readonly clientId: string;
  readonly stencilId: string;
}

/** A `note` or `actionId` that is left out stays unchanged. */
export interface HouseholdMapPromptUpdate
  extends Pick<HouseholdMapPromptState, 'promptId' | 'state'>,
    Partial<Pick<HouseholdMapPromptState, 'note' | 'actionId'>> {
  readonly expectedRevision: number;
}

/** A new action that follows up on a prompt. Its client is that of the run. */
export type NewHouseholdMapFollowUp = Omit<NewHouseholdMapAction, 'clientId'> & {
  /** A note on the prompt, not on the action. */
  readonly note?: string;
};

export function cleanCreateHouseholdMapStencilRun(
  value: unknown,
): NewHouseholdMapStencilRun | null {
  if (!isPlainRecord(value)) return null;
  const { clientId, stencilId } = value;
  return isRecordId(clientId) && isRecordId(stencilId) ? { clientId, stencilId } : null;
}

export function cleanUpdateHouseholdMapStencilRunPrompt(
  value: unknown,
): HouseholdMapPromptUpdate | null {
  const keys = ['expectedRevision', 'promptId', 'state', 'note', 'actionId'];
  if (!isPlainRecord(value) || !hasOnlyKeys(value, keys)) return null;
  const { expectedRevision, promptId, state, actionId } = value;
  if (!isRevision(expectedRevision) || !isRecordId(promptId) || !isState(state)) return null;
  const note = cleanOptionalText(value['note'], MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS);
  if (note === null || !(actionId === undefined || isActionId(actionId))) return null;
  return {
    expectedRevision,
    promptId,
    state,
    ...(value['note'] !== undefined && { note }),
    ...(actionId !== undefined && { actionId }),
  };
}

export function cleanCreateHouseholdMapActionForStencilPrompt(
  value: unknown,
): NewHouseholdMapFollowUp | null {
  const keys = ['nodeKey', 'title', 'detail', 'sourceLabel', 'asOfIso', 'note'];
  if (!isPlainRecord(value) || !hasOnlyKeys(value, keys)) return null;
  const note = cleanOptionalText(value['note'], MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS);
  const action = cleanCreateHouseholdMapAction({ ...value, clientId: 'that of the run' });
  if (note === null || !action) return null;
  const { clientId: _, ...followUp } = action;
  return value['note'] === undefined ? followUp : { ...followUp, note };
}

export function createHouseholdMapStencilRunBody(
  id: string,
  clientId: string,
  { id: stencilId, name: stencilName, persona, prompts: promptSnapshot }: HouseholdMapStencil,
  actor: string | null,
  atIso: string,
): HouseholdMapStencilRunBody {
  const start = { id, clientId, stencilId, stencilName, persona, promptSnapshot };
  const nothing = { promptId: null, state: null, note: null, actionId: null };
  return bodyOf(start, [{ atIso, actor, ...nothing }]) as HouseholdMapStencilRunBody;
}

export function applyHouseholdMapStencilRunPromptUpdate(
  body: HouseholdMapStencilRunBody,
  { expectedRevision, ...update }: HouseholdMapPromptUpdate,
  actor: string | null,
  atIso: string,
): HouseholdMapStencilRunBody | 'revision_conflict' | 'invalid_input' {
  if (expectedRevision !== body.revision) return 'revision_conflict';
  if (body.history.length >= MAX_HOUSEHOLD_MAP_HISTORY) return 'invalid_input';
  const current = body.promptStates.find(({ promptId }) => promptId === update.promptId);
  if (!current) return 'invalid_input';
  const entry = { atIso, actor, ...current, ...update };
  return bodyOf(body, [...body.history, entry]) ?? 'invalid_input';
}

/** Builds a run from its start and its history. Null if the history does not fit the prompts. */
function bodyOf(
  { id, clientId, stencilId, stencilName, persona, promptSnapshot }: RunStart,
  history: readonly RunEntry[],
): HouseholdMapStencilRunBody | null {
  const [first, last] = [history[0], history.at(-1)] as [RunEntry, RunEntry];
  const promptStates = replayPromptStates(promptSnapshot, history);
  return (
    promptStates && {
      formatVersion: HOUSEHOLD_MAP_STENCIL_FORMAT_VERSION,
      id,
      clientId,
      stencilId,
      stencilName,
      persona,
      promptSnapshot,
      promptStates,
      actor: last.actor,
      revision: history.length,
      history,
      createdAtIso: first.atIso,
      updatedAtIso: last.atIso,
    }
  );
}

/**
 * Returns the newest state of each prompt. A prompt that no entry names is `pending`. Null if the
 * history is invalid: its first entry must name no prompt, and each later one a prompt of
 * `snapshot`.
 */
function replayPromptStates(
  snapshot: readonly HouseholdMapPrompt[],
  [start, ...changes]: readonly RunEntry[],
): readonly HouseholdMapPromptState[] | null {
  if (start?.promptId !== null) return null;
  const states = new Map<string, HouseholdMapPromptState>(
    snapshot.map(({ id }) => [id, { promptId: id, state: 'pending', note: '', actionId: null }]),
  );
  for (const { atIso: _at, actor: _actor, ...state } of changes) {
    if (state.promptId === null || !states.has(state.promptId)) return null;
    states.set(state.promptId, state);
  }
  return [...states.values()];
}

/**
 * Whether this is a valid run. It must not have any members but those of
 * `HouseholdMapStencilRunBody`.
 */
export function isHouseholdMapStencilRunBody(value: unknown): value is HouseholdMapStencilRunBody {
  if (!isPlainRecord(value) || !isHouseholdMapHistory(value['history'], isEntry)) return false;
  return isStart(value) && isSameCanonicalJson(bodyOf(value, value['history']), value);
}

function isStart(value: object): value is RunStart {
  const { id, clientId, stencilId, stencilName, persona, promptSnapshot } = value as RunStart;
  const hasIds = isRecordId(id) && isRecordId(clientId) && isRecordId(stencilId);
  return (
    hasIds &&
    isStencilName(stencilName) &&
    isStencilPersona(persona) &&
    isPromptList(promptSnapshot)
  );
}

function isEntry(value: unknown): value is RunEntry {
  if (!isPlainRecord(value) || !hasExactKeys(value, ENTRY_KEYS)) return false;
  const { atIso, actor, promptId, state, note, actionId } = value;
  if (!isInstant(atIso) || !isActor(actor)) return false;
  if (promptId === null) return state === null && note === null && actionId === null;
  return (
    isRecordId(promptId) &&
    isState(state) &&
    isCleanText(note, MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS) &&
    isActionId(actionId)
  );
}

function isState(value: unknown): value is HouseholdMapPromptStateKind {
  return STATES.includes(value as HouseholdMapPromptStateKind);
}

function isActionId(value: unknown): value is string | null {
  return value === null || isRecordId(value);
}

/** Whether the run refers to the action now, or did so earlier. */
export function namesAction({ history }: HouseholdMapStencilRun, id: string): boolean {
  return history.some(({ actionId }) => actionId === id);
}

/** Returns the run in the form that the window and archives use. */
export function householdMapStencilRunFromBody({
  formatVersion: _,
  ...run
}: HouseholdMapStencilRunBody): HouseholdMapStencilRun {
  return run;
}

/**
 * Reads a run from an archive, without members that this version does not know. Null if it is
 * invalid.
 */
export function householdMapStencilRunBodyFromRecord(
  record: unknown,
): HouseholdMapStencilRunBody | null {
  if (!isPlainRecord(record)) return null;
  const body = {
    ...only(HOUSEHOLD_MAP_STENCIL_RUN_PERSIST_KEYS, record),
    formatVersion: HOUSEHOLD_MAP_STENCIL_FORMAT_VERSION,
    promptSnapshot: eachOnly(PROMPT_KEYS, record['promptSnapshot']),
    promptStates: eachOnly(STATE_KEYS, record['promptStates']),
    history: eachOnly(ENTRY_KEYS, record['history']),
  };
  return isHouseholdMapStencilRunBody(body) ? body : null;
}

function eachOnly(keys: readonly string[], list: unknown): unknown {
  return Array.isArray(list)
    ? list.map((entry) => (isPlainRecord(entry) ? only(keys, entry) : entry))
    : list;
}

function only(keys: readonly string[], record: JsonRecord): JsonRecord {
  return Object.fromEntries(keys.map((key) => [key, record[key]]));
}

export const HOUSEHOLD_MAP_STENCIL_RUN_PERSIST_KEYS = [
  'id',
  'clientId',
  'stencilId',
  'stencilName',
  'persona',
  'promptSnapshot',
  'promptStates',
  'actor',
  'revision',
  'history',
  'createdAtIso',
  'updatedAtIso',
] as const satisfies readonly (keyof HouseholdMapStencilRun)[];
