import { expect, test } from 'vitest';
import type { ExpensePlan } from '../../../model/expenses.ts';
import { abwAnnualPayment, abwExpectedRealReturnPct } from './abwPayment.ts';
import { annualLifestyleLayers, type LifestyleYear } from './lifestyleLayers.ts';

const year: LifestyleYear = {
  expenses: { baseAnnual: 60_000, phases: [] } as unknown as ExpensePlan,
  phasesPersonAge: 70,
  peopleStateCount: 2,
  aliveCount: 2,
  anyAlive: true,
  inflFactor: 1.5,
  year: 2030,
  balances: [{} as never, {} as never],
  startOfYearBalances: [400_000, 590_000],
  portfolioCash: 10_000,
  abwActive: false,
  abwRealReturnPct: 3.8,
  abwTiltPct: 0,
  abwHorizonYear: 2039,
};

test.each<[string, Partial<ExpensePlan>, Partial<LifestyleYear>, number[]]>([
  ['whose whole lifestyle is required', {}, {}, [90_000, 0, 0, 0]],
  [
    'with wishes',
    { requiredAnnual: 40_000, idealAnnual: 4_000, excessAnnual: 2_000 },
    {},
    [60_000, 30_000, 6_000, 3_000],
  ],
  ['that requires more than it wants', { requiredAnnual: 80_000 }, {}, [90_000, 0, 0, 0]],
  [
    'of a widow',
    { requiredAnnual: 40_000, idealAnnual: 4_000, survivorSpendingPct: 50 },
    { aliveCount: 1 },
    [30_000, 15_000, 3_000, 0],
  ],
  [
    'of one',
    { survivorSpendingPct: 50 },
    { peopleStateCount: 1, aliveCount: 1 },
    [90_000, 0, 0, 0],
  ],
  ['after all have died', {}, { anyAlive: false, aliveCount: 0 }, [0, 0, 0, 0]],
  [
    'in the later listed of two phases',
    { phases: [80, 65, 65, 60].map((fromAge, index) => ({ fromAge, multiplier: index })) },
    {},
    [180_000, 0, 0, 0],
  ],
  ['before the first phase', { phases: [{ fromAge: 71, multiplier: 2 }] }, {}, [90_000, 0, 0, 0]],
  [
    'that spends by its portfolio',
    { requiredAnnual: 1, idealAnnual: 1 },
    { abwActive: true },
    [0, 117_598, 0, 0],
  ],
])('a household %s', (_, expenses, changes, expected) => {
  const layers = annualLifestyleLayers({
    ...year,
    ...changes,
    expenses: { ...year.expenses, ...expenses },
  });
  const { requiredLifestyle, targetLifestyle, idealLifestyle, excessLifestyle } = layers;
  const amounts = [requiredLifestyle, targetLifestyle, idealLifestyle, excessLifestyle];
  expect(amounts.map(Math.round)).toEqual(expected);
});

test('balances that do not match the accounts stop the projection', () => {
  expect(() => annualLifestyleLayers({ ...year, startOfYearBalances: [1] })).toThrow(
    'ABW opening balances lost positional cardinality',
  );
});

test.each([
  [1_000_000, 3.8, 0, 10, 117_597.78],
  [1_000_000, 3.8, -1, 10, 122_608.74],
  [1_000_000, 3.8, 3.8, 10, 100_000],
  [1_000_000, 3.8, 0, 1, 1_000_000],
  [1_000_000, 3.8, 0, -5, 1_000_000],
  [0, 3.8, 0, 10, 0],
])('of %d at %d percent with a tilt of %d, %d years may start with %d', (...figures) => {
  const [balance, returnPct, tiltPct, years, payment] = figures;
  expect(abwAnnualPayment(balance, returnPct, tiltPct, years)).toBeCloseTo(payment, 2);
});

test.each([
  [undefined, 3.8],
  [{ returnSource: 'cape' }, 3.2],
  [{ returnSource: 'tips', bondRealYieldPct: 1.5 }, 1.5],
] as const)('%j expects %d percent', (abw, returnPct) => {
  expect(abwExpectedRealReturnPct(abw)).toBeCloseTo(returnPct, 12);
});
