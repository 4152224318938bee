/*
 * Changes accounts of the sample plan and compares the complete list of issues with the expected
 * one. The table covers households of two, mostly pairing a refused combination of members with a
 * similar one that passes. The index in an expected path is the account's position in the sample,
 * from `savings` at 0 to `home` at 8. A separate test covers a household of one, where the
 * positions shift because accounts are removed.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/**
 * The last member lists the issues in the order in which they must appear. An empty list means
 * that the change is accepted.
 */
type Case = [what: string, accounts: JsonRecord, issues: string[]];

/**
 * The rules for basis and rollover only ask whether an account has this member, so the year and
 * the flag do not influence the outcome.
 */
const inherited = { ownerDeathYear: 2020, decedentHadStartedRmds: true };
/**
 * Its presence alone is what requires the home to be a primary residence.
 */
const hecm = { openYear: 2026, growthRatePct: 7, drawPolicy: 'lastResort' };
/**
 * One phase is enough to make a joint account name a person. An empty schedule is not, as the case
 * with the `brokerage` account shows.
 */
const contributionSchedule = [{ annualAmount: 1000 }];
/**
 * Satisfies the rule that an election needs an offer, so that the rollover cases can fail for
 * their target alone.
 */
const offer = { amount: 200_000, electionYear: 2028 };
/**
 * Builds the change for one account whose only variable part is the two years. Equal years such as
 * 2030 and 2030 are refused, while 2030 and 2031 are the shortest glidepath that passes.
 */
const linear = (startYear: number, endYear: number) => ({
  allocation: { mode: 'linear', from: { cash: 100 }, to: { bonds: 100 }, startYear, endYear },
});

