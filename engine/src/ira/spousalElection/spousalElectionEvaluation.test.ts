/*
 * Checks the spousal election evaluator through tables of small changes to one valid baseline
 * case. The first table reads each outcome as a short phrase, to show which act wins and from
 * which year. The second pins the exact reason given for contradictory evidence. The last two
 * tests cover beneficiaries who are not spouses and the stability of the evidence identifier.
 */
import { describe, expect, test } from 'vitest';
import { asPersonId } from '../../model/fieldKinds.ts';
import {
  evaluateBeneficiarySpousalElection,
  type SpousalElectionEvaluation,
  type SpousalElectionEvaluatorInput,
} from './spousalElectionEvaluation.ts';

/**
 * Taking exactly the required amount is enough, so these rows trigger nothing.
 */
const paid = (...years: number[]) =>
  years.map((taxYear) => ({ taxYear, requiredAmount: 1_000, distributedAmount: 1_000 }));
/**
 * One cent too little, the smallest shortfall that can make the spouse the owner.
 */
const short = (taxYear: number) => ({ taxYear, requiredAmount: 1_000, distributedAmount: 999 });

/**
 * The baseline is a death in 2022 with complete, fully paid history for 2023 to 2025, evaluated
 * for 2026. `changes` is spread last, so a case replaces whole fields: a new history does not
 * merge with the default one.
 */
function evaluate(changes: Partial<SpousalElectionEvaluatorInput>): SpousalElectionEvaluation {
  return evaluateBeneficiarySpousalElection({
    beneficiaryPersonId: asPersonId('ann'),
    decedentPersonId: asPersonId('ben'),
    relationship: 'survivingSpouse',
    deathDate: '2022-05-01',
    taxYear: 2026,
    completedThroughTaxYear: 2025,
    requiredDistributionHistory: paid(2023, 2024, 2025),
    contributionYears: [],
    affirmativeElectionYear: null,
    ...changes,
  });
}

/**
 * Shortens a result to its distinguishing parts so that the table rows stay readable. The evidence
 * identifier is left out here and checked separately.
 */
function inWords(evaluation: SpousalElectionEvaluation): string {
  switch (evaluation.status) {
    case 'spousalOwnerTreatmentBegun':
      return `${evaluation.trigger} ${evaluation.effectiveTaxYear}`;
    case 'spousalOwnerTreatmentNotBegun':
      return `not by ${evaluation.evaluatedThroughTaxYear}`;
    case 'spousalElectionEvidenceIncomplete':
      return `missing ${evaluation.missingTaxYear}`;
    case 'spousalElectionEvidenceInconsistent':
      return evaluation.reason;
    default:
      return evaluation.status;
  }
}

// The rows with a shortfall in 2024 show both sides of the rule: an election in 2025 comes too
// late to matter, while one in 2024 wins the tie. An election in 2027 lies beyond the tax year
// 2026 and is ignored. A contribution in 2022, the year of death itself, already counts.
describe('a spouse owns the account from the earliest act that makes it so', () => {
  test.each<[Partial<SpousalElectionEvaluatorInput>, string]>([
    [{}, 'not by 2025'],
    [
      { requiredDistributionHistory: [...paid(2023, 2025), short(2024)] },
      'undistributedRequiredAmount 2024',
    ],
    [
      {
        requiredDistributionHistory: [...paid(2023, 2025), short(2024)],
        affirmativeElectionYear: 2025,
      },
      'undistributedRequiredAmount 2024',
    ],
    [
      {
        requiredDistributionHistory: [...paid(2023, 2025), short(2024)],
        affirmativeElectionYear: 2024,
      },
      'affirmativeElection 2024',
    ],
    [{ contributionYears: [2025, 2022], affirmativeElectionYear: 2024 }, 'contributionMade 2022'],
    [{ affirmativeElectionYear: 2027 }, 'not by 2025'],
    [{ requiredDistributionHistory: paid(2023, 2025) }, 'missing 2024'],
    // History may end where the account has become the spouse's.
    [
      {
        completedThroughTaxYear: 2023,
        requiredDistributionHistory: paid(2023),
        affirmativeElectionYear: 2023,
      },
      'affirmativeElection 2023',
    ],
    [
      {
        completedThroughTaxYear: 2023,
        requiredDistributionHistory: paid(2023),
        affirmativeElectionYear: 2024,
        affirmativeElectionAtTaxYearOpening: true,
      },
      'affirmativeElection 2024',
    ],
  ])('%j: %s', (changes, answer) => {
    expect(inWords(evaluate(changes))).toBe(answer);
  });
});

