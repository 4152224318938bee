import { expect, test } from 'vitest';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { contextOf, fillOf, withheldSchedule } from '../testing/withheldSchedule.ts';
import type { RetirementActionReadinessVeto } from '../types/vetoes.ts';
import { promoteVetoedWinner } from './promoteWinner.ts';

const context = contextOf(RETIRED_HOUSEHOLDS.single);
const fill = fillOf(context, 'bracket-12-until-2030');
const wholeDollars = [2026, 2027, 2028, 2029].map((year) => ({ year, amount: 60_000 }));

const promote = (veto: RetirementActionReadinessVeto, floor: number) =>
  promoteVetoedWinner(
    RETIRED_HOUSEHOLDS.single,
    context.baselineResult,
    context.simulateOptions,
    veto,
    floor,
  );

test('a winner that comes to the same by name is published, whatever the floor', () => {
  const veto = withheldSchedule(context, fill, wholeDollars);
  const { promotion, published } = promote(veto, Number.POSITIVE_INFINITY);
  expect(promotion).toMatchObject({
    outcome: 'equivalent',
    label:
      'Explicit schedule after exploring: Fill the 12% bracket while cash and taxable cover spending (through 2029)',
    binding: { winnerConversions: wholeDollars },
    years: wholeDollars.map(({ year }) => ({ year, trims: [] })),
  });
  expect(published).toMatchObject({
    conversions: wholeDollars,
    validation: { recommendationState: 'beneficial' },
    readiness: { state: 'identityComplete' },
  });
});

test('one that comes to something else must leave more than the floor', () => {
  const veto = withheldSchedule(context, fill);
  const { promotion, published } = promote(veto, Number.NEGATIVE_INFINITY);
  expect(promotion).toMatchObject({
    outcome: 'repriced',
    aggregateConversions: veto.vetoedConversions,
  });
  const floor = published?.validation.afterTaxEstateDelta ?? 0;
  expect(floor).toBeGreaterThan(100_000);
  expect(promote(veto, floor - 0.01).published).toEqual(published);
  expect(promote(veto, floor)).toMatchObject({
    promotion: { outcome: 'repricedNotRecommended', allocatedRecommendationState: 'beneficial' },
    published: null,
  });
});

test.each([
  [{ vetoedWinnerSource: 'milp', vetoedCandidateId: null }, 'milpWinnerNotPromotable'],
  [{ vetoedCandidateId: 'bracket-12-until-1999' }, 'exploratoryCandidateMismatch'],
  [{ vetoedConversions: [] }, 'emptyWinnerSchedule'],
])('a winner that cannot be named stays withheld: %o', (changes, kind) => {
  const veto = { ...withheldSchedule(context, fill, wholeDollars), ...changes };
  expect(promote(veto as RetirementActionReadinessVeto, 0)).toMatchObject({
    promotion: { outcome: 'notPromoted', issues: [{ kind }] },
    published: null,
  });
});
