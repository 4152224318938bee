/*
 * Converts intake sessions to and from their stored form, and decides whether an unknown value has
 * that form. The stored form adds a version number, which is derived from whether the session has
 * a refresh binding. A record from an archive is reduced to the listed members, checked for its
 * ids and times, stamped with a version and then put through the same shape check as a stored
 * value. A failed check yields false or null.
 */
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isInstant, isRowId } from '../recordKinds.ts';
import { archivedMembers } from './archivedMembers.ts';
import { isIntakeCandidateShape } from './candidateShapes.ts';
import {
  INTAKE_SOURCE_TYPES,
  INTAKE_STATUSES,
  type IntakeSession,
  type IntakeSessionBody,
} from './intakeSessionBody.ts';

/** An intake session as it is stored, with both its plain and its encrypted members. */
export interface StoredIntakeSession extends IntakeSession {
  /** Absent from the oldest sessions, which could not refresh a saved plan. */
  readonly bodyVersion?: number;
}

/**
 * Also assumed for a stored body that has no version at all.
 */
const LEGACY_INTAKE_BODY_VERSION = 1;
const INTAKE_BODY_VERSION = 2;

/**
 * The members that are read from an archive, and by which an import recognizes a session that is
 * already there.
 */
export const INTAKE_SESSION_PERSIST_KEYS = [
  'id',
  'clientId',
  'createdAtIso',
  'updatedAtIso',
  'sourceType',
  'sourceName',
  'sourceSha256',
  'sourceBytes',
  'parserVersion',
  'receivedAtIso',
  'asOfIso',
  'reviewer',
  'status',
  'followUpNote',
  'draftPlanJson',
  'candidates',
  'notes',
  'refresh',
  'templateId',
  'templateName',
  'approvedAtIso',
  'approvedPlanId',
] as const satisfies readonly (keyof IntakeSession)[];

/**
 * The version is written after the spread, so it replaces a bodyVersion that the object already
 * carries at run time.
 */
export function storedIntakeSession(session: IntakeSession): StoredIntakeSession {
  // A binding gives 2, its absence gives 1. A refresh of null also gives 1, and isKnownVersion
  // then refuses the session, because null is not undefined.
  const bodyVersion = session.refresh ? INTAKE_BODY_VERSION : LEGACY_INTAKE_BODY_VERSION;
  return { ...session, bodyVersion };
}

export function intakeSession({ bodyVersion: _, ...session }: StoredIntakeSession): IntakeSession {
  return session;
}

const TEXTS = [
  'sourceName',
  'sourceSha256',
  'parserVersion',
  'receivedAtIso',
  'asOfIso',
  'reviewer',
  'draftPlanJson',
] as const satisfies readonly (keyof IntakeSessionBody)[];

/**
 * Each may be absent, but null is refused: its typeof is 'object', which is neither 'string' nor
 * 'undefined'.
 */
const OPTIONAL_TEXTS = [
  'followUpNote',
  'templateId',
  'templateName',
  'approvedAtIso',
  'approvedPlanId',
] as const satisfies readonly (keyof IntakeSessionBody)[];

/**
 * Leaves the ids and the creation and update times unchecked. For archives,
 * intakeSessionFromArchive checks them first.
 */
export function isStoredIntakeSession(value: unknown): value is StoredIntakeSession {
  if (!isPlainRecord(value)) return false;
  const { sourceType, sourceBytes, status, candidates, notes, refresh, bodyVersion } = value;
  return (
    isKnownVersion(bodyVersion ?? LEGACY_INTAKE_BODY_VERSION, refresh) &&
    TEXTS.every((name) => typeof value[name] === 'string') &&
    OPTIONAL_TEXTS.every((name) => ['string', 'undefined'].includes(typeof value[name])) &&
    (INTAKE_SOURCE_TYPES as readonly unknown[]).includes(sourceType) &&
    (INTAKE_STATUSES as readonly unknown[]).includes(status) &&
    typeof sourceBytes === 'number' &&
    Array.isArray(candidates) &&
    candidates.every(isIntakeCandidateShape) &&
    Array.isArray(notes) &&
    notes.every(isNote) &&
    (refresh === undefined || isRefreshBinding(refresh))
  );
}

/**
 * Version 2 passes with or without a binding, version 1 only without one. Any other version, such
 * as 3, is refused.
 */
function isKnownVersion(version: unknown, refresh: unknown): boolean {
  return (
    version === INTAKE_BODY_VERSION ||
    (version === LEGACY_INTAKE_BODY_VERSION && refresh === undefined)
  );
}

function isNote(value: unknown): boolean {
  return (
    isPlainRecord(value) &&
    typeof value['label'] === 'string' &&
    typeof value['detail'] === 'string'
  );
}

/**
 * Of the classification's candidates, only that they form an array is checked, not what they
 * contain.
 */
function isRefreshBinding(value: unknown): boolean {
  return (
    isPlainRecord(value) &&
    [
      'targetPlanId',
      'targetPlanName',
      'basePlanJson',
      'baseSnapshotHash',
      'baseUpdatedAtIso',
    ].every((name) => typeof value[name] === 'string') &&
    isPlainRecord(value['classification']) &&
    Array.isArray(value['classification']['candidates'])
  );
}

/** Reads an intake session from an archive. Null if it is invalid. */
export function intakeSessionFromArchive(record: JsonRecord): StoredIntakeSession | null {
  const session = archivedMembers(record, INTAKE_SESSION_PERSIST_KEYS);
  const { id, clientId, createdAtIso, updatedAtIso } = session;
  const hasIds = isRowId(id) && isRowId(clientId);
  if (!hasIds || !isInstant(createdAtIso) || !isInstant(updatedAtIso)) return null;
  // The cast proves nothing yet. The body members are still unchecked here, and the next step
  // decides whether they fit.
  const stored = storedIntakeSession(session as unknown as IntakeSession);
  return isStoredIntakeSession(stored) ? stored : null;
}
