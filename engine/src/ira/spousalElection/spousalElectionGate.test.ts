/*
 * Exercises the gate from a complete set of facts, of which each case changes a few: a spouse who
 * died in 2022, asked about at the opening of 2026. `gate` merges the changes and makes the call,
 * and `inWords` shortens the result to a text that tables can compare. The groups follow the
 * gate's own stages: what begins owner treatment, which facts are reported as missing, how an
 * unfinished catch-up holds back an election, and how years committed by a simulation extend the
 * observed ones.
 */
import { describe, expect, test } from 'vitest';
import { asPersonId, asUsdCents } from '../../model/fieldKinds.ts';
import type { Section402c2j4Determination } from './spousalCatchUp.ts';
import type {
  ObservedDistributionYear,
  SpousalElectionGateFacts,
  SpousalSimulationContext,
} from './spousalElectionEvidence.ts';
import {
  gateBeneficiarySpousalElectionForAnnualCoordinator,
  type SpousalElectionGateInput,
  type SpousalElectionGateResult,
} from './spousalElectionGate.ts';

/**
 * By default the year pays exactly what it requires, so it begins nothing. A smaller second
 * argument leaves a shortfall: `observed(2024, 900)` is 100 short, which makes 2024 the year in
 * which owner treatment begins.
 */
const observed = (taxYear: number, distributedAmount = 1_000): ObservedDistributionYear => ({
  taxYear,
  requiredAmount: 1_000,
  distributedAmount,
  observedThrough: `${taxYear}-12-31`,
  legalDeadline: `${taxYear}-12-31`,
  provenance: 'Custodian',
});

const event = (executedOn: string, provenance = 'Custodian') => ({ executedOn, provenance });

/**
 * Any status but `applicable` lets an election pass the gate's catch-up check, so cases about
 * other facts can elect freely.
 */
const nothingToCatchUp: Section402c2j4Determination = {
  status: 'notApplicable',
  reason: 'notTenYearRule',
  factsAsOfDate: '2026-01-05',
  provenance: 'Custodian',
};

/**
 * The rows cover each year after the death in 2022 up to 2025, which is just what the opening of
 * 2026 asks for. A case that moves the year or the stage forward must add rows, or expect a
 * missing year.
 */
const facts: SpousalElectionGateFacts = {
  soleBeneficiaryStatus: 'verifiedSole',
  unlimitedWithdrawalRight: 'verifiedYes',
  beneficiaryIsDirectSpouseNamedOnIra: 'verifiedYes',
  affirmativeRedesignation: null,
  nonRolloverContributions: [],
  postDeathRequiredDistributionHistory: [observed(2023), observed(2024), observed(2025)],
  factsAsOfDate: '2026-01-05',
  factsProvenance: 'Custodian',
  section402c2j4: nothingToCatchUp,
};

/**
 * `changes` replaces whole members of the facts, so a history given there stands in for all three
 * rows. `request` is spread last and therefore wins over the defaults above it.
 */
function gate(
  changes: Partial<SpousalElectionGateFacts>,
  request: Partial<SpousalElectionGateInput> = {},
): SpousalElectionGateResult {
  return gateBeneficiarySpousalElectionForAnnualCoordinator({
    beneficiaryPersonId: asPersonId('ann'),
    decedentPersonId: asPersonId('ben'),
    relationship: 'survivingSpouse',
    deathDate: '2022-05-01',
    taxYear: 2026,
    determinationStage: 'openingOfTaxYear',
    electionFacts: { ...facts, ...changes },
    deathYearDecedentResidualRmd: asUsdCents(700),
    ...request,
  });
}

/** Sums up a result in a few words, such as `affirmativeElection 2026` or `not begun`. */
function inWords(result: SpousalElectionGateResult): string {
  // The 700 that `gate` passes in must come back with every status, so it is checked before the
  // result is told apart.
  expect(result.deathYearDecedentResidualRmdDue).toBe(700);
  if (result.status === 'missingFacts') return result.missing.join('; ');
  if (result.status === 'eligibilityNotMet') return result.reason;
  // The two statuses left here, `spousalElectionNotApplicable` and
  // `lateElectionCatchUpIncomplete`, have no single reason to show, so the status itself is the
  // answer.
  if (result.status !== 'evaluated') return result.status;
  const { evaluator, routeToOwnerTreatment } = result;
  expect(routeToOwnerTreatment).toBe(evaluator.status === 'spousalOwnerTreatmentBegun');
  return evaluator.status === 'spousalOwnerTreatmentBegun'
    ? `${evaluator.trigger} ${evaluator.effectiveTaxYear}`
    : 'not begun';
}

