import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isInstant, isSha256Digest, isTextOf } from '../recordKinds.ts';
import {
  MAX_BASELINE_ENGINE_VERSION_CHARS,
  MAX_SCAN_ENTRY_CARDS,
  MAX_SCAN_PROJECTION_START_YEAR,
  MIN_SCAN_PROJECTION_START_YEAR,
} from '../recordLimits.ts';

const SCAN_STATUSES = ['running', 'completed', 'cancelled', 'superseded'] as const;
export type ScanStatus = (typeof SCAN_STATUSES)[number];

export const SCAN_ENDINGS = ['completed', 'cancelled', 'superseded'] as const;
export type ScanEnding = (typeof SCAN_ENDINGS)[number];

export const SCAN_ENTRY_ERROR_CODES = [
  'no_active_plan',
  'plan_corrupted',
  'plan_invalid',
  'screen_failed',
  'timeout',
] as const;
export type ScanEntryErrorCode = (typeof SCAN_ENTRY_ERROR_CODES)[number];

/** A fleet scan, which screens the newest plans of many households. */
export interface ScanSession extends ScanCounts {
  readonly id: string;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
  readonly status: ScanStatus;
  /** The clients, in the order in which they are screened. */
  readonly selection: readonly string[];
  readonly engineVersion: string;
  readonly projectionStartYear: number;
  /** By client id. Empty if only the session itself is returned. */
  readonly entries: Readonly<Record<string, ScanEntry>>;
  /**
   * The index in `selection` up to which every client has an entry. -1 as long as the first client
   * has none.
   */
  readonly checkpointCursor: number;
  readonly completedAtIso?: string;
  readonly corrupted?: true;
}

export interface ScanCounts {
  readonly entryCount: number;
  readonly okCount: number;
  readonly failedCount: number;
}

/** The screened plan of a household, with the engine and start year of the screening. */
interface ScreenedPlan {
  /** Empty if the household had no plan, or if its plan is unknown. */
  readonly planId: string;
  readonly planSchemaVersion: number;
  readonly planUpdatedAtIso: string;
  readonly planDocumentSha256: string;
  readonly engineVersion: string;
  readonly projectionStartYear: number;
}

interface ScreenedHousehold extends ScreenedPlan {
  readonly status: 'ok';
  /** The cards as the detectors returned them. Their content is not checked here. */
  readonly cards: readonly unknown[];
  readonly cardDetectorVersions?: readonly (number | null)[];
  readonly screenedAtIso: string;
}

interface FailedHousehold extends ScreenedPlan {
  readonly status: 'failed' | 'corrupted';
  readonly error: ScanEntryErrorCode;
  readonly screenedAtIso: string;
  /** Set on the placeholder for an unreadable entry, whose real result is unknown. */
  readonly unreadable?: true;
}

export type ScanEntry = ScreenedHousehold | FailedHousehold;

/** The result that a running scan reports for a household. */
export interface ScanEntryResult extends ScreenedPlan {
  readonly clientId: string;
  readonly status: ScanEntry['status'];
  readonly cards?: readonly unknown[];
  readonly cardDetectorVersions?: readonly (number | null)[];
  readonly error?: ScanEntryErrorCode;
  readonly screenedAtIso: string;
}

/** The plan of a client that a scan screens. */
export interface ScanPlanSnapshot extends ScanPlanAnchor {
  /** The plan's text as it is stored. */
  readonly document: string;
  readonly sha256: string;
}

/** The facts about a plan that are known even if the plan cannot be read. */
export interface ScanPlanAnchor {
  readonly planId: string;
  /** 0 where it is unknown. */
  readonly schemaVersion: number;
  readonly updatedAtIso: string;
}

export interface UnreadableScanPlan {
  readonly ok: false;
  readonly reason: 'corrupted';
  readonly anchor: ScanPlanAnchor;
}

const UTC_MILLISECONDS = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/;

/** Whether the time is in UTC with milliseconds. Such times can be sorted as texts. */
export function isUsablePlanUpdatedAtIso(value: unknown): value is string {
  return isInstant(value) && UTC_MILLISECONDS.test(value);
}

/** Null if the result cannot be stored. */
export function cleanScanEntryResult(result: unknown): ScanEntry | null {
  if (!isPlainRecord(result)) return null;
  const { cards, cardDetectorVersions } = result;
  if (Array.isArray(cards) && result['status'] === 'ok' && cards.length > MAX_SCAN_ENTRY_CARDS) {
    return null;
  }
  if (cardDetectorVersions !== undefined && !areVersionsOf(cardDetectorVersions, cards))
    return null;
  return entryOf(result);
}

/** Entries of this version have no `cardDetectorVersions`. */
const FIRST_ENTRY_VERSION = 1;
const ENTRY_VERSION = 2;

export type ScanEntryBody = ScanEntry & { readonly bodyVersion: number };

export function scanEntryBody(entry: ScanEntry): ScanEntryBody {
  const hasVersions = 'cardDetectorVersions' in entry;
  return { bodyVersion: hasVersions ? ENTRY_VERSION : FIRST_ENTRY_VERSION, ...entry };
}

/** Null if the body is not a valid entry. */
export function scanEntryFromBody(body: unknown): ScanEntry | null {
  if (!isPlainRecord(body)) return null;
  const { bodyVersion, status, cards, cardDetectorVersions: versions, error } = body;
  if (bodyVersion !== FIRST_ENTRY_VERSION && bodyVersion !== ENTRY_VERSION) return null;
  if (status === 'ok') {
    const areVersionsSound =
      versions === undefined || (bodyVersion === ENTRY_VERSION && areVersionsOf(versions, cards));
    if (error !== undefined || !areVersionsSound) return null;
  } else if (cards !== undefined || versions !== undefined) {
    return null;
  }
  return entryOf(body);
}

