/*
 * Turns the years of a conversion lever into a one-line summary and a list of notes. The years are
 * first grouped by reason. The group `raised` opens the summary, and each other group adds a
 * clause with its own years, joined by semicolons.
 */
import type { LeverReason, LeverYear } from '#engine/decisions/conversionLever.ts';
import { formatYearRuns } from '#engine/foundation/yearLists.ts';

/**
 * The type asks for a clause for each reason except `raised`, which the summary words itself, so a
 * new reason does not compile until it has one.
 */
const LEVER_REASON_CLAUSE: Readonly<Record<Exclude<LeverReason, 'raised'>, string>> = {
  covered: 'your plan already converts at or past the top of the 12% bracket',
  short: 'the ledger converted less than the fill asked',
  'no-balance': 'no pre-tax balance it can convert',
  'fill-limited': 'the fill was cut to nothing',
  'no-room': 'no room left in the 12% bracket',
  'named-conversions': 'a conversion your plan names replaces its conversion strategy',
};

/** Says in which years the convert-early lever adds conversions, and why not in the others. */
export function leverWindowText(years: readonly LeverYear[]): {
  readonly summary: string;
  readonly notes: readonly string[];
} {
  const { raised, ...others } = yearsByReason(years);
  const head = raised ? `adds conversions in ${formatYearRuns(raised)}` : 'no added conversions';
  // Clauses come in the order in which their reasons first occur in `years`.
  const clauses = Object.entries(others).map(
    ([reason, unraised]) =>
      `${LEVER_REASON_CLAUSE[reason as keyof typeof others]} in ${formatYearRuns(unraised)}`,
  );
  // A note that several years share is listed once, where it first occurs.
  return {
    summary: [head, ...clauses].join('; '),
    notes: [...new Set(years.flatMap(({ notes }) => notes))],
  };
}

function yearsByReason(years: readonly LeverYear[]): Partial<Record<LeverReason, number[]>> {
  const groups: Partial<Record<LeverReason, number[]>> = {};
  for (const { reason, year } of years) {
    groups[reason] ??= [];
    groups[reason].push(year);
  }
  return groups;
}
