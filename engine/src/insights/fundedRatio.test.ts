/*
 * Checks how essential spending is weighed against guaranteed income, and from which year on. Bare
 * year objects go straight into `computeFundedRatio`, so no projection runs. `fundedRatioStart` is
 * tested apart from it, on an empty plan with people swapped in.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan } from '../model/emptyPlan.ts';
import type { Person } from '../model/household.ts';
import { computeFundedRatio, fundedRatioStart } from './fundedRatio.ts';

const curve = {
  asOfIso: '2026-06-30',
  source: 'Level',
  points: [{ maturityYears: 1, realYieldPct: 2 }],
};

/**
 * Pension, annuity and ladder add up to 123 in each year, so a test sets the total through Social
 * Security alone.
 */
const yearOf = (year: number, requiredSpending: number, socialSecurity = 0) => ({
  year,
  expenses: { requiredSpending },
  incomes: { socialSecurity, pension: 100, annuity: 20, tipsLadder: 3 },
});

test('counts from retirement on, and discounts what comes later', () => {
  const ratio = computeFundedRatio({
    years: [yearOf(2026, 9_999), yearOf(2027, 2_000), yearOf(2028, 2_000, 877)],
    startYear: 2026,
    // Prices double from 2026 to 2027, and then stay the same.
    deflate: (year, nominal) => (year === 2026 ? nominal : nominal / 2),
    curve,
    fromYear: 2027,
  });
  // 2026 is left out, but discounting still counts from it, so 2027 is one year away and 2028 two.
  const spending = 1_000 / 1.02 + 1_000 / 1.02 ** 2;
  // Halved by `deflate`: 123 becomes 61.5, and 877 + 123 becomes 500.
  const income = 61.5 / 1.02 + 500 / 1.02 ** 2;
  expect(ratio).toEqual({
    essentialSpendingPv: expect.closeTo(spending, 9),
    guaranteedIncomePv: expect.closeTo(income, 9),
    fundedRatioPct: expect.closeTo((income / spending) * 100, 9),
    unfundedPv: expect.closeTo(spending - income, 9),
    fromYear: 2027,
    toYear: 2028,
  });
});

test('may fund more than all, and has no ratio without spending', () => {
  const ratioOf = (...years: ReturnType<typeof yearOf>[]) =>
    computeFundedRatio({ years, startYear: 2026, deflate: (_, nominal) => nominal, curve });
  // Income of 77 + 123 = 200 against 100; the surplus must not turn `unfundedPv` negative.
  expect(ratioOf(yearOf(2026, 100, 77))).toMatchObject({
    fundedRatioPct: 200,
    unfundedPv: 0,
    fromYear: 2026,
    toYear: 2026,
  });
  expect(ratioOf(yearOf(2026, 0, 500))).toBeNull();
  expect(ratioOf()).toBeNull();
});

test('starts when the last one retires, and not before the plan', () => {
  const plan = createEmptyPlan();
  const [first] = plan.household.people as [Person];
  const startOf = (...lives: Partial<Person>[]) => {
    const people = lives.map((life, index) => ({ ...first, id: `person-${index}`, ...life }));
    return fundedRatioStart({ ...plan, household: { ...plan.household, people } }, 2026);
  };
  const retired = { dob: '1950-05-05', retirementAge: 65 };
  // 1950 + 65 = 2015 is kept as the retirement year, while `fromYear` is raised to the start year.
  expect(startOf(retired)).toEqual({
    fromYear: 2026,
    personId: 'person-0',
    retirementYear: 2015,
    rule: 'retirementAge',
    lastYearAlive: 2045,
    notRetiring: [],
  });
  // Would retire in 2050, but the plan for this person ends in 2045, at 75.
  const never = {
    dob: '1970-05-05',
    retirementAge: 80,
    longevity: { planningAge: 75, source: 'manual' },
  } as const;
  expect(startOf(retired, never)).toMatchObject({
    fromYear: 2026,
    notRetiring: [{ personId: 'person-1' }],
  });
  expect(startOf(never)).toMatchObject({
    fromYear: null,
    personId: null,
    notRetiring: [{ personId: 'person-0' }],
  });
});
