/*
 * Checks how `recordForYear` picks one year's record from dated figures, then holds the figures of
 * the states to rules that their tables must keep. The first part uses an invented state, so its
 * numbers do not depend on any real law. The second collects the rate schedules of ten years and
 * compares their rows with each other, without pricing a return.
 */
import { describe, expect, test } from 'vitest';
import { ALL_STATES } from './allStates.ts';
import { byYear } from './byYear.ts';
import { bothStatuses, schedule } from './rateSchedule.ts';
import { RESIDENT_PERIOD } from './recurringFigures.ts';
import { recordForYear, type StateFigures } from './stateFigures.ts';
import { stateParamsFor } from './stateParams.ts';
import type { StateBracketRow, StateRecord } from './stateRecord.ts';

describe('recordForYear', () => {
  const figures: StateFigures = {
    code: 'XX',
    name: 'Example',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: byYear({
      2026: [{ single: 1_000, marriedFilingJointly: 2_000 }, 'Act 1'],
      2028: [{ single: 3_000, marriedFilingJointly: 6_000 }, 'Act 2'],
    }),
    subtractionFromAge65: byYear({ 2026: [500, 'Act 1'], 2027: [null, 'Act 3'] }),
    brackets: bothStatuses(schedule([0, 5])),
    retirement: { kind: 'none' },
    partYear: RESIDENT_PERIOD,
  };

  // Years before 2026 use the first figures, so 2020 reports 2026 as the year of its deduction.
  // The null figure ends its rule from 2027 on.
  test.each([
    [2020, 1_000, 500, 2026],
    [2027, 1_000, undefined, 2026],
    [2028, 3_000, undefined, 2028],
    [2040, 3_000, undefined, 2028],
  ])('holds a figure of %d until a later one, or the end of its rule', (year, ...expected) => {
    const record = recordForYear(figures, year);
    const { standardDeduction, subtractionFromAge65, standardDeductionYear } = record;
    expect([standardDeduction.single, subtractionFromAge65, standardDeductionYear]).toEqual(
      expected,
    );
    // An ended rule has to leave no key at all, which the comparison with undefined alone would
    // not show.
    expect('subtractionFromAge65' in record).toBe(subtractionFromAge65 !== undefined);
  });

  test('shares one retirement rule, unless public pensions have their own', () => {
    const full = { kind: 'full' } as const;
    expect(recordForYear(figures, 2026)).toMatchObject({
      retirementPublic: { kind: 'none' },
      retirementRuleShared: true,
    });
    expect(recordForYear({ ...figures, publicPensions: full }, 2026)).toMatchObject({
      retirementPrivate: { kind: 'none' },
      retirementPublic: full,
      retirementRuleShared: false,
    });
  });
});

describe('the figures of the states', () => {
  test('stand in the order of the names', () => {
    const names = ALL_STATES.map(({ name }) => name);
    // `toSorted` returns a copy; sorting in place would compare the list with itself.
    expect(names).toEqual(names.toSorted());
  });

  test('price income without gaps, from the first dollar up', () => {
    // The -1 takes the place of a row before the first, so a bound of 0 passes there. Equal bounds
    // count as a fault, and so does an empty schedule, whose first bound is undefined.
    const faults = schedulesOfAllYears().filter(
      ({ rows }) =>
        rows[0]?.lowerBound !== 0 ||
        rows.some((row, index) => row.lowerBound <= (rows[index - 1]?.lowerBound ?? -1)),
    );
    expect(faults).toEqual([]);
  });

  test('take base taxes that continue the rows below, but where the law itself makes a step', () => {
    // A difference of up to 1 is allowed, which leaves room for base taxes rounded to whole
    // dollars.
    const withStep = schedulesOfAllYears().filter(({ rows }) =>
      rows.some(
        ({ baseTax }, index) =>
          baseTax !== undefined && Math.abs(baseTax - taxBelow(rows, index)) > 1,
      ),
    );
    expect([...new Set(withStep.map(({ code }) => code))]).toEqual(['AR', 'OH']);
  });

  test('leave military pay to the steps of the states that subtract it themselves', () => {
    const withOwnRule = 'AR CA DC DE IA ID KS LA MA MO NJ RI SC UT VA VT WV'.split(' ');
    const doubled = withOwnRule.filter(
      (code) => stateParamsFor(code, 2026)?.militaryRetirementExclusion !== undefined,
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
  return Array.from({ length: 10 }, (_, index) => 2026 + index).flatMap((year) =>
    ALL_STATES.flatMap((figures) =>
      schedulesOf(recordForYear(figures, year)).map((rows) => ({ code: figures.code, year, rows })),
    ),
  );
}

function schedulesOf(record: StateRecord): (readonly StateBracketRow[])[] {
  // The schedules in `NO_INCOME_TAX` are empty and would fail the check for a first row at 0.
  if (!record.hasIncomeTax) return [];
  const { brackets, bracketsHeadOfHousehold, bracketsMarriedFilingSeparately } = record;
  return [
    brackets.single,
    brackets.marriedFilingJointly,
    bracketsHeadOfHousehold,
    bracketsMarriedFilingSeparately,
  ].filter((rows) => rows !== undefined);
}

/** The tax at a row's lower bound, calculated from the rows below it. */
function taxBelow(rows: readonly StateBracketRow[], index: number): number {
  const below = rows[index - 1];
  const row = rows[index];
  if (below === undefined || row === undefined) return 0;
  // A printed base tax is taken as it stands, so a step in one row is not reported again in the
  // rows above it. Without one, the sum goes on down. With 5% from 0, 10% from 1,000 and 12% from
  // 3,000, the tax at 3,000 is 50 + 200 = 250.
  const before = below.baseTax ?? taxBelow(rows, index - 1);
  return before + ((row.lowerBound - below.lowerBound) * below.ratePct) / 100;
}