/**
 * For tax year 2026 the history must reach 2025 unless ownership began earlier. The last row below
 * has history to 2023 and an election in 2024 without the opening flag, so 2024 stays unexplained.
 */
const GAP = 'completed history ends before the prior year without an established owner transition';
/**
 * With a death in 2022 and tax year 2026, the accepted values run from 2021 to 2026, so 2020 and
 * 2027 fail on either side.
 */
const BOUNDARY = 'completedThroughTaxYear is outside the distribution-history boundary';

// Each row breaks one rule of the baseline. The checks run in a fixed order and stop at the first
// failure, so a row with two faults would show just the earlier one.
test.each<[Partial<SpousalElectionEvaluatorInput>, string]>([
  [{ deathDate: '2022-02-30' }, 'deathDate is not a civil ISO date'],
  [{ taxYear: 2026.5 }, 'taxYear is not an integer'],
  [{ taxYear: 2021 }, 'taxYear precedes the year of death'],
  [{ completedThroughTaxYear: 2027 }, BOUNDARY],
  [{ completedThroughTaxYear: 2020 }, BOUNDARY],
  [{ decedentPersonId: asPersonId('ann') }, 'beneficiary and decedent are the same person'],
  [
    { requiredDistributionHistory: paid(2022) },
    'history covers a year at or before the year of death',
  ],
  [
    { requiredDistributionHistory: paid(2026) },
    'history covers a year after completedThroughTaxYear',
  ],
  [{ requiredDistributionHistory: paid(2023, 2023) }, 'history repeats a year'],
  [
    { requiredDistributionHistory: [{ taxYear: 2023, requiredAmount: 0.5, distributedAmount: 1 }] },
    'history requiredAmount is not usd cents',
  ],
  [
    { requiredDistributionHistory: [{ taxYear: 2023, requiredAmount: 1, distributedAmount: -1 }] },
    'history distributedAmount is not usd cents',
  ],
  [
    { affirmativeElectionAtTaxYearOpening: true },
    'opening execution requires an affirmative election year',
  ],
  [{ affirmativeElectionYear: 2021 }, 'affirmative election precedes the year of death'],
  [{ contributionYears: [2021] }, 'contribution precedes the year of death'],
  [{ completedThroughTaxYear: 2024, requiredDistributionHistory: paid(2023, 2024) }, GAP],
  [
    {
      completedThroughTaxYear: 2023,
      requiredDistributionHistory: paid(2023),
      affirmativeElectionYear: 2024,
    },
    GAP,
  ],
])('%j: %s', (changes, reason) => {
  // Compares the whole object, so an inconsistent result may carry nothing besides its status and
  // reason.
  expect(evaluate(changes)).toEqual({ status: 'spousalElectionEvidenceInconsistent', reason });
});

test('nobody but a spouse can elect', () => {
  // The empty history would be reported as missing 2023 for a spouse. Here it passes because the
  // evaluator settles this relationship before it reads the history.
  const other = { relationship: 'notSurvivingSpouse', requiredDistributionHistory: [] } as const;
  expect(inWords(evaluate(other))).toBe('spousalElectionNotApplicable');
  expect(inWords(evaluate({ ...other, affirmativeElectionYear: 2024 }))).toBe(
    'a non-spouse beneficiary cannot elect owner treatment',
  );
});

// A change in the order or content of the hashed values changes the digest, and with it
// identifiers that were derived earlier from the same facts.
test('the evidence is named by what was decided, in a fixed order', () => {
  // The digest of
  // ["spousalOwnerTreatmentBegun","ann","ben","2022-05-01",2026,2025,"contributionMade",2023].
  expect(evaluate({ contributionYears: [2023] })).toMatchObject({
    evidenceId:
      'beneficiarySpousalElection:6641c72ffca323ed48fd1c2dfa40935bf9c8cb9e09557c992fa9689a15d67f51',
  });
});
