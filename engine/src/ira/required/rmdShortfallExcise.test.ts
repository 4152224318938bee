/*
 * Checks the excise on a missed distribution, from the plain rates through corrections and
 * automatic waivers to the ids that tie relief to an obligation. A shared base case has a
 * shortfall of 600, and the tables change a few facts of it at a time. The tax therefore tells
 * which rate was applied: 300 for 50 %, 150 for 25 %, 60 for 10 % and 0 for a waiver.
 */
import { describe, expect, test } from 'vitest';
import type { RmdApplicablePlan } from './applicablePlan.ts';
import {
  type AutomaticWaiverEvidence,
  computeRmdShortfallExcise,
  type EdbTenYearElectionEvidence,
  type RmdCorrection,
  type RmdShortfallObligation,
  type RmdShortfallRelief,
  rmdShortfallObligationId,
  type YearOfDeathEvidence,
} from './rmdShortfallExcise.ts';

const ownIras: RmdApplicablePlan = { kind: 'ownedTraditionalIras', payeePersonId: 'ann' };
const inherited: RmdApplicablePlan = {
  kind: 'inheritedIras',
  payeePersonId: 'ann',
  decedentId: 'dad',
  iraType: 'traditional',
};

/** 600 of 1,000 were not distributed. */
function excise(changes: Partial<RmdShortfallObligation>, relief?: Partial<RmdShortfallRelief>) {
  const obligation: RmdShortfallObligation = {
    obligationId: 'due',
    distributionCalendarYear: 2026,
    taxYear: 2026,
    taxImposedOn: '2026-12-31',
    applicablePlan: ownIras,
    requirementKind: 'ownedAnnual',
    requiredAmount: 1_000,
    distributedByDeadline: 400,
    ...changes,
  };
  // The matching id comes first so that a row can override it with another one, which makes the
  // relief count for nothing. Without `relief`, undefined is passed on.
  return computeRmdShortfallExcise(obligation, relief && { obligationId: 'due', ...relief });
}

// The results are partial, so a row names only the fields it is about. A negative payment is
// raised to 0 before the subtraction; otherwise the shortfall would be 1,005 instead of 1,000.
test.each<[Partial<RmdShortfallObligation>, Partial<RmdShortfallRelief> | undefined, object]>([
  [{}, undefined, { shortfall: 600, rate: 0.25, tax: 150, reason: 'default25Percent' }],
  [{ taxYear: 2023 }, undefined, { tax: 150, reason: 'default25Percent' }],
  [{ taxYear: 2022 }, undefined, { tax: 300, reason: 'preSecure2Default50Percent' }],
  [{ distributedByDeadline: 1_200 }, undefined, { shortfall: 0, tax: 0, reason: 'noShortfall' }],
  [{ distributedByDeadline: -5 }, undefined, { shortfall: 1_000, distributedByDeadline: 0 }],
  [{}, { discretionaryWaiver: 'granted' }, { tax: 0, reason: 'discretionaryWaiverGranted' }],
  [{}, { discretionaryWaiver: 'requested' }, { tax: 150 }],
  [{}, { discretionaryWaiver: 'granted', obligationId: 'other' }, { tax: 150 }],
])('case %#: a shortfall is taxed', (changes, relief, result) => {
  expect(excise(changes, relief)).toMatchObject(result);
});

describe('a correction', () => {
  // Meets all conditions for the 10 % rate, so a row that breaks one of them falls back to 150.
  // The plan is a copy, which requires plans to be compared by content and not by identity.
  const correction: RmdCorrection = {
    amount: 600,
    sourceApplicablePlan: { ...ownIras },
    returnReflectsReducedTax: true,
    receivedOn: '2027-03-01',
    form5329FiledOn: '2027-04-15',
  };

  // The window runs from 2026-12-31, when the tax is imposed, to 2028-12-31, both days included. A
  // notice or an assessment ends it early: a notice on 2027-04-14 shuts out the form filed a day
  // later, while an assessment on the filing day still lets it in. An invalid notice date leaves
  // no window at all, even though the other dates are fine.
  test.each<[string, Partial<RmdCorrection>, number]>([
    ['in the window', {}, 60],
    ['on its first day', { receivedOn: '2026-12-31' }, 60],
    ['on its last day', { receivedOn: '2028-12-31', form5329FiledOn: '2028-12-31' }, 60],
    ['the day after', { receivedOn: '2029-01-01' }, 150],
    ['before the tax arose', { receivedOn: '2026-12-30' }, 150],
    ['with a form filed too late', { form5329FiledOn: '2029-01-01' }, 150],
    ['by less than the shortfall', { amount: 599.99 }, 150],
    ['from other accounts', { sourceApplicablePlan: inherited }, 150],
    ['without a return', { returnReflectsReducedTax: false }, 150],
    ['after a notice of deficiency', { noticeOfDeficiencyMailedOn: '2027-04-14' }, 150],
    ['on the day of the assessment', { assessedOn: '2027-04-15' }, 60],
    ['with a notice on no real day', { noticeOfDeficiencyMailedOn: '2028-02-30' }, 150],
  ])('%s', (_, changes, tax) => {
    const correctiveDistribution = { ...correction, ...changes };
    expect(excise({}, { correctiveDistribution }).tax).toBe(tax);
  });

  // Both rows share the date of the tax and the correction, so only the tax year can make the
  // difference. For 2022 the correction is ignored and the old 50 % rate gives 300.
  test.each([
    [2022, 300],
    [2023, 60],
  ])('counts for tax years from 2023: %d', (taxYear, tax) => {
    const year = { taxYear, taxImposedOn: '2022-12-31' };
    const correctiveDistribution = {
      ...correction,
      receivedOn: '2023-01-31',
      form5329FiledOn: '2023-04-15',
    };
    expect(excise(year, { correctiveDistribution }).tax).toBe(tax);
  });
});

