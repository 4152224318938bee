/*
 * Checks the sums of `annualExpenseSummary` on a single year. Funded and skipped goals differ by a
 * power of ten for each layer, so an amount that is added to the wrong layer shows up in its own
 * digit.
 */
import { expect, test } from 'vitest';
import { annualExpenseSummary } from './expenseSummary.ts';

test('a year in which the guardrails cut and goals were given up', () => {
  const summary = annualExpenseSummary({
    systemRequired: 21_000,
    systemCosts: {
      debtService: 12_000,
      propertyCosts: 3_000,
      healthcare: 4_000,
      insurancePremiums: 1_500,
      careCost: 2_500,
      ltcBenefit: 2_000,
    },
    requiredLifestyle: 30_000,
    targetLifestyle: 10_000,
    idealLifestyle: 6_000,
    excessLifestyle: 5_000,
    discretionaryMultiplier: 0.9,
    targetLifestyleFunded: 9_000,
    idealLifestyleFunded: 400,
    excessLifestyleFunded: 50,
    oneTimeGoalsFunded: 1_111,
    requiredGoalsFunded: 1_000,
    targetGoalsFunded: 100,
    idealGoalsFunded: 10,
    excessGoalsFunded: 1,
    skippedRequiredNominal: 2_000,
    skippedTargetNominal: 200,
    skippedIdealNominal: 20,
    skippedExcessNominal: 2,
  });
  // Required: 21,000 + 30,000 + 1,000 is the base of 52,000, and 2,000 of skipped goals make it
  // 54,000. `intendedSpending` starts from the target base, which already contains the required
  // one: 62,100 + 6,010 + 5,001 + 2,222 = 75,333.
  expect(summary).toEqual({
    expenses: {
      baseSpending: 39_450,
      oneTimeGoals: 1_111,
      debtService: 12_000,
      propertyCosts: 3_000,
      healthcare: 4_000,
      insurancePremiums: 1_500,
      careCost: 2_500,
      ltcBenefit: 2_000,
      requiredSpending: 54_000,
      targetSpending: 64_300,
      idealSpending: 6_030,
      excessSpending: 5_003,
      intendedSpending: 75_333,
      guardrailFactor: 0.9,
      total: 61_561,
    },
    requiredSpendingBase: 52_000,
    targetSpendingBase: 62_100,
    idealSpendingBase: 6_010,
    excessSpendingBase: 5_001,
  });
});
