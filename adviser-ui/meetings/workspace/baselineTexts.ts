/*
 * Turns versions, changed paths, dates and refusals into the words that the workspace shows.
 * Refusals of an action share one sentence pattern, while those of a comparison have their own.
 */
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';

/** Names the engine, law and data with which a plan was locked or is being compared. */
export function baselineProvenanceText({
  engineVersion,
  lawVersion: { federalPackYear, statePackYear, dataAsOf },
}: Pick<BaselineSummary, 'engineVersion' | 'lawVersion'>): string {
  return `Engine ${engineVersion} · Federal ${federalPackYear} · State ${statePackYear} · Data as of ${dataAsOf}`;
}

/** Turns the JSON pointer "/accounts/0/balance" into "accounts › 0 › balance". */
export function displayChangedPath(path: string): string {
  // The leading slash makes the first piece empty, so it is dropped. Unescaping must follow the
  // split, or a slash inside a key would divide it: “/accounts/0/name~1code” gives “accounts › 0 ›
  // name/code”.
  return path
    .split('/')
    .slice(1)
    .map((piece) => piece.replaceAll('~1', '/').replaceAll('~0', '~'))
    .join(' › ');
}

/**
 * `||` also replaces an empty text, which `??` would let through.
 */
export const formatDate = (iso: string): string => formatUpdated(iso) || 'Unknown date';

type BaselineAction =
  | 'lock this baseline'
  | 'archive this record'
  | 'restore this record'
  | 'start this proposal'
  | 'restore this editable copy';

/**
 * `cap_reached` while locking gives “Could not lock this baseline: the library limit has been
 * reached.” A reason without an entry in `CAUSES` is shown by its code in brackets.
 */
export function baselineErrorText(reason: RefusalReason, action: BaselineAction): string {
  const cause = CAUSES[reason];
  return cause ? `Could not ${action}: ${cause}` : `Could not ${action} (${reason}).`;
}

/**
 * Each text continues a sentence after a colon and brings its own full stop.
 */
const CAUSES: Partial<Record<RefusalReason, string>> = {
  not_found: 'the plan or baseline no longer exists.',
  corrupted: 'the stored record is unreadable.',
  conflict: 'an immutable record with that identity already differs.',
  invalid_input: 'check the name and try again.',
  cap_reached: 'the library limit has been reached.',
  storage_error: 'the encrypted library is unavailable.',
  has_tax_checklist: 'an active tax checklist still references this plan.',
  has_cpa_memo_draft:
    'a draft CPA discussion memo still references this plan; discard or finalize it first.',
  library_busy_restore:
    'the library is busy with a restore or offboarding. Try again when that finishes.',
};

export const comparisonErrorText = (reason: RefusalReason): string =>
  reason === 'not_found'
    ? 'That comparison plan is no longer available.'
    : `Could not compare the records (${reason}).`;
