/*
 * Checks the 2026 state tables as data: keys, order, bracket rows and military exclusions. Two
 * tests read the raw records directly, while the two on schedules go through `stateParamsFor` for
 * 2026 and the enacted years, so changes in later years meet the same rules. The tests compare
 * whole lists, not single values, so a failure shows which entry is at fault.
 */
import { describe, expect, test } from 'vitest';
import { STATE_ENACTED_YEARS } from '../enactedChanges.ts';
import { modeledStateCodes, stateParamsFor } from '../stateParams.ts';
import type { StateBracketRow, StateRecord } from '../stateRecord.ts';
import { rawStateYear2026 } from './stateYear2026.ts';

describe('the state tables', () => {
  test('hold each state under its own code, in the order of their names', () => {
    // Entries come in the order the regional tables were spread together, so a table spread out of
    // turn fails too.
    const records = Object.entries(rawStateYear2026.states);
    expect(records.map(([, { code }]) => code)).toEqual(records.map(([key]) => key));
    const names = records.map(([, { name }]) => name);
    expect(names).toEqual(names.toSorted());
  });

  test('price income without gaps, from the first dollar up', () => {
    // The -1 lets a first bound of 0 pass; an empty schedule fails because it has no first bound.
    const faults = schedulesOfAllYears().filter(
      ({ rows }) =>
        rows[0]?.lowerBound !== 0 ||
        rows.some((row, index) => row.lowerBound <= (rows[index - 1]?.lowerBound ?? -1)),
    );
    expect(faults).toEqual([]);
  });

  test('take base taxes that continue the rows below, but where the law itself makes a step', () => {
    const steps = schedulesOfAllYears().flatMap(({ code, rows }) =>
      rows.flatMap((row, index) => {
        const step = row.baseTax === undefined ? 0 : row.baseTax - taxBelow(rows, index);
        // A dollar of tolerance absorbs rounding: New York's single row at 8,500 states 332, where
        // 8,500 at 3.9% gives 331.50.
        return Math.abs(step) > 1 ? [`${code} ${Math.round(step)}`] : [];
      }),
    );
    // The set folds repeats across statuses and years. Ohio taxes nothing up to 26,050, so its
    // whole 332 is a step.
    expect([...new Set(steps)]).toEqual(['AR 287', 'OH 332']);
  });

  test('leave military pay to the rules of the states that subtract it themselves', () => {
    // A general exclusion beside a state's own rule would subtract the same pay twice.
    const withOwnRule = 'AR CA DC DE IA ID KS LA MA MO NJ RI SC UT VA VT WV'.split(' ');
    const doubled = withOwnRule.filter(
      (code) => rawStateYear2026.states[code]?.militaryRetirementExclusion !== undefined,
    );
    expect(doubled).toEqual([]);
  });
});

interface NamedSchedule {
  readonly code: string;
  readonly year: number;
  readonly rows: readonly StateBracketRow[];
}

function schedulesOfAllYears(): NamedSchedule[] {
  const years = [rawStateYear2026.year, ...STATE_ENACTED_YEARS.map(({ year }) => year)];
  return years.flatMap((year) =>
    modeledStateCodes().flatMap((code) =>
      schedulesOf(stateParamsFor(code, year)).map((rows) => ({ code, year, rows })),
    ),
  );
}

function schedulesOf(record: StateRecord | undefined): (readonly StateBracketRow[])[] {
  if (!record?.hasIncomeTax) return [];
  const { brackets, bracketsHeadOfHousehold, bracketsMarriedFilingSeparately } = record;
  return [
    brackets.single,
    brackets.marriedFilingJointly,
    bracketsHeadOfHousehold,
    bracketsMarriedFilingSeparately,
  ].filter((rows) => rows !== undefined);
}

/** The tax at a row's lower bound, from the row below and what stands before test. */
function taxBelow(rows: readonly StateBracketRow[], index: number): number {
  const below = rows[index - 1];
  const row = rows[index];
  if (below === undefined || row === undefined) return 0;
  // A stated base tax ends the recursion, so each row is checked against its neighbor and rounding
  // does not add up.
  const before = below.baseTax ?? taxBelow(rows, index - 1);
  return before + ((row.lowerBound - below.lowerBound) * below.ratePct) / 100;
}
