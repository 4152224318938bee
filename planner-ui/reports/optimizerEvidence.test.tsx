/*
 * Checks how a tournament's outcome is put into words for reports. A base tournament without a
 * winner is varied field by field, and each variant goes through
 * `reportEvidenceFromOptimizeResult`. The tests then compare the reasons for the losses, the
 * winner's names and the claim ages.
 */
import { expect, test } from 'vitest';
import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import type { ExactLedgerValidation } from '#engine/optimizer/types/schedule.ts';
import { reportEvidenceFromOptimizeResult } from './optimizerEvidence.ts';

/**
 * Only the fields that these tests need, hence the cast. Its gain of 50,000 equals that of the
 * candidate "best".
 */
const validation = {
  baseline: { endingAfterTaxEstate: 1_000_000 },
  candidate: { endingAfterTaxEstate: 1_050_000 },
  afterTaxEstateDelta: 50_000,
  lifetimeTaxDelta: 7,
  moneyLastsYearsDelta: 0,
  recommendationState: 'beneficial',
} as ExactLedgerValidation;

/**
 * Only the gain differs between candidates, so it alone can explain different reasons.
 */
const candidate = (id: string, afterTaxEstateDelta: number) => ({
  id,
  label: `Plan ${id}`,
  executedConversionTotal: 0,
  afterTaxEstateDelta,
  lifetimeTaxDelta: 0,
  moneyLastsYearsDelta: 0,
});

/**
 * The three gains stand for three situations: 50,000 leads, 20,000 trails by 30,000, and 1 is too
 * little to count as an improvement. The cases below override single fields and leave the rest as
 * it is.
 */
const nothingWon: TrimmedTournament = {
  policyId: 'max-after-tax-estate',
  candidates: [candidate('best', 50_000), candidate('good', 20_000), candidate('idle', 1)],
  winnerSource: 'none',
  winnerCandidateId: null,
  winnerLabel: null,
  winnerConversions: [],
  winnerValidation: null,
  marginOverMilpDollars: 0,
  searchRefined: false,
  searchSimulations: 0,
  acaActionabilityVeto: null,
  retirementActionReadinessVeto: null,
  retirementActionPromotion: null,
};
const conversions = [
  { year: 2028, amount: 10_000 },
  { year: 2029, amount: 0.5 },
];
/**
 * The winner withheld here is the solver's schedule, which is not among the candidates.
 */
const solverVeto = {
  reason: 'identityIncomplete',
  vetoedWinnerSource: 'milp',
  vetoedCandidateId: null,
  vetoedCandidateLabel: null,
  vetoedConversions: conversions,
  vetoedValidation: validation,
} as const;

const evidenceOf = (tournament: Partial<TrimmedTournament>) =>
  reportEvidenceFromOptimizeResult({
    tournament: { ...nothingWon, ...tournament },
    claimAge: null,
  });
/**
 * In the order of the rows, so the expected lists below follow the order best, good, idle.
 */
const reasonsIn = (tournament: Partial<TrimmedTournament>) =>
  evidenceOf(tournament).candidates.map(({ lossReason }) => lossReason);

const IDLE = 'Did not improve after-tax estate over the current plan.';

