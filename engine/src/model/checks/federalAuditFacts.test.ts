/*
 * Tests how tax facts in a plan are matched to its people and accounts: pools of inherited Roth
 * money, yearly deferrals to employer plans and the elections of a surviving spouse. Faulty
 * entries stand next to valid ones, so the expected lists also show which entries stay silent and
 * in which order the issues arise.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/**
 * The year in `asOf`, 2026, is the upper limit for the contribution years in the last test.
 */
const provenance = { source: 'Ann', asOf: '2026-02-01' };
/**
 * The pools and election years below are measured against the death year 2020.
 */
const inherited = {
  decedentId: 'mother',
  ownerDeathYear: 2020,
  decedentHadStartedRmds: false,
  beneficiary: {
    beneficiaryClass: 'designated-individual',
    beneficiaryBirthYear: 1964,
    edbCategory: 'surviving-spouse',
    soleBeneficiary: true,
    provenance,
  },
};

it('wants an inherited Roth account behind each pool, and one pool for it', () => {
  const pool = {
    beneficiaryPersonId: 'ann',
    decedentId: 'mother',
    firstRothContributionTaxYear: 2020,
    remainingRegularContributionBasis: 'unknown',
    conversionLayers: 'unknown',
    priorDistributionsConsumedAmount: 0,
    provenance,
  };
  const layer = (conversionTaxYear: number) => ({
    conversionTaxYear,
    remainingAmount: 0,
    taxableAmount: 0,
  });
  // Row 0 is valid, as its first contribution year equals the death year. Rows 1 and 2 repeat its
  // pair of beneficiary and decedent, and each adds a fault of its own: 2021 is after 2020, and
  // 2019 occurs twice. Ben is in the household but has no matching account, while Eve lacks both.
  const pools = [
    pool,
    { ...pool, firstRothContributionTaxYear: 2021 },
    { ...pool, conversionLayers: [layer(2018), layer(2019), layer(2019)] },
    { ...pool, beneficiaryPersonId: 'ben' },
    { ...pool, beneficiaryPersonId: 'eve' },
  ];
  const repeated =
    'inheritedRothTaxCharacterPools must be unique by (beneficiaryPersonId, decedentId)';
  const unmatched =
    'inheritedRothTaxCharacterPools entry requires a matching inherited Roth account for the beneficiary and decedentId';
  expect(
    issuesOf({ accounts: { roth: { inherited } }, inheritedRothTaxCharacterPools: pools }),
  ).toEqual(
    [
      `1: ${repeated}`,
      '1.firstRothContributionTaxYear: firstRothContributionTaxYear cannot be after the decedent ownerDeathYear',
      `2: ${repeated}`,
      '2.conversionLayers: conversionLayers must not duplicate conversionTaxYear',
      `3: ${unmatched}`,
      '4.beneficiaryPersonId: beneficiaryPersonId must reference a household person',
      `4: ${unmatched}`,
    ].map((issue) => `inheritedRothTaxCharacterPools.${issue}`),
  );
});

it('wants an employer account behind each year of deferrals, and one row for the year', () => {
  const row = (ownerPersonId: string, employerPlanId: string, contributionYear = 2025) => ({
    ownerPersonId,
    employerPlanId,
    contributionYear,
    totalElectiveDeferrals: 0,
    designatedRothElectiveDeferrals: 0,
    asOf: `${contributionYear}-12-31`,
    provenance: { source: 'W-2' },
  });
  // The id `left` sits on an account that is not an employer account. That is an issue in itself,
  // and it also leaves the deferral row for `left` without a match.
  const accounts = {
    ira: { employerPlanId: 'left' },
    roth: { kind: 'employer', employerPlanId: 'acme' },
  };
  // Row 1 differs from row 0 by its year alone and passes, while row 2 repeats all three parts of
  // the key.
  const employerElectiveDeferralHistory = [
    row('ann', 'acme'),
    row('ann', 'acme', 2024),
    row('ann', 'acme'),
    row('ann', 'left'),
    row('eve', 'acme'),
  ];
  const unresolved =
    'employerPlanId must resolve to at least one employer account owned by ownerPersonId';
  expect(issuesOf({ accounts, employerElectiveDeferralHistory })).toEqual([
    'accounts.3.employerPlanId: employerPlanId is valid only on employer-plan accounts',
    'employerElectiveDeferralHistory.2: employerElectiveDeferralHistory must be unique by (ownerPersonId, employerPlanId, contributionYear)',
    `employerElectiveDeferralHistory.3.employerPlanId: ${unresolved}`,
    'employerElectiveDeferralHistory.4.ownerPersonId: ownerPersonId must reference a household person',
    `employerElectiveDeferralHistory.4.employerPlanId: ${unresolved}`,
  ]);
});

// Both ends are inclusive: 2020 equals the death year and 2026 the year of the record, and neither
// is refused. One year further out on each side, 2019 and 2027, gives an issue.
it.each<[facts: JsonRecord, issues: string[]]>([
  [{ nonRolloverContributionYears: [2020, 2026], affirmativeElectionYear: 2020 }, []],
  [
    { nonRolloverContributionYears: [2019, 2027], affirmativeElectionYear: 2019 },
    [
      'nonRolloverContributionYears.0: nonRolloverContributionYears cannot precede ownerDeathYear',
      'nonRolloverContributionYears.1: nonRolloverContributionYears cannot be after provenance.asOf year',
      'affirmativeElectionYear: affirmativeElectionYear cannot precede ownerDeathYear',
    ],
  ],
  [
    { nonRolloverContributionYears: [2027], provenance: { source: 'Ann', asOf: '' } },
    [
      'provenance.asOf: provenance.asOf must be an ISO date (YYYY-MM-DD)',
      'provenance.asOf: provenance.asOf must be a real calendar date (YYYY-MM-DD)',
    ],
  ],
  [{ nonRolloverContributionYears: [], affirmativeElectionYear: null }, []],
])('a surviving spouse who tells %j', (facts, issues) => {
  // Spreading the facts last lets a row replace the default `provenance`.
  const beneficiary = { spousalElectionFacts: { provenance, ...facts } };
  const ira = {
    inherited: { ...inherited, beneficiary: { ...inherited.beneficiary, ...beneficiary } },
  };
  const path = 'accounts.3.inherited.beneficiary.spousalElectionFacts';
  expect(issuesOf({ accounts: { ira } })).toEqual(issues.map((issue) => `${path}.${issue}`));
});
