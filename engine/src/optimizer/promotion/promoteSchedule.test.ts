import { describe, expect, it, test } from 'vitest';
import type { YearConversion } from '../../decisions/candidate.ts';
import { parsePlan } from '../../model/parsePlan.ts';
import type { Plan } from '../../model/planSchema.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { applyScenarioPatch } from '../../scenarios/applyScenario.ts';
import { contextOf, fillOf, withheldSchedule } from '../testing/withheldSchedule.ts';
import { runAggregateConversionPromotion } from './promoteSchedule.ts';

const eachYear = (from: number, to: number, amount: number): YearConversion[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({ year: from + index, amount }));

/** Rewrites a schedule for the whole household as conversions that name their accounts. */
function promoted(plan: Plan, id: string, conversions?: readonly YearConversion[]) {
  const context = contextOf(plan);
  const exploratoryCandidate = fillOf(context, id);
  const readinessVeto = withheldSchedule(context, exploratoryCandidate, conversions);
  const run = runAggregateConversionPromotion({ context, readinessVeto, exploratoryCandidate });
  return { run, readinessVeto };
}

function priced(plan: Plan, id: string, conversions?: readonly YearConversion[]) {
  const { run, readinessVeto } = promoted(plan, id, conversions);
  if (run.status === 'notPromoted') throw new Error(JSON.stringify(run.promotion));
  return { ...run, readinessVeto, estate: run.allocatedEvaluation.candidateSummary };
}

const without = (plan: Plan, ...ids: readonly string[]): Plan => ({
  ...plan,
  accounts: plan.accounts.filter(({ id }) => !ids.includes(id)),
});

describe('a schedule becomes conversions that a household can carry out', () => {
  it('of one person, with the same figures to the cent', () => {
    const run = priced(
      RETIRED_HOUSEHOLDS.single,
      'bracket-12-until-2030',
      eachYear(2026, 2029, 60_000),
    );
    expect(run.status).toBe('equivalent');
    expect(run).toMatchObject({
      binding: { winnerConversions: eachYear(2026, 2029, 60_000) },
      allocatedEvaluation: { recommendationState: 'beneficial' },
    });
    const applied = applyScenarioPatch(RETIRED_HOUSEHOLDS.single, run.candidate.planPatch ?? {});
    expect(applied.ok && parsePlan(applied.plan).ok).toBe(true);
    expect(applied.ok && applied.plan.strategies).toMatchObject({
      rothConversion: { mode: 'none' },
      retirementActions: [2026, 2027, 2028, 2029].map((year) => ({
        year,
        personId: 'ann',
        requestedAmount: 6_000_000,
        destinationRothAccountId: 'ann-roth',
        provenance: { source: 'generator', sourceId: 'bracket-12-until-2030' },
      })),
    });
  });

  it('of a couple, and of the widow after it', () => {
    // Ben dies in 2049.
    const run = priced(RETIRED_HOUSEHOLDS.couple, 'bracket-10', eachYear(2026, 2056, 20_000));
    expect(run.status).toBe('equivalent');
    const requests = run.choice.status === 'chosen' ? run.choice.intents : [];
    const people = (wanted: number) =>
      requests.filter(({ year }) => year === wanted).map(({ personId }) => personId);
    expect([people(2049), people(2050)]).toEqual([['ben', 'cleo'], ['ben']]);
  });

  it('by itself where it fills a bracket, to within a few cents', () => {
    const run = priced(RETIRED_HOUSEHOLDS.single, 'bracket-12-until-2030');
    expect(run.status).toBe('repriced');
    const { endingAfterTaxEstate } = run.readinessVeto.vetoedValidation.candidate;
    expect(Math.abs(run.estate.endingAfterTaxEstate - endingAfterTaxEstate)).toBeLessThan(1);
  });

  it('to the last dollar of an IRA', () => {
    const run = priced(RETIRED_HOUSEHOLDS.single, 'bracket-24');
    expect(run.allocatedEvaluation.diagnostics).toEqual([]);
    const ira = run.allocatedEvaluation.candidateResult.years.at(-1)?.balances['ann-ira'];
    expect(ira).toBeLessThan(1);
  });
});

