import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  cleanOptionalText,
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

export const ANNOTATION_STATUSES = ['unknown', 'confirmed', 'requested', 'updated'] as const;
type HouseholdMapAnnotationStatus = (typeof ANNOTATION_STATUSES)[number];

/**
 * An adviser's note on how certain the map's information is about a person, an account or another
 * part of a household.
 */
export interface HouseholdMapAnnotation extends HouseholdMapSubject, AnnotationState {
  readonly revision: number;
  /** The whole state after each change, oldest first. */
  readonly history: readonly AnnotationEntry[];
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

/** An annotation in a list. `corrupted` marks the placeholder for an unreadable one. */
export type ListedHouseholdMapAnnotation = HouseholdMapAnnotation & { readonly corrupted?: true };

export interface HouseholdMapAnnotationBody extends HouseholdMapAnnotation {
  readonly formatVersion: typeof HOUSEHOLD_MAP_FORMAT_VERSION;
}

interface AnnotationState {
  readonly status: HouseholdMapAnnotationStatus;
  readonly note: string;
  /** Where the information came from. */
  readonly sourceLabel: string;
  readonly asOfIso: string | null;
  /** The label of `nodeKey` on the map when the annotation was saved. */
  readonly nodeLabel: string;
  /** The plan whose map was annotated. */
  readonly planId: string | null;
  readonly actor: string | null;
}

interface AnnotationEntry extends AnnotationState {
  readonly atIso: string;
}

/** A new annotation, or the whole new state of an existing one. */
export interface HouseholdMapAnnotationSave
  extends Omit<HouseholdMapSubject & AnnotationState, 'id' | 'actor'> {
  /** The revision of the existing annotation. Left out for a new one. */
  readonly expectedRevision?: number;
}

export function cleanUpsertHouseholdMapAnnotation(
  value: unknown,
): HouseholdMapAnnotationSave | null {
  if (!isPlainRecord(value)) return null;
  const { clientId, status, expectedRevision, planId = null } = value;
  if (!isRecordId(clientId) || !isStatus(status)) return null;
  const nodeKey = cleanNodeKey(value['nodeKey']);
  const note = cleanOptionalText(value['note'], MAX_HOUSEHOLD_MAP_TEXT_CHARS);
  const sourceLabel = cleanOptionalText(value['sourceLabel'], MAX_HOUSEHOLD_MAP_LABEL_CHARS);
  const nodeLabel = cleanOptionalText(value['nodeLabel'], MAX_HOUSEHOLD_MAP_LABEL_CHARS);
  const asOfIso = cleanAsOfIso(value['asOfIso']);
  if (nodeKey === null || note === null || sourceLabel === null || nodeLabel === null) return null;
  if (asOfIso === undefined || !isPlanId(planId)) return null;
  const state = { clientId, nodeKey, status, note, sourceLabel, asOfIso, nodeLabel, planId };
  if (expectedRevision === undefined) return state;
  return isRevision(expectedRevision) ? { ...state, expectedRevision } : null;
}

export function createHouseholdMapAnnotationBody(
  id: string,
  save: HouseholdMapAnnotationSave,
  actor: string | null,
  atIso: string,
): HouseholdMapAnnotationBody {
  return bodyOf({ ...save, id }, [entryOf(save, actor, atIso)]);
}

export function applyHouseholdMapAnnotationUpdate(
  body: HouseholdMapAnnotationBody,
  save: HouseholdMapAnnotationSave,
  actor: string | null,
  atIso: string,
): HouseholdMapAnnotationBody | 'revision_conflict' | 'invalid_input' {
  if (save.expectedRevision !== body.revision) return 'revision_conflict';
  if (body.history.length >= MAX_HOUSEHOLD_MAP_HISTORY) return 'invalid_input';
  return bodyOf(body, [...body.history, entryOf(save, actor, atIso)]);
}

function entryOf(
  { status, note, sourceLabel, asOfIso, nodeLabel, planId }: Omit<AnnotationState, 'actor'>,
  actor: string | null,
  atIso: string,
): AnnotationEntry {
  return { atIso, actor, status, note, sourceLabel, asOfIso, nodeLabel, planId };
}

/** Builds an annotation from its subject and its history. The newest entry is its current state. */
function bodyOf(
  { id, clientId, nodeKey }: HouseholdMapSubject,
  history: readonly AnnotationEntry[],
): HouseholdMapAnnotationBody {
  const [first, last] = [history[0], history.at(-1)] as [AnnotationEntry, AnnotationEntry];
  return {
    formatVersion: HOUSEHOLD_MAP_FORMAT_VERSION,
    id,
    clientId,
    nodeKey,
    status: last.status,
    note: last.note,
    sourceLabel: last.sourceLabel,
    asOfIso: last.asOfIso,
    nodeLabel: last.nodeLabel,
    planId: last.planId,
    actor: last.actor,
    revision: history.length,
    history,
    createdAtIso: first.atIso,
    updatedAtIso: last.atIso,
  };
}

export function isHouseholdMapAnnotationBody(value: unknown): value is HouseholdMapAnnotationBody {
  return followsFromHistory(value, isEntry, bodyOf);
}

function isEntry(value: unknown): value is AnnotationEntry {
  if (!isPlainRecord(value)) return false;
  const { atIso, actor, status, note, sourceLabel, asOfIso, nodeLabel, planId } = value;
  return (
    isInstant(atIso) &&
    isActor(actor) &&
    isStatus(status) &&
    isCleanText(note, MAX_HOUSEHOLD_MAP_TEXT_CHARS) &&
    isCleanText(sourceLabel, MAX_HOUSEHOLD_MAP_LABEL_CHARS) &&
    isCleanText(nodeLabel, MAX_HOUSEHOLD_MAP_LABEL_CHARS) &&
    asOfIso === cleanAsOfIso(asOfIso) &&
    isPlanId(planId)
  );
}

function isStatus(value: unknown): value is HouseholdMapAnnotationStatus {
  return ANNOTATION_STATUSES.includes(value as HouseholdMapAnnotationStatus);
}

function isPlanId(value: unknown): value is string | null {
  return value === null || isRecordId(value);
}

/** Returns the annotation in the form that the window and archives use. */
export function householdMapAnnotationFromBody({
  formatVersion: _,
  ...annotation
}: HouseholdMapAnnotationBody): HouseholdMapAnnotation {
  return annotation;
}

/** Reads an annotation from an archive. Null if it is invalid. */
export function householdMapAnnotationBodyFromRecord(
  record: unknown,
): HouseholdMapAnnotationBody | null {
  if (!isPlainRecord(record)) return null;
  const body = { ...record, formatVersion: HOUSEHOLD_MAP_FORMAT_VERSION };
  return isHouseholdMapAnnotationBody(body) ? bodyOf(body, body.history) : null;
}

export const HOUSEHOLD_MAP_ANNOTATION_PERSIST_KEYS = [
  'id',
  'clientId',
  'nodeKey',
  'status',
  'note',
  'sourceLabel',
  'asOfIso',
  'nodeLabel',
  'planId',
  'actor',
  'revision',
  'history',
  'createdAtIso',
  'updatedAtIso',
] as const satisfies readonly (keyof HouseholdMapAnnotation)[];