function entryOf(record: JsonRecord): ScanEntry | null {
  const plan = screenedPlanOf(record);
  const { status, cards, cardDetectorVersions, error, screenedAtIso } = record;
  if (!plan || typeof screenedAtIso !== 'string') return null;
  if (status === 'ok') {
    if (!Array.isArray(cards) || plan.planDocumentSha256 === '') return null;
    const versions = cardDetectorVersions as ScreenedHousehold['cardDetectorVersions'];
    return {
      ...plan,
      status,
      cards,
      ...(versions && { cardDetectorVersions: versions }),
      screenedAtIso,
    };
  }
  if (status !== 'failed' && status !== 'corrupted') return null;
  const code = error ?? (status === 'corrupted' ? 'plan_corrupted' : 'screen_failed');
  return isErrorCode(code) ? { ...plan, status, error: code, screenedAtIso } : null;
}

function screenedPlanOf(record: JsonRecord): ScreenedPlan | null {
  const { planId, planSchemaVersion, planUpdatedAtIso, planDocumentSha256 } = record;
  const { engineVersion, projectionStartYear } = record;
  if (typeof planId !== 'string' || typeof planUpdatedAtIso !== 'string') return null;
  if (typeof planSchemaVersion !== 'number' || !Number.isFinite(planSchemaVersion)) return null;
  if (planDocumentSha256 !== '' && !isSha256Digest(planDocumentSha256)) return null;
  if (!isTextOf(engineVersion, 1, MAX_BASELINE_ENGINE_VERSION_CHARS)) return null;
  if (!isStartYear(projectionStartYear)) return null;
  return {
    planId,
    planSchemaVersion,
    planUpdatedAtIso,
    planDocumentSha256,
    engineVersion,
    projectionStartYear,
  };
}

function isStartYear(value: unknown): value is number {
  return (
    Number.isInteger(value) &&
    Number(value) >= MIN_SCAN_PROJECTION_START_YEAR &&
    Number(value) <= MAX_SCAN_PROJECTION_START_YEAR
  );
}

function areVersionsOf(versions: unknown, cards: unknown): boolean {
  if (!Array.isArray(versions) || (Array.isArray(cards) && versions.length !== cards.length)) {
    return false;
  }
  return versions.every(
    (version) => version === null || (Number.isInteger(version) && version >= 1),
  );
}

function isErrorCode(value: unknown): value is ScanEntryErrorCode {
  return SCAN_ENTRY_ERROR_CODES.includes(value as ScanEntryErrorCode);
}

/** The placeholder for an entry that cannot be read. */
export function unreadableScanEntry(screenedAtIso: string): ScanEntry {
  return {
    planId: '',
    planSchemaVersion: 0,
    planUpdatedAtIso: '',
    planDocumentSha256: '',
    engineVersion: '',
    projectionStartYear: 0,
    status: 'failed',
    error: 'screen_failed',
    screenedAtIso,
    unreadable: true,
  };
}

const HEADER_VERSION = 1;

export interface ScanHeaderBody
  extends ScanCounts,
    Pick<
      ScanSession,
      | 'status'
      | 'selection'
      | 'engineVersion'
      | 'projectionStartYear'
      | 'checkpointCursor'
      | 'completedAtIso'
    > {
  readonly bodyVersion: typeof HEADER_VERSION;
  readonly sessionId: string;
  /**
   * Identifies the run that may write to the session. Empty if no run has claimed the session in
   * this library.
   */
  readonly runToken: string;
}

type NewScan = Pick<
  ScanHeaderBody,
  'sessionId' | 'selection' | 'engineVersion' | 'projectionStartYear'
>;

export function newScanHeader({
  sessionId,
  selection,
  engineVersion,
  projectionStartYear,
}: NewScan): ScanHeaderBody {
  return {
    bodyVersion: HEADER_VERSION,
    sessionId,
    status: 'running',
    selection,
    engineVersion,
    projectionStartYear,
    runToken: '',
    entryCount: 0,
    okCount: 0,
    failedCount: 0,
    checkpointCursor: -1,
  };
}

export function isScanHeaderBody(value: unknown): value is ScanHeaderBody {
  if (!isPlainRecord(value)) return false;
  const { entryCount, okCount, failedCount, checkpointCursor } = value;
  return (
    value['bodyVersion'] === HEADER_VERSION &&
    Array.isArray(value['selection']) &&
    typeof value['sessionId'] === 'string' &&
    typeof value['engineVersion'] === 'string' &&
    Number.isInteger(value['projectionStartYear']) &&
    typeof value['runToken'] === 'string' &&
    [entryCount, okCount, failedCount, checkpointCursor].every(Number.isFinite) &&
    SCAN_STATUSES.includes(value['status'] as ScanStatus)
  );
}

export function scanCountsOf(entries: readonly ScanEntry[]): ScanCounts {
  const okCount = entries.filter(({ status }) => status === 'ok').length;
  return { entryCount: entries.length, okCount, failedCount: entries.length - okCount };
}

/** Advances `cursor` over all clients with an entry, up to the first one without. */
export function advancedScanCursor(
  selection: readonly string[],
  cursor: number,
  hasEntry: (clientId: string) => boolean,
): number {
  let reached = cursor;
  for (const clientId of selection.slice(cursor + 1)) {
    if (!hasEntry(clientId)) break;
    reached += 1;
  }
  return reached;
}