test('whoever has no Roth IRA converts nothing, and nobody converts it for them', () => {
  const plan = without(RETIRED_HOUSEHOLDS.couple, 'cleo-roth');
  const run = priced(plan, 'bracket-10', eachYear(2026, 2026, 16_000));
  expect(run.status).toBe('equivalent');
  expect(run.choice.years).toMatchObject([
    {
      winnerCents: 1_600_000,
      allocatedCents: 1_100_000,
      trims: [{ ownerPersonId: 'cleo', reason: 'ownerHoldsNoRothAccount' }],
    },
  ]);
});

test('what a late spouse left without a Roth IRA is not taken out of the survivor’s own IRA', () => {
  // Ben dies in 2049. Cleo's IRA alone does not hold enough for the conversions from both IRAs.
  const plan = without(RETIRED_HOUSEHOLDS.couple, 'ben-roth');
  const run = priced(plan, 'bracket-24', eachYear(2050, 2056, 200_000));
  expect(run.allocatedEvaluation.diagnostics).toEqual([]);
  expect(run.status).toBe('repriced');
});

test('conversions that the plan names already stay as they are', () => {
  const first = priced(RETIRED_HOUSEHOLDS.single, 'bracket-12', eachYear(2027, 2027, 40_000));
  const planned = applyScenarioPatch(RETIRED_HOUSEHOLDS.single, first.candidate.planPatch ?? {});
  if (!planned.ok) throw new Error(planned.issues.join('\n'));
  const run = priced(planned.plan, 'bracket-12', eachYear(2026, 2028, 30_000));
  expect(run).toMatchObject({ status: 'equivalent', binding: {} });
  const { years } = run.allocatedEvaluation.candidateResult;
  const amounts = years.slice(0, 4).map(({ rothConversion }) => rothConversion);
  expect(amounts).toEqual([30_000, 40_000, 30_000, 0]);
});

test('without the kind of an IRA no conversion can be judged', () => {
  const { retirementActionEligibilityFacts: _, ...plan } = RETIRED_HOUSEHOLDS.single;
  const run = priced(plan, 'bracket-12', eachYear(2026, 2026, 30_000));
  expect(run).toMatchObject({ status: 'notComparable', reason: 'allocatedRankingNotComparable' });
  expect(run.allocatedEvaluation.diagnostics.join()).toContain('conversion-ira-subtype-unknown');
});

describe('nothing is named', () => {
  const context = contextOf(RETIRED_HOUSEHOLDS.single);
  const exploratoryCandidate = fillOf(context, 'bracket-12');
  const veto = withheldSchedule(context, exploratoryCandidate, eachYear(2026, 2027, 30_000));
  const [first, ...others] = veto.vetoedResult.years;
  const { aggregateRothConversionAllocationDesired: _, ...silent } = first ?? {};

  it.each([
    [
      'of the solver',
      { vetoedWinnerSource: 'milp', vetoedCandidateId: null },
      'milpWinnerNotPromotable',
    ],
    ['of another candidate', { vetoedCandidateId: 'bracket-10' }, 'exploratoryCandidateMismatch'],
    ['without conversions', { vetoedConversions: [] }, 'emptyWinnerSchedule'],
    [
      'that was not shared among owners',
      { vetoedResult: { ...veto.vetoedResult, years: [silent, ...others] } },
      'missingYearBalances',
    ],
  ])('of a schedule %s', (_what, changes, kind) => {
    const readinessVeto = { ...veto, ...changes } as typeof veto;
    const run = runAggregateConversionPromotion({ context, readinessVeto, exploratoryCandidate });
    expect(run).toMatchObject({
      status: 'notPromoted',
      promotion: { status: 'unallocatable', choice: { issues: [{ kind }] } },
    });
  });

  it('outside the candidate’s years', () => {
    const { run } = promoted(
      RETIRED_HOUSEHOLDS.single,
      'bracket-12-until-2030',
      eachYear(2029, 2030, 30_000),
    );
    expect(run).toMatchObject({
      status: 'notPromoted',
      promotion: { status: 'blocked', adaptation: { issues: [{ field: 'intents.1.year' }] } },
    });
  });
});