/**
 * At the end of 2026 that year counts as well, so the three rows of `facts` no longer suffice
 * unless something in 2026 or earlier has begun owner treatment.
 */
const atYearEnd = { determinationStage: 'endOfTaxYear' } as const;

// History is needed only up to the first possible beginning. A shortfall in 2024 makes the absent
// row of 2025 irrelevant, and an election on 2024-01-01 needs no row after 2023. With nothing to
// stop at, a gap counts: rows for 2023 and 2025 leave 2024 missing. At the opening of 2026, an
// election on January 1 already counts, while one on January 2 does not until the year-end stage.
// A contribution in the year of death is accepted, one in the year before is inconsistent.
test.each<[Partial<SpousalElectionGateFacts>, Partial<SpousalElectionGateInput>, string]>([
  [{}, {}, 'not begun'],
  [
    { postDeathRequiredDistributionHistory: [observed(2023), observed(2024, 900)] },
    {},
    'undistributedRequiredAmount 2024',
  ],
  [
    { nonRolloverContributions: [event('2022-09-01')], postDeathRequiredDistributionHistory: [] },
    {},
    'contributionMade 2022',
  ],
  [
    { affirmativeRedesignation: event('2022-09-01'), postDeathRequiredDistributionHistory: [] },
    {},
    'affirmativeElection 2022',
  ],
  [
    { postDeathRequiredDistributionHistory: [] },
    { taxYear: 2022, determinationStage: 'endOfTaxYear' },
    'not begun',
  ],
  [{ affirmativeRedesignation: event('2026-01-01') }, {}, 'affirmativeElection 2026'],
  [{ affirmativeRedesignation: event('2026-01-02') }, {}, 'not begun'],
  [{ affirmativeRedesignation: event('2026-06-01') }, atYearEnd, 'affirmativeElection 2026'],
  [{}, atYearEnd, 'requiredDistributionHistory taxYear 2026'],
  [
    {
      postDeathRequiredDistributionHistory: [2023, 2024, 2025, 2026].map((year) => observed(year)),
      factsAsOfDate: '2026-12-31',
    },
    atYearEnd,
    'not begun',
  ],
  [
    {
      affirmativeRedesignation: event('2024-01-01'),
      postDeathRequiredDistributionHistory: [observed(2023)],
    },
    {},
    'affirmativeElection 2024',
  ],
  [
    { postDeathRequiredDistributionHistory: [observed(2023), observed(2025)] },
    {},
    'requiredDistributionHistory taxYear 2024',
  ],
  [
    { nonRolloverContributions: [event('2021-09-01')] },
    {},
    'inconsistent: contribution precedes the year of death',
  ],
])('%j, %j: %s', (changes, request, answer) => {
  expect(inWords(gate(changes, request))).toBe(answer);
});

