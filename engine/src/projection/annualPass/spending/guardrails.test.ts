/*
 * Checks how `annualGuardrailFundingPlan` moves the discretionary multiplier and what is funded as
 * a result. `calm` is a year in which nothing has to change, and `planOf` replaces some of its
 * fields, so each case lists only what differs. The first two tables cover the decision by
 * withdrawal rate and by portfolio value, the later ones the split among the layers and the goals
 * that may be brought forward.
 */
import { describe, expect, test } from 'vitest';
import type { OneTimeGoal } from '../../../model/expenses.ts';
import { annualGuardrailFundingPlan, type GuardrailYear } from './guardrails.ts';

/** Spends 4 % of the portfolio, as in the plan's first year. */
const calm: GuardrailYear = {
  guardrailsActive: true,
  riskBasedGuardrails: false,
  guardrailPolicy: {},
  discretionaryMultiplier: 1,
  startingWithdrawalRate: 0.04,
  startingRealPortfolio: null,
  requiredLifestyle: 20_000,
  targetLifestyle: 20_000,
  idealLifestyle: 0,
  excessLifestyle: 0,
  systemRequired: 0,
  oneTimeGoals: [],
  isGoalResolved: () => false,
  balances: [{} as never, {} as never],
  startOfYearBalances: [600_000, 400_000],
  anyAlive: true,
  year: 2030,
  inflFactor: 1,
};
const planOf = (changes: Partial<GuardrailYear>) =>
  annualGuardrailFundingPlan({ ...calm, ...changes });

/**
 * The case's name, its changes to the year, the expected multiplier and the expected action.
 */
type Decision = [string, Partial<GuardrailYear>, number, string];

describe('a withdrawal rate', () => {
  // Both lie just beyond the default guardrails of 80 % and 120 % of the starting rate: 40,000 out
  // of 1,250,001 is slightly less than 3.2 %, and 48,001 out of 1,000,000 slightly more than 4.8
  // %. A rate exactly on a guardrail holds.
  const low = { startOfYearBalances: [1_000_000, 250_001] };
  const high = { systemRequired: 8_001 };
  // The maximum depends on the wishes. An ideal lifestyle of 5,000 over a basis of 20,000 allows
  // 1.25, so a full step reaches 1.1; with 1,000 the raise stops at 1.05. Where the limit leaves
  // the multiplier as it was, the action is reported as `hold`.
  test.each<Decision>([
    ['at the upper guardrail', { systemRequired: 8_000 }, 1, 'hold'],
    ['above it', high, 0.9, 'cut'],
    ['above it, with nothing left to cut', { ...high, discretionaryMultiplier: 0 }, 0, 'hold'],
    ['above it, after everybody died', { ...high, anyAlive: false }, 1, 'hold'],
    [
      'above it, with wider guardrails',
      { ...high, guardrailPolicy: { upperGuardrailPct: 121 } },
      1,
      'hold',
    ],
    ['at the lower guardrail', { startOfYearBalances: [1_000_000, 250_000] }, 1, 'hold'],
    ['below it, with all funded', low, 1, 'hold'],
    ['below it, after a cut', { ...low, discretionaryMultiplier: 0.75 }, 0.85, 'raise'],
    ['below it, with more to wish for', { ...low, idealLifestyle: 5_000 }, 1.1, 'raise'],
    ['below it, near the top', { ...low, idealLifestyle: 1_000 }, 1.05, 'raise'],
    [
      'below it, where raises end at the target',
      { ...low, idealLifestyle: 5_000, guardrailPolicy: { allowRaisesAboveTarget: false } },
      1,
      'hold',
    ],
    ['of an empty portfolio', { startOfYearBalances: [0, 0] }, 1, 'hold'],
  ])('%s', (_, changes, multiplier, guardrailAction) => {
    const plan = planOf(changes);
    expect(plan.discretionaryMultiplier).toBeCloseTo(multiplier, 12);
    expect(plan.guardrailAction).toBe(guardrailAction);
  });
});

describe('a portfolio that began with a million', () => {
  const both = { lowerBalanceThresholdPct: 80, upperBalanceThresholdPct: 120 };
  // Prices have doubled, so the balance is twice `real` and the division by `inflFactor` gives
  // `real` again.
  const inTodaysDollars = (real: number): Partial<GuardrailYear> => ({
    startOfYearBalances: [0, real * 2],
    inflFactor: 2,
    guardrailPolicy: both,
  });
  // An empty portfolio is a cut here, since 0 is below 80 % of the known start, whereas an empty
  // portfolio has no withdrawal rate and holds. Thresholds that are missing default to 0 and
  // infinity, and equal ones hold before anything is compared.
  test.each<Decision>([
    ['at its lower threshold', inTodaysDollars(800_000), 0.5, 'hold'],
    ['below it', inTodaysDollars(799_999), 0.4, 'cut'],
    ['with nothing left', inTodaysDollars(0), 0.4, 'cut'],
    ['above its upper threshold', inTodaysDollars(1_200_001), 0.6, 'raise'],
    [
      'before its thresholds are solved',
      { ...inTodaysDollars(1), guardrailPolicy: {} },
      0.5,
      'hold',
    ],
    [
      'with one threshold for both',
      {
        ...inTodaysDollars(1),
        guardrailPolicy: { lowerBalanceThresholdPct: 90, upperBalanceThresholdPct: 90 },
      },
      0.5,
      'hold',
    ],
  ])('%s', (_, changes, multiplier, guardrailAction) => {
    const plan = planOf({
      riskBasedGuardrails: true,
      startingRealPortfolio: 1_000_000,
      discretionaryMultiplier: 0.5,
      ...changes,
    });
    expect(plan.discretionaryMultiplier).toBeCloseTo(multiplier, 12);
    expect(plan.guardrailAction).toBe(guardrailAction);
  });
});

