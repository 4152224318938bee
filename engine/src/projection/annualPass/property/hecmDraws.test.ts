/*
 * Checks when a home's credit line may lend after a bad year, how a draw is split among lines and
 * what a backstop loan leaves unpaid. The cases share two homes, of which one has the
 * `coordinated` policy.
 */
import { describe, expect, test } from 'vitest';
import type { Account } from '../../../model/accounts.ts';
import {
  annualCoordinatedHecmAllocations,
  annualCoordinatedHecmEligibility,
  annualHecmBackstopPlan,
} from './hecmDraws.ts';
import type { HecmLine } from './hecmLine.ts';

const home = (id: string, drawPolicy: 'coordinated' | 'lastResort') =>
  ({
    type: 'property',
    id,
    hecm: { openYear: 2026, growthRatePct: 6, drawPolicy },
  }) as Account;
/**
 * The cabin comes first here but second in `lines`, so the tests can tell the plan's order from
 * the map's.
 */
const accounts = [home('cabin', 'lastResort'), home('house', 'coordinated')];
const lines = (): Map<string, HecmLine> =>
  new Map([
    ['house', { principalLimit: 10_000, loanBalance: 0 }],
    ['cabin', { principalLimit: 8_000, loanBalance: 3_000 }],
  ]);

describe('a coordinated draw', () => {
  const afterBadYear = {
    accounts,
    hecmStates: lines(),
    anyAlive: true,
    year: 2027,
    startYear: 2026,
    priorYearPortfolioReturnPct: -0.1,
  };

  // Each row after the first breaks one condition: a return of exactly 0, the first year, or
  // nobody alive.
  test.each([
    [{}, ['house'], 10_000],
    [{ priorYearPortfolioReturnPct: 0 }, [], 0],
    [{ year: 2026 }, [], 0],
    [{ anyAlive: false }, [], 0],
  ])('%j: from %j, up to %d', (changes, propertyAccountIds, capacity) => {
    expect(annualCoordinatedHecmEligibility({ ...afterBadYear, ...changes })).toEqual({
      propertyAccountIds,
      capacity,
    });
  });

  test('takes each line in turn until it is paid', () => {
    // The id `gone` has no line and is passed over, so the cabin lends the 2,000 left after the
    // house's 10,000.
    expect(annualCoordinatedHecmAllocations(12_000, ['house', 'gone', 'cabin'], lines())).toEqual([
      { propertyAccountId: 'house', amount: 10_000 },
      { propertyAccountId: 'cabin', amount: 2_000 },
    ]);
  });
});

// A shortfall of 0.004 is too small to lend and remains. Of 20,000 the cabin lends 8,000 - 3,000 =
// 5,000 and the house 10,000, which leaves 5,000.
test.each([
  [0.004, [], 0.004],
  [4_000, [{ propertyAccountId: 'cabin', amount: 4_000 }], 0],
  [
    20_000,
    [
      { propertyAccountId: 'cabin', amount: 5_000 },
      { propertyAccountId: 'house', amount: 10_000 },
    ],
    5_000,
  ],
])('a shortfall of %d is lent as %j', (portfolioShortfall, allocations, shortfallAfterHecm) => {
  const plan = annualHecmBackstopPlan({
    accounts,
    hecmStates: lines(),
    portfolioShortfall,
    anyAlive: true,
  });
  expect(plan).toMatchObject({ allocations, shortfallAfterHecm });
});