describe('facts that are not known, or known too early', () => {
  // Used alone, this row leaves 2023 and 2024 without history. The cases still expect only its own
  // defect, because the gate returns on missing evidence before the evaluator looks for gaps.
  const row = observed(2025);
  // Several missing facts are listed in the order of the checks: statuses, then provenance, where
  // a blank counts as empty, then what the evidence lacks. `2025-02-30` fails because there is no
  // such day. Facts as of 2025-06-01 cannot vouch for a row observed through 2025-12-31, so that
  // row is reported. The last two cases elect on 2025-02-28, because the state of the catch-up
  // matters to an election.
  test.each<[Partial<SpousalElectionGateFacts>, string]>([
    [
      { soleBeneficiaryStatus: 'unknown', factsProvenance: ' ', factsAsOfDate: '2026' },
      'soleBeneficiaryStatus; factsProvenance; factsAsOfDate',
    ],
    [
      { postDeathRequiredDistributionHistory: [{ ...row, provenance: '' }] },
      'history evidence taxYear 2025',
    ],
    [
      { postDeathRequiredDistributionHistory: [{ ...row, observedThrough: '2025-11-30' }] },
      'history observed before legal deadline taxYear 2025',
    ],
    [
      { postDeathRequiredDistributionHistory: [{ ...row, observedThrough: '2026-01-01' }] },
      'history chronology taxYear 2025',
    ],
    [{ factsAsOfDate: '2025-06-01' }, 'history chronology taxYear 2025'],
    [{ affirmativeRedesignation: event('2025-02-30') }, 'affirmativeRedesignation evidence'],
    [{ nonRolloverContributions: [event('2025-02-28', '')] }, 'nonRolloverContribution evidence'],
    [
      {
        affirmativeRedesignation: event('2025-02-28'),
        section402c2j4: { status: 'incomplete', reason: 'unknownDistributionMethod' },
      },
      'section402c2j4 unknownDistributionMethod',
    ],
    [
      {
        affirmativeRedesignation: event('2025-02-28'),
        section402c2j4: { ...nothingToCatchUp, provenance: '' },
      },
      'section402c2j4 evidence',
    ],
  ])('%j: %s', (changes, missing) => {
    // The text joins the whole list of missing facts, so a case also fails if the gate reports one
    // fact too many.
    expect(inWords(gate(changes))).toBe(missing);
  });

  // A verified "no" settles the matter, so the gate must look for one before it complains about
  // unknown facts. In the other order, each of these calls would return `missingFacts`.
  test('do not matter to whoever cannot elect', () => {
    const unknown = { factsProvenance: '', unlimitedWithdrawalRight: 'unknown' } as const;
    expect(inWords(gate({ ...unknown, soleBeneficiaryStatus: 'verifiedNotSole' }))).toBe(
      'notSoleBeneficiary',
    );
    // `unknown` is not spread here because the withdrawal right is itself the verified "no"; the
    // blank provenance is the fact that must not matter.
    expect(inWords(gate({ factsProvenance: '', unlimitedWithdrawalRight: 'verifiedNo' }))).toBe(
      'noUnlimitedWithdrawalRight',
    );
    expect(inWords(gate({ ...unknown, beneficiaryIsDirectSpouseNamedOnIra: 'verifiedNo' }))).toBe(
      'notDirectSpouseNamedOnIra',
    );
    // For anyone but a surviving spouse the gate does not read the election facts at all.
    expect(inWords(gate(unknown, { relationship: 'notSurvivingSpouse' }))).toBe(
      'spousalElectionNotApplicable',
    );
  });
});

describe('a late election', () => {
  // The amounts always add up to 5,000: `catchUp(2_000)` means that 3,000 has been distributed and
  // 2,000 is still to come. The default year is that of the election in `elected`.
  const catchUp = (remaining: number, distributionTaxYear = 2025): Section402c2j4Determination => ({
    status: 'applicable',
    distributionTaxYear,
    amountTreatedAsCurrentDistributionRmd: asUsdCents(5_000),
    amountActuallyDistributed: asUsdCents(5_000 - remaining),
    remainingToDistributeBeforeElection: asUsdCents(remaining),
    factsAsOfDate: '2026-01-05',
    provenance: 'Custodian',
  });
  // The date is three years after the death and not a January 1, so the election counts within
  // 2025 and the rows through 2025 are all needed.
  const elected = { affirmativeRedesignation: event('2025-06-01') };

  test('waits for its catch-up', () => {
    // Compared in full, because `inWords` would show only the status and hide the three amounts.
    expect(gate({ ...elected, section402c2j4: catchUp(2_000) })).toEqual({
      status: 'lateElectionCatchUpIncomplete',
      requiredAmount: 5_000,
      observedDistributedAmount: 3_000,
      remainingAmount: 2_000,
      deathYearDecedentResidualRmdDue: 700,
    });
    expect(inWords(gate({ ...elected, section402c2j4: catchUp(0) }))).toBe(
      'affirmativeElection 2025',
    );
  });

  // Nothing remains to be distributed here, yet a determination for 2024 says nothing about an
  // election made in 2025, so it is reported as a missing fact.
  test('needs the catch-up of its own year', () => {
    expect(inWords(gate({ ...elected, section402c2j4: catchUp(0, 2024) }))).toBe(
      'section402c2j4 distributionTaxYear',
    );
  });

  test('owes none where the account was already owned', () => {
    // Nothing was paid of the 1,000 required for 2023, so owner treatment began then, two years
    // before the election. The trigger is no longer the election, and the 2,000 still open in the
    // catch-up does not hold the result back.
    const history = [observed(2023, 0), observed(2024), observed(2025)];
    expect(
      inWords(
        gate({
          ...elected,
          section402c2j4: catchUp(2_000),
          postDeathRequiredDistributionHistory: history,
        }),
      ),
    ).toBe('undistributedRequiredAmount 2023');
  });
});