// Some cases break two rules at once to show which issues appear together. An inherited employer
// plan with basis gets only the issue about employer plans, because that test comes first. A
// pension without an offer that rolls over into someone else's IRA gets both issues, because the
// missing offer does not end the check. The three generated cases reach one message by different
// ways: `nowhere` is no account, `roth` has the wrong type, and `ira` is inherited although its
// owner is right.
it.each<Case>([
  [
    'shares that vest all at once, on no day',
    { shares: { vestDate: null } },
    ['accounts.2.vestDate: cliff-vesting equity compensation requires a vest date'],
  ],
  ['shares that have vested', { shares: { vestingMode: 'final', vestDate: null } }, []],
  [
    'accounts of nobody that cannot be joint',
    {
      ira: { ownerPersonId: null },
      roth: { ownerPersonId: null },
      hsa: { ownerPersonId: null },
      pension: { ownerPersonId: null },
      annuity: { ownerPersonId: null },
    },
    [
      'accounts.3.ownerPersonId: traditional accounts must have an individual owner',
      'accounts.4.ownerPersonId: roth accounts must have an individual owner',
      'accounts.5.ownerPersonId: hsa accounts must have an individual owner',
      'accounts.6.ownerPersonId: a pension must name its owner, the person who earned it',
      'accounts.7.ownerPersonId: an annuity must name its annuitant, the person whose age starts it and whose life it pays for',
    ],
  ],
  [
    'an unknown owner',
    { home: { ownerPersonId: 'eve' } },
    ['accounts.8.ownerPersonId: unknown person id "eve"'],
  ],
  [
    'joint contributions by nobody’s age',
    {
      savings: { contributionSchedule },
      brokerage: { contributionSchedule, contributionScheduleAgeOf: 'eve' },
    },
    [
      "accounts.0.contributionScheduleAgeOf: a joint account's contribution schedule must name the person whose age it follows",
      'accounts.1.contributionScheduleAgeOf: unknown person id "eve"',
    ],
  ],
  [
    'joint contributions by Ann’s age, and none',
    {
      savings: { contributionSchedule, contributionScheduleAgeOf: 'ann' },
      brokerage: { contributionSchedule: [] },
    },
    [],
  ],
  [
    'an owner’s contributions by the age of someone else',
    { shares: { contributionScheduleAgeOf: 'ann' } },
    [
      "accounts.2.contributionScheduleAgeOf: an account with an owner follows its owner's age: clear contributionScheduleAgeOf",
    ],
  ],
  [
    'an owner’s contributions by the age of nobody',
    { shares: { contributionScheduleAgeOf: 'eve' } },
    ['accounts.2.contributionScheduleAgeOf: unknown person id "eve"'],
  ],
  [
    'an annuity for the lives of a couple',
    { annuity: { payoutForm: { kind: 'jointSurvivor', survivorPct: 50 } } },
    [],
  ],
  ['after-tax money in an IRA', { ira: { nondeductibleBasis: 0 } }, []],
  [
    'after-tax money in an employer’s plan',
    { ira: { kind: 'employer', nondeductibleBasis: 0, inherited } },
    [
      'accounts.3.nondeductibleBasis: nondeductible (Form 8606) basis applies to traditional IRAs only',
    ],
  ],
  [
    'after-tax money in an inherited IRA',
    { ira: { nondeductibleBasis: 0, inherited } },
    [
      'accounts.3.nondeductibleBasis: nondeductible basis is not modeled on inherited IRAs (the beneficiary files a separate Form 8606)',
    ],
  ],
  [
    'medical costs to be withdrawn later, tax-free or not',
    { hsa: { reimburseLater: true } },
    [
      "accounts.5.reimburseLater: reimburse-later accumulation requires the 'capByMedicalExpenses' withdrawal treatment",
    ],
  ],
  [
    'medical costs to be withdrawn later',
    { hsa: { reimburseLater: true, withdrawalTreatment: 'capByMedicalExpenses' } },
    [],
  ],
  [
    'a home of unknown cost and use, written off and lent against',
    { home: { depreciationRecapture: 0, hecm } },
    [
      'accounts.8.depreciationRecapture: depreciation recapture requires a cost basis',
      'accounts.8.hecm: a HECM line of credit requires the home to be a primary residence',
    ],
  ],
  [
    'a home of known cost and use',
    { home: { depreciationRecapture: 0, hecm, costBasis: 0, primaryResidence: true } },
    [],
  ],
  [
    'a glidepath without a length',
    { ira: linear(2030, 2030), roth: linear(2030, 2031) },
    ['accounts.3.allocation.endYear: a linear glidepath must end after it starts'],
  ],
  [
    'a gift without a size',
    { home: { estateBeneficiary: { destination: 'charity' } } },
    ['accounts.8.estateBeneficiary.charityPct: a charity destination requires a charity percent'],
  ],
  [
    'a pension cashed in',
    {
      pension: { lumpSumOffer: offer, lumpSumElection: { rolloverAccountId: 'ira' } },
      ira: { ownerPersonId: 'ben' },
    },
    [],
  ],
  [
    'a pension cashed in without an offer, into the IRA of someone else',
    { pension: { lumpSumElection: { rolloverAccountId: 'ira' } } },
    [
      'accounts.6.lumpSumElection: a lump-sum election requires a lump-sum offer (amount and election year)',
      "accounts.6.lumpSumElection.rolloverAccountId: a pension lump sum rolls over only into an IRA or 401(k) of the person who earned it: choose one of Ben's own traditional accounts",
    ],
  ],
  ...['nowhere', 'roth', 'ira'].map(
    (rolloverAccountId): Case => [
      `a pension cashed in to ${rolloverAccountId === 'ira' ? 'an inherited IRA' : rolloverAccountId}`,
      {
        pension: { lumpSumOffer: offer, lumpSumElection: { rolloverAccountId } },
        ira: { ownerPersonId: 'ben', inherited },
      },
      [
        'accounts.6.lumpSumElection.rolloverAccountId: a pension lump sum must roll over into an existing traditional account you own (not an inherited IRA)',
      ],
    ],
  ),
])('%s', (_what, accounts, issues) => {
  // Compares whole lists, so an additional issue or a different order fails as well.
  expect(issuesOf({ accounts })).toEqual(issues);
});

// With one person left, a joint schedule and spending phases need not say whose age they follow,
// but a payout for two lives has no second life.
it('asks one person alone for nobody’s age, and lets no survivor be paid', () => {
  // Setting a member to `undefined` takes it out of the sample, here and in the accounts below.
  const household = { filingStatus: 'single', people: { ben: undefined } };
  // The pension belongs to Ben and would be refused for an unknown owner if it stayed. Without
  // `shares`, `hsa` and `pension`, the annuity moves from index 7 to index 4, which is the index
  // in the expected path.
  const accounts = {
    shares: undefined,
    hsa: undefined,
    pension: undefined,
    savings: { contributionSchedule },
    annuity: { payoutForm: { kind: 'jointSurvivor', survivorPct: 50 } },
  };
  // The phases are present but name nobody, and this must not add an issue.
  const expenses = { phases: [{ fromAge: 75, multiplier: 0.8 }], phasesAgeOf: undefined };
  expect(issuesOf({ household, accounts, expenses })).toEqual([
    'accounts.4.payoutForm: a joint-and-survivor annuity requires a two-person household',
  ]);
});
