import { expect, test } from 'vitest';
import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import { alternativesConsidered, marginOverRunnerUp } from './alternativesConsidered.ts';

const row = (id: string, afterTaxEstateDelta: number, moneyLastsYearsDelta = 0) => ({
  id,
  label: id,
  executedConversionTotal: 0,
  afterTaxEstateDelta,
  lifetimeTaxDelta: 0,
  moneyLastsYearsDelta,
});

const tournament = {
  policyId: 'max-after-tax-estate',
  candidates: [row('good', 9_000), row('best', 12_000), row('short', 50_000, -2)],
  winnerSource: 'candidate',
  winnerCandidateId: 'best',
  winnerValidation: { afterTaxEstateDelta: 12_000 },
  acaActionabilityVeto: null,
  retirementActionReadinessVeto: null,
  retirementActionPromotion: null,
} as unknown as TrimmedTournament;

test('a candidate that shortens the money is never the runner-up', () => {
  expect(marginOverRunnerUp(tournament)).toBe(3_000);
  expect(marginOverRunnerUp({ ...tournament, winnerSource: 'incumbent' })).toBeNull();
  expect(marginOverRunnerUp({ ...tournament, policyId: 'bridge-durability' })).toBeNull();
});

test('marks the winner, also once its schedule names the accounts', () => {
  const winners = (changes: Partial<TrimmedTournament>) =>
    alternativesConsidered({ ...tournament, ...changes })
      .filter(({ isWinner }) => isWinner)
      .map(({ id }) => id);
  const named = {
    outcome: 'repriced',
    planPatch: {
      strategies: {
        retirementActions: [
          { provenance: { source: 'user', sourceId: 'recorded earlier' } },
          { provenance: { source: 'generator', sourceId: 'good' } },
        ],
      },
    },
  } as unknown as TrimmedTournament['retirementActionPromotion'];
  expect(winners({})).toEqual(['best']);
  expect(winners({ winnerCandidateId: 'other', retirementActionPromotion: named })).toEqual([
    'good',
  ]);
});

test('a solver’s schedule that is withheld takes the mark from the plan', () => {
  const veto = {
    vetoedWinnerSource: 'milp',
    vetoedCandidateId: null,
    vetoedValidation: row('', 20_000),
  } as unknown as TrimmedTournament['retirementActionReadinessVeto'];
  const [plan, solver, ...candidates] = alternativesConsidered({
    ...tournament,
    winnerSource: 'incumbent',
    winnerCandidateId: null,
    retirementActionReadinessVeto: veto,
  });
  expect(plan).toMatchObject({ isWinner: false, figures: null });
  expect(solver).toMatchObject({
    isWinner: false,
    notes: [expect.stringMatching(/^calculated winner/)],
  });
  expect(candidates.map(({ id }) => id)).toEqual(['short', 'best', 'good']);
});