describe('a projection adds the years that it has settled', () => {
  // A settled year carries a commit id in place of an observation date and provenance. The id
  // contains the year, so that rows differ unless a case makes them collide.
  const modeled = (taxYear: number, distributedAmount = 1_000) => ({
    taxYear,
    requiredAmount: 1_000,
    distributedAmount,
    legalDeadline: `${taxYear}-12-31`,
    commitId: `plan:ira:${taxYear}`,
  });
  // The observed rows end in 2025 and the modeled ones add 2026 and 2027, so together they reach
  // the year before 2028 without a gap. `simulation` is spread last, so a case can replace any
  // member of the context.
  const in2028 = (simulation: Partial<SpousalSimulationContext>) =>
    gate(
      {},
      {
        taxYear: 2028,
        simulationContext: {
          simulationId: 'plan',
          committedThroughTaxYear: 2027,
          requiredDistributionHistory: [modeled(2026), modeled(2027)],
          nonRolloverContributions: [],
          ...simulation,
        },
      },
    );

  test('and names the simulation', () => {
    expect(in2028({})).toMatchObject({
      status: 'evaluated',
      routeToOwnerTreatment: false,
      evaluationContext: 'simulation',
      simulationId: 'plan',
    });
  });

  const history = 'simulation history commitment taxYear';
  // The first three cases show that committed events begin owner treatment just as observed ones
  // do. The others break the bounds of a commitment: the committed years must end before 2028, a
  // modeled row may not repeat the observed year 2025, two rows may not share a commit id, and a
  // deadline in 2028 lies beyond the committed years. An election on 2027-03-01 needs a catch-up
  // determination, which is why the accepted election supplies one.
  test.each<[Partial<SpousalSimulationContext>, string]>([
    [
      { requiredDistributionHistory: [modeled(2026), modeled(2027, 0)] },
      'undistributedRequiredAmount 2027',
    ],
    [
      { nonRolloverContributions: [{ executedOn: '2026-03-01', commitId: 'a' }] },
      'contributionMade 2026',
    ],
    [
      {
        affirmativeRedesignation: { executedOn: '2027-01-01', commitId: 'a' },
        section402c2j4: nothingToCatchUp,
      },
      'affirmativeElection 2027',
    ],

    [{ simulationId: '' }, 'simulationContext commitment boundary'],
    [{ committedThroughTaxYear: 2028 }, 'simulationContext commitment boundary'],
    [
      { requiredDistributionHistory: [modeled(2025), modeled(2026), modeled(2027)] },
      `${history} 2025`,
    ],
    [
      {
        requiredDistributionHistory: [
          modeled(2026),
          { ...modeled(2027), commitId: 'plan:ira:2026' },
        ],
      },
      `${history} 2027`,
    ],
    [
      {
        requiredDistributionHistory: [
          modeled(2026),
          { ...modeled(2027), legalDeadline: '2028-04-01' },
        ],
      },
      `${history} 2027`,
    ],
    [
      { affirmativeRedesignation: { executedOn: '2028-01-01', commitId: 'a' } },
      'simulation affirmative commitment',
    ],
    [
      { affirmativeRedesignation: { executedOn: '2027-03-01', commitId: 'a' } },
      'section402c2j4 invalidInput',
    ],
    [
      { nonRolloverContributions: [{ executedOn: '2026-03-01', commitId: ' ' }] },
      'simulation contribution commitment',
    ],
  ])('%j: %s', (simulation, answer) => {
    expect(inWords(in2028(simulation))).toBe(answer);
  });
});
