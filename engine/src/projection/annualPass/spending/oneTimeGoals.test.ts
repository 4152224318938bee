import { expect, test } from 'vitest';
import type { OneTimeGoal } from '../../../model/expenses.ts';
import { createGoalScheduler, toSchedulableGoal } from '../../goalScheduler.ts';
import type { GoalOutcomeSite } from '../ledger/cashFlowYearSites.ts';
import { annualOneTimeGoalFundingPhase, type GoalFundingYear } from './oneTimeGoals.ts';

const goal = (id: string, changes: Partial<OneTimeGoal>): OneTimeGoal => ({
  id,
  label: id,
  year: 2030,
  amount: 1_000,
  ...changes,
});
const oneTimeGoals = [
  goal('roof', { classification: 'required' }),
  goal('car', {}),
  goal('boat', { classification: 'excess', flexibility: 'skippable' }),
  goal('trip', { classification: 'ideal', flexibility: 'movable', latestYear: 2032 }),
  goal('later', { year: 2031 }),
];
const cutYear: GoalFundingYear = {
  year: 2030,
  inflFactor: 2,
  anyAlive: true,
  oneTimeGoals,
  cutting: true,
  canPullForwardGoals: false,
  remainingUpsideBudget: 0,
};
const fundingOf = (changes: Partial<GoalFundingYear>) => {
  const sites: GoalOutcomeSite[] = [];
  const commitGoalOutcome = (site: GoalOutcomeSite) => sites.push(site);
  const funding = annualOneTimeGoalFundingPhase({ ...cutYear, commitGoalOutcome, ...changes });
  return { funding, sites };
};

test('without a scheduler, each goal of the year is paid', () => {
  const { funding, sites } = fundingOf({});
  expect(funding).toMatchObject({
    oneTimeGoalsFunded: 8_000,
    requiredGoalsFunded: 2_000,
    targetGoalsFunded: 2_000,
    idealGoalsFunded: 2_000,
    excessGoalsFunded: 2_000,
    skippedExcessNominal: 0,
    goalOutcomeCounts: { funded: 0, fundedAmount: 0 },
  });
  expect(sites.map(({ goalId }) => goalId)).toEqual(['roof', 'car', 'boat', 'trip']);
});

test('a year that has to save puts off what can wait, and gives up what cannot', () => {
  const goalScheduler = createGoalScheduler(oneTimeGoals.map(toSchedulableGoal));
  const { funding, sites } = fundingOf({ goalScheduler });
  expect(funding).toMatchObject({
    oneTimeGoalsFunded: 4_000,
    idealGoalsFunded: 0,
    skippedIdealNominal: 0,
    skippedExcessNominal: 2_000,
    goalOutcomeCounts: {
      funded: 2,
      partiallyFunded: 0,
      deferred: 1,
      skipped: 1,
      fundedAmount: 4_000,
      unfundedAmount: 2_000,
    },
  });
  expect(sites.at(-1)).toEqual({
    goalId: 'boat',
    classification: 'excess',
    outcome: 'skipped',
    requested: 2_000,
    fundedNominal: 0,
  });
});

test('a goal that is brought forward takes what a good year leaves', () => {
  const trip = goal('trip', {
    year: 2035,
    flexibility: 'movable',
    earliestYear: 2029,
    allowPartialFunding: true,
    minFundingPct: 50,
  });
  const goalScheduler = createGoalScheduler([toSchedulableGoal(trip, 0)]);
  const goodYear = { goalScheduler, cutting: false, canPullForwardGoals: true };
  const { funding, sites } = fundingOf({ ...goodYear, remainingUpsideBudget: 1_500 });
  expect(funding).toMatchObject({ targetGoalsFunded: 1_500, skippedTargetNominal: 500 });
  expect(sites).toMatchObject([{ outcome: 'partiallyFunded', requested: 2_000 }]);
  expect(goalScheduler.isResolved('trip')).toBe(true);
});

test('nobody is left to have goals', () => {
  const goalScheduler = createGoalScheduler(oneTimeGoals.map(toSchedulableGoal));
  const { funding } = fundingOf({ goalScheduler, anyAlive: false });
  expect(funding.oneTimeGoalsFunded).toBe(0);
  expect(goalScheduler.isResolved('roof')).toBe(false);
});
