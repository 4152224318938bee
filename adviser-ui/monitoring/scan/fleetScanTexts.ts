/*
 * Holds the wording for fleet scans: pills for the states of households and sessions, sentences
 * for results and refusals, and short durations. The lookups are plain tables keyed by the record
 * types, and the functions add the cases a table cannot hold, such as a household without an entry
 * or a reason without its own sentence. Nothing here keeps state.
 */
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type {
  ScanEntry,
  ScanEntryErrorCode,
  ScanStatus,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import type { Tone } from '#planner-ui/kit/StatusPill.tsx';

interface Pill {
  readonly label: string;
  readonly tone: Tone;
}

/**
 * Keyed by the full status type, so a status added there does not compile until it has a pill
 * here.
 */
const ENTRY_PILLS: Readonly<Record<ScanEntry['status'], Pill>> = {
  ok: { label: 'OK', tone: 'good' },
  corrupted: { label: 'Corrupted', tone: 'bad' },
  failed: { label: 'Failed', tone: 'bad' },
};

/** The state of a household in a scan. A household without an `entry` has not been screened yet. */
export const entryStatusPill = (entry: ScanEntry | undefined): Pill =>
  entry ? ENTRY_PILLS[entry.status] : { label: 'Pending', tone: 'muted' };

export const SESSION_PILLS: Readonly<Record<ScanStatus, Pill>> = {
  running: { label: 'Running', tone: 'accent' },
  completed: { label: 'Completed', tone: 'good' },
  cancelled: { label: 'Cancelled', tone: 'warn' },
  superseded: { label: 'Superseded', tone: 'muted' },
};

const FAILURES: Readonly<Record<ScanEntryErrorCode, string>> = {
  no_active_plan: 'There is no plan',
  plan_corrupted: 'The plan cannot be read',
  plan_invalid: 'The plan is not valid',
  screen_failed: 'The plan could not be projected',
  timeout: 'Took too long',
};

/** The result for a household, in words. */
export function entryStatusLabel(entry: ScanEntry): string {
  if (entry.status !== 'ok') {
    // An unreadable entry is handled first, so its `error` is not looked up in that case.
    return entry.unreadable ? 'The result cannot be read' : FAILURES[entry.error];
  }
  return entry.cards.length === 0 ? 'No findings' : countOf(entry.cards.length, 'finding');
}

/**
 * Each limit is tested before rounding, so a value just below one keeps the smaller unit: 59,999
 * ms becomes "~60 s", not "~1.0 min". Infinite and NaN values get the dash, as negative ones do.
 */
export function formatDurationMs(ms: number): string {
  if (!Number.isFinite(ms) || ms < 0) return '—';
  if (ms < 1_000) return `${Math.round(ms)} ms`;
  if (ms < 60_000) return `~${shortNumber(ms / 1_000)} s`;
  if (ms < 3_600_000) return `~${shortNumber(ms / 60_000)} min`;
  return `~${(ms / 3_600_000).toFixed(1)} h`;
}

/**
 * One decimal below ten, none from ten up: 4.2 stays "4.2" and 37 becomes "37". The choice is made
 * before rounding, so 9.96 gives "10.0".
 */
const shortNumber = (value: number) => value.toFixed(value < 10 ? 1 : 0);

/**
 * Partial on purpose of its type: a reason missing here falls through to the general sentence in
 * `scanErrorNotice`.
 */
const SCAN_REFUSALS: { readonly [Reason in RefusalReason]?: string } = {
  not_found: 'That scan session was not found.',
  corrupted: 'That scan session could not be read.',
  invalid_state: 'That scan session is not in a state that allows this action.',
  cap_reached: 'That scan selection is too large to store.',
  invalid_input: 'The scan request was not valid.',
  storage_error: 'The library could not complete that scan action.',
  stale_claim: 'Another scan run took ownership of this session. Start or resume again.',
  provenance_mismatch:
    'The rules year changed mid-run. Start a fresh scan with the current engine year.',
};

/**
 * Says why a call was refused. For an unusual reason, only says what could not be done. `action` is
 * worded as in "delete the scan session".
 */
export const scanErrorNotice = (reason: RefusalReason, action: string): string =>
  SCAN_REFUSALS[reason] ?? `Could not ${action}.`;