// The $30,000 is 50,000 less 20,000. In the first case "idle" wins although its own gain is 1, so
// that "best" has to be explained as not selected rather than as trailing. With the current plan
// as winner there is no validation, and the distance is measured from the best candidate. The case
// with the withheld schedule expects a fourth reason, because the solver's schedule gets a row of
// its own.
test.each<[string, Partial<TrimmedTournament>, (string | RegExp)[]]>([
  [
    'a candidate that won',
    { winnerSource: 'candidate', winnerCandidateId: 'idle', winnerValidation: validation },
    [
      'Not selected under the active objective and guardrails.',
      'Trailed the selected recommendation by $30,000.',
      'Selected winner on the full year-by-year projection.',
    ],
  ],
  [
    'the current plan',
    { winnerSource: 'incumbent' },
    [
      'The current conversion strategy remained the top-ranked result found.',
      'Trailed the selected recommendation by $30,000.',
      IDLE,
    ],
  ],
  ['nothing', {}, ['No candidate cleared the recommendation threshold.', /^Trailed/, IDLE]],
  [
    'a schedule that nobody can carry out yet',
    { retirementActionReadinessVeto: solverVeto },
    [
      /; the calculated winner was withheld pending account allocation\.$/,
      'Trailed the calculated winner by $30,000; that winner was withheld pending account allocation.',
      IDLE,
      /^The solver's calculated schedule cleared the selected objective, but /,
    ],
  ],
  [
    'nothing, for want of a price for the credit',
    {
      acaActionabilityVeto: {
        baselineNonActionableYears: [2028],
        candidateNonActionableYears: [],
        supportCodes: [],
        vetoedCandidateIds: ['best', 'idle'],
        vetoedMilp: false,
      },
    },
    [/ACA evidence for 2028 could not be priced, .* in that year\.$/, /^Trailed/, IDLE],
  ],
])('tells why the others lost against %s', (_, tournament, expected) => {
  const reasons = reasonsIn(tournament);
  // The loop below visits only expected reasons, so a surplus row would go unnoticed without this
  // line.
  expect(reasons).toHaveLength(expected.length);
  for (const [index, reason] of expected.entries()) {
    expect(reasons[index]).toEqual(
      typeof reason === 'string' ? reason : expect.stringMatching(reason),
    );
  }
});

// Each object names only the fields that matter for the case. A withheld winner reports
// `identityIncomplete` even though its validation says `beneficial`, and it keeps the source it
// would have won with. Its label is the candidate's, or that of the solver's schedule if the
// candidate has none.
test.each<[Partial<TrimmedTournament>, object]>([
  [{}, { recommendationState: 'none', winnerLabel: 'none', winnerSource: 'none' }],
  [
    { winnerSource: 'incumbent' },
    { recommendationState: 'neutral', winnerLabel: 'current plan strategy' },
  ],
  [
    { retirementActionReadinessVeto: solverVeto },
    { winnerLabel: "the solver's cleaned schedule (withheld pending account allocation)" },
  ],
  [
    { retirementActionReadinessVeto: { ...solverVeto, vetoedCandidateLabel: 'Fill to 22%' } },
    {
      recommendationState: 'identityIncomplete',
      winnerLabel: 'Fill to 22% (withheld pending account allocation)',
      winnerSource: 'milp',
      validation: expect.objectContaining({ candidateAfterTaxEstate: 1_050_000 }),
    },
  ],
  [
    {
      winnerSource: 'milp',
      winnerValidation: validation,
      retirementActionPromotion: {
        outcome: 'repriced',
      } as TrimmedTournament['retirementActionPromotion'],
    },
    {
      recommendationState: 'beneficial',
      winnerLabel:
        "the solver's cleaned schedule (named account schedule, priced on its own projection)",
    },
  ],
])('names the winner of %o', (tournament, expected) => {
  expect(evidenceOf(tournament)).toMatchObject(expected);
});

// "gone" is not among the people passed in, so the id has to serve as the name.
test('names who has claimed already, by id where the plan no longer has them', () => {
  const claim = { streamId: 's', claimAge: { years: 62, months: 0 }, claimYear: 2020 };
  const { claimAge } = reportEvidenceFromOptimizeResult(
    {
      tournament: nothingWon,
      claimAge: {
        enabled: true,
        outcome: 'already-claimed',
        unpricedAca: [],
        alreadyClaimed: ['ann', 'gone'].map((personId) => ({ personId, ...claim })),
        combinationsEvaluated: 1,
        winningClaimLabel: null,
        winningClaimPatch: null,
        jointExactEstate: 0,
        currentClaimExactEstate: 0,
        claimChangeEstateGain: 0,
        estateYear: 2060,
      },
    },
    [{ id: 'ann', name: 'Ann' }],
  );
  expect(claimAge?.alreadyClaimed?.map(({ name }) => name)).toEqual(['Ann', 'gone']);
});
