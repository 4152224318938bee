/*
 * Checks how candidates are ordered, ruled out and explained, with hand-built data instead of real
 * projections. The builders give neutral rows, and a case overrides just the fields it is about;
 * the casts allow the rest to be left out. The shared context covers the single year 2030 without
 * inflation, so today's dollars equal those at the plan's end.
 */
import { expect, test } from 'vitest';
import type { CandidateEvaluation, DecisionContext } from './evaluateCandidate.ts';
import {
  hasSurvivorYears,
  objectivePolicies,
  objectivePolicyForPlan,
  rankedMetricBasis,
} from './objectivePolicies.ts';
import { rankEvaluations } from './ranking.ts';

/**
 * The defaults describe one living person of 66 without wages or Social Security: a bridge year,
 * but not a survivor year. The basis cases rely on both.
 */
const year = (investableTotal: number, alive = [true], wages = 0, ageAttained = 66) => ({
  year: 2030,
  investableTotal,
  incomes: { wages, socialSecurity: 0 },
  people: alive.map((isAlive) => ({ alive: isAlive, ageAttained })),
});
const ctx = {
  plan: { expenses: { baseAnnual: 40_000 }, assumptions: { inflationPct: 0 } },
  baselineResult: { years: [year(100)], startYear: 2030, endYear: 2030 },
} as unknown as DecisionContext;

/**
 * `deltas` are merged field by field, while an entry in `others` replaces the whole field of that
 * name.
 */
function evaluation(id: string, deltas: object = {}, others: object = {}): CandidateEvaluation {
  return {
    candidate: { id },
    deltas: {
      endingAfterTaxEstate: 0,
      endingNetWorth: 0,
      lifetimeTax: 0,
      moneyLastsYears: 0,
      ...deltas,
    },
    candidateResult: { years: [year(100)], depletionYear: null, startYear: 2030, endYear: 2030 },
    candidateSummary: { endingAfterTaxEstate: 0 },
    recommendationState: 'neutral',
    diagnosticCauses: [],
    ...others,
  } as unknown as CandidateEvaluation;
}

test('the best estate wins, and everyone else hears why not', () => {
  const { ranked, winner } = rankEvaluations(
    [
      evaluation('short', { endingAfterTaxEstate: 9_000, moneyLastsYears: -2 }),
      evaluation('good', { endingAfterTaxEstate: 1_500 }),
      evaluation('best', { endingAfterTaxEstate: 4_000.4 }),
    ],
    ctx,
  );
  expect(winner?.evaluation.candidate.id).toBe('best');
  // "short" has the largest gain but comes last, because eligibility is compared before value. The
  // gap of "good" is 4,000.4 - 1,500 = 2,500.4, shown as 2,500.
  expect(ranked.map(({ evaluation: row, lossReason }) => [row.candidate.id, lossReason])).toEqual([
    ['best', null],
    ['good', 'Ending after-tax estate delta trails the winner by 2,500'],
    ['short', 'violates maximize after-tax estate constraints: shortens money-lasts by 2 year(s)'],
  ]);
});

test('a gain of a dollar is none, and equals go by their ids', () => {
  // Passed in reverse order, so that the result shows sorting by id rather than the input order.
  const equal = [
    evaluation('b', { endingAfterTaxEstate: 1 }),
    evaluation('a', { endingAfterTaxEstate: 1 }),
  ];
  const { ranked, winner } = rankEvaluations(equal, ctx);
  expect(winner).toBeNull();
  expect(ranked.map(({ evaluation: row }) => row.candidate.id)).toEqual(['a', 'b']);
  expect(ranked[0]?.lossReason).toBe(
    'Ending after-tax estate delta does not improve on the current plan',
  );
  // With a minimum of 0 the same gain of 1 is enough to win.
  expect(rankEvaluations(equal, ctx, undefined, 0).winner?.evaluation.candidate.id).toBe('a');
});

test.each([
  ['protect-survivor-liquidity', [year(100, [true, false])], 'estate-fallback-plan'],
  ['bridge-durability', [year(100)], 'objective'],
  ['bridge-durability', [year(100, [true], 50_000)], 'estate-fallback-row'],
  ['max-after-tax-estate', [], 'objective'],
] as const)('%s ranks by what the years hold', (id, years, basis) => {
  // In the first case the row does have a survivor year, yet the plan is named because the
  // baseline lacks one. In the third, wages of 50,000 end the bridge in the row alone.
  const changed = evaluation('a', {}, { candidateResult: { years } });
  expect(rankedMetricBasis(id, changed, ctx)).toBe(basis);
});

test('only one of several people can be a survivor', () => {
  const people = [[true], [true, true], [false, false], [true, false]];
  const found = people.map((alive) => hasSurvivorYears({ years: [year(100, alive)] } as never));
  expect(found).toEqual([false, false, false, true]);
});

test.each([
  ['min-lifetime-tax-estate-floor', { endingAfterTaxEstate: -1 }, 0],
  ['min-lifetime-tax-estate-floor', { endingAfterTaxEstate: -1.5 }, 1],
  ['max-downside-resilience', {}, 1],
  ['max-sustainable-spending', { moneyLastsYears: -3 }, 0],
] as const)('%s with %j has %d violations', (id, deltas, count) => {
  // The cases cover the edge of the one-dollar tolerance, missing stochastic results, and a
  // shorter money-lasts that the spending policy accepts.
  const violations = objectivePolicies[id].constraintViolations(evaluation('a', deltas), ctx);
  expect(violations).toHaveLength(count);
});

test('a household’s own target becomes the floor', () => {
  const policy = objectivePolicyForPlan('max-sustainable-spending', {
    expenses: { bequestTargetDollars: 50_000 },
    strategies: {},
  } as never);
  // One dollar under the floor is already a violation, since the tolerance does not apply to
  // absolute estate floors.
  const poor = evaluation('a', {}, { candidateSummary: { endingAfterTaxEstate: 49_999 } });
  expect(policy.constraintViolations(poor, ctx)).toEqual([
    "ending after-tax estate falls below the $50,000 floor (today's dollars)",
  ]);
});
