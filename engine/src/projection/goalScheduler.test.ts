import { describe, expect, test } from 'vitest';
import type { OneTimeGoal } from '../model/expenses.ts';
import { createGoalScheduler, type GoalYear, toSchedulableGoal } from './goalScheduler.ts';

const goal = (id: string, changes: Partial<OneTimeGoal> = {}): OneTimeGoal => ({
  id,
  label: id,
  year: 2030,
  amount: 1_000,
  ...changes,
});
const schedulerOf = (...goals: OneTimeGoal[]) => createGoalScheduler(goals.map(toSchedulableGoal));
const calm: GoalYear = {
  inflFactor: 2,
  cutting: false,
  canPullForward: false,
  availableBudget: null,
};
const cut: GoalYear = { ...calm, cutting: true, availableBudget: 0 };
const upside = (availableBudget: number): GoalYear => ({
  ...calm,
  canPullForward: true,
  availableBudget,
});

const movable = { flexibility: 'movable', earliestYear: 2028, latestYear: 2031 } as const;

describe('a movable goal', () => {
  test.each<[string, OneTimeGoal, [number, GoalYear][], (string | null)[]]>([
    [
      'is paid when it is due',
      goal('trip', movable),
      [
        [2029, calm],
        [2030, calm],
      ],
      [null, 'funded'],
    ],
    [
      'waits while the household saves',
      goal('trip', movable),
      [
        [2030, cut],
        [2031, calm],
      ],
      ['deferred', 'funded'],
    ],
    [
      'is given up at last',
      goal('trip', movable),
      [
        [2030, cut],
        [2031, cut],
        [2032, calm],
      ],
      ['deferred', 'skipped', null],
    ],
    [
      'comes early in good years',
      goal('trip', movable),
      [
        [2027, upside(9_000)],
        [2028, upside(2_000)],
        [2030, calm],
      ],
      [null, 'funded', null],
    ],
    [
      'does not come early for less than it costs',
      goal('trip', movable),
      [
        [2028, upside(1_999)],
        [2030, upside(0)],
      ],
      ['deferred', 'funded'],
    ],
    [
      'comes in part where it may',
      goal('trip', { ...movable, allowPartialFunding: true, minFundingPct: 50 }),
      [
        [2028, upside(999)],
        [2029, upside(1_000)],
        [2030, calm],
      ],
      ['deferred', 'partiallyFunded', null],
    ],
    [
      'counts its own year to its window',
      goal('trip', { ...movable, earliestYear: 2035, latestYear: 2020 }),
      [
        [2029, upside(9_000)],
        [2030, cut],
      ],
      [null, 'skipped'],
    ],
  ])('%s', (_, trip, years, outcomes) => {
    const scheduler = schedulerOf(trip);
    const seen = years.map(([year, context]) => scheduler.planYear(year, context).results[0]);
    expect(seen.map((result) => result?.outcome ?? null)).toEqual(outcomes);
    expect(scheduler.isResolved('trip')).toBe(
      outcomes.some((kind) => kind !== null && kind !== 'deferred'),
    );
  });
});

test('a fixed goal is paid in its year even while the household saves, and leaves the budget', () => {
  const scheduler = schedulerOf(goal('roof'), goal('trip', { ...movable, year: 2031 }));
  const { results, remainingBudget } = scheduler.planYear(2030, upside(2_500));
  expect(results).toMatchObject([
    { id: 'roof', outcome: 'funded', fundedNominal: 2_000 },
    { id: 'trip', outcome: 'funded', fundedNominal: 2_000 },
  ]);
  expect(remainingBudget).toBe(500);
  expect(schedulerOf(goal('roof')).planYear(2030, cut).results).toMatchObject([
    { outcome: 'funded' },
  ]);
});

test('goals go by how firmly they must be met, then by priority, then by their places', () => {
  const { results } = schedulerOf(
    goal('first'),
    goal('second'),
    goal('hurried', { priority: 0 }),
    goal('ideal', { classification: 'ideal', priority: -5 }),
    goal('required', { classification: 'required', priority: 9 }),
  ).planYear(2030, calm);
  expect(results.map(({ id }) => id)).toEqual(['required', 'first', 'hurried', 'second', 'ideal']);
});

test('a partial funding tells what it leaves unpaid', () => {
  const skippable = goal('car', {
    flexibility: 'skippable',
    earliestYear: 2029,
    allowPartialFunding: true,
  });
  const { results } = schedulerOf(skippable).planYear(2029, upside(300));
  expect(results).toMatchObject([
    { amountNominal: 2_000, fundedNominal: 300, unfundedNominal: 1_700 },
  ]);
});
