/*
 * Turns the stored JSON of a rollover comparison into groups of rows and short texts for display.
 * `storedDispositions` parses the JSON and groups its rows in a fixed order, and `priorSide` and
 * `freshSide` write the two halves of one row. Both halves go through `sideText`, so they share
 * the separator and the dash for what is missing.
 */
import {
  parseDispositionsJson,
  type RolloverDispositionRow,
} from '#archive-parser/records/taxRecords/rolloverDispositions.ts';
import type { UsdCents } from '#engine/model/fieldKinds.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { TAX_CHECKLIST_STATUS_LABEL } from '../checklistTexts.ts';

export type Disposition = RolloverDispositionRow['disposition'];

/** Rows that need the adviser's attention come first. */
const DISPOSITION_ORDER: readonly Disposition[] = [
  'invalidated',
  'missing',
  'readinessChanged',
  'amountsChanged',
  'new',
  'unchanged',
];

export const DISPOSITION_LABEL: Readonly<Record<Disposition, string>> = {
  invalidated: 'Invalidated (actionable → non-actionable)',
  missing: 'Missing from fresh model',
  readinessChanged: 'Readiness changed',
  amountsChanged: 'Amounts changed',
  new: 'New under current model',
  unchanged: 'Unchanged',
};

type DispositionGroup = readonly [
  disposition: Disposition,
  rows: readonly RolloverDispositionRow[],
];

/** The stored rows, grouped by disposition. Empty if they cannot be read. */
export function storedDispositions(dispositionsJson: string): readonly DispositionGroup[] {
  return groupDispositions(parseDispositionsJson(dispositionsJson) ?? []);
}

function groupDispositions(rows: readonly RolloverDispositionRow[]): readonly DispositionGroup[] {
  const groups = Map.groupBy(rows, ({ disposition }) => disposition);
  // Walks the fixed order, because the map keeps the order in which dispositions first appear.
  // Rows that are new, missing, new come out as one group with the missing row, then one with the
  // two new rows. Dispositions without rows give no group.
  return DISPOSITION_ORDER.flatMap((disposition) => {
    const ofDisposition = groups.get(disposition);
    return ofDisposition ? [[disposition, ofDisposition] as const] : [];
  });
}

/** "Approved · actionable · $5,000.00" */
export const priorSide = (row: RolloverDispositionRow): string =>
  sideText(
    row.priorStatus && TAX_CHECKLIST_STATUS_LABEL[row.priorStatus],
    row.priorReadiness,
    row.priorRequestedAmountCents,
  );

/** "actionable · executed · $5,000.00" */
export const freshSide = (row: RolloverDispositionRow): string =>
  sideText(row.freshReadiness, row.freshOutcome, row.freshRequestedAmountCents);

/**
 * A missing state or amount becomes a dash, but a missing detail is left out: null, null, null
 * gives "— · —".
 */
const sideText = (state: string | null, detail: string | null, cents: UsdCents | null): string =>
  [state ?? NONE, ...(detail === null ? [] : [detail]), formatMoneyCents(cents)].join(' · ');

const NONE = '—';

/**
 * Only null counts as missing. An amount of zero is still written as money.
 */
const formatMoneyCents = (cents: UsdCents | null): string =>
  cents === null ? NONE : formatUsdCents(cents);

/**
 * A hash of 20 characters stays whole. One of 21 or more is cut to its first 18 and an ellipsis.
 */
const MAX_HASH_CHARS = 20;

/** Enough of a hash to tell two of them apart. */
export const shortHash = (hash: string): string =>
  hash.length <= MAX_HASH_CHARS ? hash : `${hash.slice(0, MAX_HASH_CHARS - 2)}…`;