describe('an automatic waiver', () => {
  const missedYear: Partial<RmdShortfallObligation> = {
    applicablePlan: inherited,
    requirementKind: 'inheritedAnnualLifeExpectancy',
  };
  // The last day that still counts: 2034 is the ninth year after the death in 2025.
  const election: EdbTenYearElectionEvidence = {
    kind: 'edbTenYearElection',
    electionMadeOn: '2034-12-31',
    ownerDeathYear: 2025,
    ownerDiedBeforeRequiredBeginningDate: true,
    eligibleDesignatedBeneficiary: true,
    defaultLifeExpectancyApplied: true,
    affirmativeLifeExpectancyElectionMade: false,
  };
  const deathYear: Partial<RmdShortfallObligation> = {
    applicablePlan: inherited,
    requirementKind: 'inheritedYearOfDeath',
  };
  // The payment may arrive until the later of the return's due date and the end of the year after
  // the death. Here that is 2027-12-31, not 2027-10-15, so this payment comes on the last day.
  const paidAfterDeath: YearOfDeathEvidence = {
    kind: 'yearOfDeathDistribution',
    ownerDeathYear: 2026,
    beneficiaryReturnDueDateIncludingExtensions: '2027-10-15',
    correctiveDistribution: {
      amount: 600,
      receivedOn: '2027-12-31',
      sourceApplicablePlan: inherited,
    },
  };
  // A spread copies one level only, so the inner correction is spread again to keep its amount and
  // plan.
  const received = (receivedOn: string): YearOfDeathEvidence => ({
    ...paidAfterDeath,
    correctiveDistribution: { ...paidAfterDeath.correctiveDistribution, receivedOn },
  });

  // Rows without a `taxYear` use 2026 from the base case, which is late enough for automatic
  // waivers and earlier than the election. The tax year must lie before the year of the election,
  // so 2034 fails, and an election in 2035 exceeds 2025 + 9.
  test.each<[string, Partial<RmdShortfallObligation>, AutomaticWaiverEvidence, string]>([
    [
      'by the ten-year election',
      { ...missedYear, taxYear: 2025 },
      election,
      'automaticEdbTenYearElectionWaiver',
    ],
    [
      'not in the year of the election',
      { ...missedYear, taxYear: 2034 },
      election,
      'default25Percent',
    ],
    [
      'not by a tenth-year election',
      missedYear,
      { ...election, electionMadeOn: '2035-01-01' },
      'default25Percent',
    ],
    ['not before 2025', { ...missedYear, taxYear: 2024 }, election, 'default25Percent'],
    [
      'not for own accounts',
      { ...missedYear, applicablePlan: ownIras },
      election,
      'default25Percent',
    ],
    [
      'not against the Commissioner',
      missedYear,
      { ...election, commissionerDeterminedOtherwise: true },
      'default25Percent',
    ],
    [
      'by a payment in the year after the death',
      deathYear,
      paidAfterDeath,
      'automaticYearOfDeathWaiver',
    ],
    ['not by a later one', deathYear, received('2028-01-01'), 'default25Percent'],
    ['not on no real day', deathYear, received('2027-02-30'), 'default25Percent'],
    [
      'not for another year',
      { ...deathYear, distributionCalendarYear: 2025 },
      paidAfterDeath,
      'default25Percent',
    ],
  ])('%s', (_, changes, automaticWaiver, reason) => {
    // A refused waiver leaves 25 % of 600; a granted one brings the rate to 0.
    const tax = reason === 'default25Percent' ? 150 : 0;
    expect(excise(changes, { automaticWaiver })).toMatchObject({ reason, tax });
  });
});

test('obligations that differ in plan, year or due year have different ids', () => {
  // The third id differs from the first only by its `-due-2027` part.
  const ids = [
    rmdShortfallObligationId(ownIras, 2026),
    rmdShortfallObligationId(ownIras, 2027),
    rmdShortfallObligationId(ownIras, 2026, 2027),
    rmdShortfallObligationId(inherited, 2026),
  ];
  expect(new Set(ids).size).toBe(ids.length);
  // A copied plan must give the same id, or relief that was stored under it would no longer find
  // its obligation.
  expect(rmdShortfallObligationId({ ...ownIras }, 2026)).toBe(ids[0]);
});
