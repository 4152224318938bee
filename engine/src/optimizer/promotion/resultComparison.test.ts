import { expect, test } from 'vitest';
import { householdPlan } from '../../projection/simulate/testing/projected.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { contextOf } from '../testing/withheldSchedule.ts';
import { compareOptimizerExactLedgerResults } from './resultComparison.ts';

const account = { annualContribution: 0, balance: 100_000 };
const ira = { ...account, id: 'ira', type: 'traditional', kind: 'ira', nondeductibleBasis: 9_000 };
const home = {
  id: 'home',
  type: 'property',
  value: 300_000,
  plannedSaleYear: null,
  expectedNetProceeds: null,
};

const planOf = (...accounts: readonly object[]) => householdPlan({ accounts });
const rich = planOf({ ...account, id: 'cash', type: 'cash' }, ira, home);

/** Whether a projection is comparable with itself after a change to its third year. */
function isComparable(plan = rich, change: (year: YearResult) => Partial<YearResult> = () => ({})) {
  const { baselineResult: result } = contextOf(plan);
  const years = result.years.map((year, index) =>
    index === 2 ? { ...year, ...change(year) } : year,
  );
  const changed = { ...result, years };
  return compareOptimizerExactLedgerResults(changed, changed, plan) !== null;
}

test('two projections are one where all their figures are, to the cent', () => {
  const { baselineResult: result } = contextOf(rich);
  const raised = (amount: number) => ({
    ...result,
    years: result.years.map((year) => ({ ...year, penalties: year.penalties + amount })),
  });
  expect(compareOptimizerExactLedgerResults(result, raised(0.01), rich)).toBeNull();
  const comparison = compareOptimizerExactLedgerResults(result, raised(0.004), rich);
  expect(comparison).toMatchObject({
    evaluatedAccountIds: ['cash', 'home', 'ira'],
    evaluatedTaxYears: result.years.map(({ year }) => year),
  });
  // Four totals and three balances a year, and what is left in the end.
  expect(comparison?.entries).toHaveLength(result.years.length * 7 + 3);
  expect(comparison?.entries[0]).toEqual({
    key: { kind: 'annualTaxTotal', taxYear: 2026, field: 'tax' },
    aggregateMinorUnits: 0,
    allocatedMinorUnits: 0,
  });
});

test('a projection whose totals contradict its balances proves nothing', () => {
  expect(isComparable()).toBe(true);
  const { home: _, ...others } = contextOf(rich).baselineResult.years[2]?.balances ?? {};
  expect(isComparable(rich, () => ({ balances: others }))).toBe(false);
  expect(isComparable(rich, ({ balances }) => ({ balances: { ...balances, pension: 1 } }))).toBe(
    false,
  );
  const moreCash = ({ investableTotal, netWorth }: YearResult) => ({
    investableTotal: investableTotal + 0.01,
    netWorth: netWorth + 0.01,
  });
  expect(isComparable(rich, moreCash)).toBe(false);
  // If the plan has no account for cash, the cash is in no balance.
  expect(isComparable(planOf(ira), moreCash)).toBe(true);
  expect(isComparable(rich, ({ netWorth }) => ({ netWorth: netWorth - 0.01 }))).toBe(false);
});

test('no more can have been taxed before than the IRAs still hold', () => {
  const { baselineResult: result } = contextOf(rich);
  const isPossible = (endingNondeductibleIraBasis: number) => {
    const changed = { ...result, endingNondeductibleIraBasis };
    return compareOptimizerExactLedgerResults(changed, changed, rich) !== null;
  };
  expect([9_000, 9_000.01].map(isPossible)).toEqual([true, false]);
});