test('the first year with a portfolio is what later years are held against', () => {
  const first = { startingWithdrawalRate: null, startingRealPortfolio: null };
  const empty = { ...first, startOfYearBalances: [0, 0] };
  const riskBased = { ...first, riskBasedGuardrails: true, inflFactor: 1.25 };
  // Each mode sets only its own starting value: here 40,000 / 1,000,000, and in the risk-based
  // case 1,000,000 / 1.25 = 800,000. An empty portfolio leaves both null, so a later year can
  // still set them.
  expect(planOf(first)).toMatchObject({ ...first, startingWithdrawalRate: 0.04 });
  expect(planOf(empty)).toMatchObject(first);
  expect(planOf(riskBased)).toMatchObject({ ...first, startingRealPortfolio: 800_000 });
  expect(planOf({ ...riskBased, ...empty })).toMatchObject(first);
  // A portfolio of 2 would give a rate of 20,000, but a starting rate that is already set is kept.
  expect(planOf({ startOfYearBalances: [1, 1] }).startingWithdrawalRate).toBe(0.04);
});

describe('what is funded', () => {
  const wishes = { idealLifestyle: 3_000, excessLifestyle: 3_000 };
  // At 1.2 the budget above the target is 0.2 × 20,000 = 4,000. The ideal layer takes its 3,000
  // first, and 1,000 remains for the excess layer.
  test.each<[string, Partial<GuardrailYear>, number[]]>([
    ['of wishes, in their order', { discretionaryMultiplier: 1.2 }, [20_000, 3_000, 1_000, 0]],
    ['of wishes, at the target', {}, [20_000, 0, 0, 0]],
    ['after a cut', { discretionaryMultiplier: 0.7 }, [14_000, 0, 0, 0]],
    [
      'without guardrails',
      { guardrailsActive: false, discretionaryMultiplier: 0.7 },
      [20_000, 3_000, 3_000, 0],
    ],
  ])('%s', (_, changes, funded) => {
    const plan = planOf({ ...wishes, ...changes });
    const amounts = [
      plan.targetLifestyleFunded,
      plan.idealLifestyleFunded,
      plan.excessLifestyleFunded,
      plan.remainingUpsideBudget,
    ];
    expect(amounts.map(Math.round)).toEqual(funded);
    // Inactive guardrails do not count as cutting, even with a stored multiplier of 0.7.
    expect(plan.cutting).toBe(funded[0] === 14_000);
  });
});

describe('a good year brings forward', () => {
  const goal: OneTimeGoal = {
    id: 'trip',
    label: 'Trip',
    year: 2030,
    amount: 1_000,
    flexibility: 'movable',
    earliestYear: 2027,
  };
  test.each<[string, number, Partial<OneTimeGoal>, boolean, number]>([
    ['no goal before its time', 2026, {}, false, 0],
    ['a goal that may be moved', 2027, {}, false, 2_000],
    ['it until the year before it is due', 2029, {}, false, 2_000],
    ['no goal that is due', 2030, {}, false, 0],
    ['no fixed goal', 2027, { flexibility: 'fixed' }, false, 0],
    ['no goal that is settled', 2027, {}, true, 0],
  ])('%s', (_, year, changes, isResolved, budget) => {
    // The rate is 2 %, which asks for a raise. The goal costs 1,000 × 2 = 2,000, so the maximum is
    // 1 + 2,000 / 20,000 = 1.1 and the whole 2,000 is left for goals. Without an eligible goal the
    // maximum is 1 and nothing is raised.
    const plan = planOf({
      year,
      inflFactor: 2,
      oneTimeGoals: [{ ...goal, ...changes }],
      isGoalResolved: () => isResolved,
      startOfYearBalances: [2_000_000, 0],
    });
    expect(plan.remainingUpsideBudget).toBeCloseTo(budget, 9);
    expect(plan.canPullForwardGoals).toBe(budget > 0);
  });
});

test('balances that do not match the accounts stop the projection', () => {
  expect(() => planOf({ startOfYearBalances: [1] })).toThrow(
    'Guardrail opening balances lost positional alignment',
  );
});
