/*
 * Exercises `buildAnnualStateHouseholdFacts` on one couple in 2024. The tests vary three sources,
 * namely the facts stored in the plan, the projection's people, streams and railroad benefits, and
 * the federal return, and check which one wins where they overlap. Most expectations use
 * `toStrictEqual`, so a member that should be absent because its value is unknown fails a test if
 * it appears, even as undefined.
 */
import { describe, expect, test } from 'vitest';
import {
  buildAnnualStateHouseholdFacts,
  type ProjectedHouseholdYear,
} from './annualStateHouseholdFacts.ts';
import { coupleWithStateFacts } from './testing/coupleWithStateFacts.ts';

/**
 * The base that the tests spread and override. It omits `railroadBenefits`, which means unknown
 * rather than none, and `claimantPersonIds`, which means that the whole household files.
 */
const year: ProjectedHouseholdYear = {
  plan: coupleWithStateFacts(),
  taxYear: 2024,
  filingStatus: 'marriedFilingJointly',
  federal: {
    agi: 90_000,
    deductionUsed: 35_000,
    seniorDeduction: 6_000,
    taxableIncome: 49_000,
    taxableSocialSecurity: 17_000,
    taxExemptInterest: 800,
  },
  socialSecurityStreams: [
    { personId: 'ann', streamId: 'ss', source: 'own-retirement', annualAmount: 20_000 },
  ],
};

// The wages map names only ann, so ben gets 0. Ages are those at the end of the year: ann turns 65
// on December 31 and counts towards `age65EligibleCount`, while ben, born a day later, is a month
// short. No railroad totals appear among the household facts, because the benefits are unknown.
test('a year without stored facts has those of the projection and the federal return', () => {
  const wagesByPerson = new Map([['ann', 5_000]]);
  expect(buildAnnualStateHouseholdFacts({ ...year, wagesByPerson })).toStrictEqual({
    householdFacts: {
      claimantPersonIds: ['ann', 'ben'],
      claimantDatesOfBirth: ['1959-12-31', '1960-01-01'],
      ownerStateTaxFacts: [
        { ownerPersonId: 'ann', wages: 5_000, recipientAgeYears: 65 },
        { ownerPersonId: 'ben', wages: 0, recipientAgeYears: 64 + 11 / 12 },
      ],
      age65EligibleCount: 1,
      stateFilingStatus: 'marriedFilingJointly',
      federalAgi: 90_000,
      federalTaxableIncome: 49_000,
      federalDeductionUsed: 35_000,
      federalSeniorDeduction: 6_000,
      householdGrossSocialSecurity: 20_000,
      federallyIncludedSocialSecurity: 17_000,
      interestExcludedFromFederalAgi: 800,
      utahSection59_10_114Additions: 0,
      recipientSocialSecurity: [
        { ownerPersonId: 'ann', grossSocialSecurity: 20_000, grossRailroadTier1: 0 },
      ],
    },
    recipientSocialSecurity: [
      { ownerPersonId: 'ann', grossSocialSecurity: 20_000, grossRailroadTier1: 0 },
    ],
    warnings: [
      'Per-recipient federally included Social Security is unknown; household inclusion was not proportionally allocated.',
    ],
  });
});

// The filing status comes from the input and not from the couple's plan; a status stored for the
// same year takes precedence over it.
test('a widow files as on the federal return, unless a state status is stored', () => {
  const widow = { ...year, filingStatus: 'single', claimantPersonIds: ['ben'] } as const;
  expect(buildAnnualStateHouseholdFacts(widow).householdFacts.stateFilingStatus).toBe('single');
  const plan = coupleWithStateFacts({
    householdYearFacts: [{ year: 2024, stateFilingStatus: 'headOfHousehold' }],
  });
  expect(buildAnnualStateHouseholdFacts({ ...widow, plan }).householdFacts.stateFilingStatus).toBe(
    'headOfHousehold',
  );
});

// The stream of ann pays 0 and she is no claimant, so it is filtered out before the recipients are
// worked out. The stored split accounts for the return's whole 17,000 of taxable benefits and
// comes back unchanged, without a warning.
test('a survivor is the only recipient, though the dead still have a stream', () => {
  const benefits = { ownerPersonId: 'ben', grossSocialSecurity: 20_000, grossRailroadTier1: 0 };
  const included = { federallyIncludedSocialSecurity: 17_000, federallyIncludedRailroadTier1: 0 };
  const plan = coupleWithStateFacts({
    householdYearFacts: [{ year: 2024, recipientSocialSecurity: [{ ...benefits, ...included }] }],
  });
  const facts = buildAnnualStateHouseholdFacts({
    ...year,
    plan,
    claimantPersonIds: ['ben'],
    railroadBenefits: [],
    socialSecurityStreams: [
      { personId: 'ann', streamId: 'ss', source: 'none', annualAmount: 0 },
      { personId: 'ben', streamId: 'ss-2', source: 'survivor', annualAmount: 20_000 },
    ],
  });
  expect(facts.recipientSocialSecurity).toStrictEqual([{ ...benefits, ...included }]);
  expect(facts.warnings).toStrictEqual([]);
});

test('stored facts stand beside the projected ones, and only for those who claim', () => {
  const plan = coupleWithStateFacts({
    householdYearFacts: [
      {
        year: 2024,
        utahSection59_10_114Additions: 300,
        claimantDatesOfBirth: ['1950-01-01'],
        interestExcludedFromFederalAgi: 1,
        railroadRetirementActBenefitsPaid: 7_000,
        ownerStateTaxFacts: [
          { ownerPersonId: 'ann', remainingScIncome: 10 },
          { ownerPersonId: 'ben', remainingScIncome: 20 },
        ],
      },
    ],
  });
  const { householdFacts, warnings } = buildAnnualStateHouseholdFacts({
    ...year,
    plan,
    claimantPersonIds: ['ben', 'cat'],
  });
  // The stored interest of 1 gives way to the federal return's 800, because the figures of the
  // return are written last. The stored 7,000 of railroad benefits stays, since the projection's
  // benefits are undefined and so replace nothing.
  expect(householdFacts).toMatchObject({
    utahSection59_10_114Additions: 300,
    claimantDatesOfBirth: ['1950-01-01'],
    interestExcludedFromFederalAgi: 800,
    railroadRetirementActBenefitsPaid: 7_000,
  });
  // The facts of ann drop out with her claim, and cat, who is not in the household, gets a warning
  // but no entry. Without a wages map, ben has no `wages` member at all, not a 0.
  expect(householdFacts.ownerStateTaxFacts).toStrictEqual([
    { ownerPersonId: 'ben', remainingScIncome: 20, recipientAgeYears: 64 + 11 / 12 },
  ]);
  expect(warnings).toContain('Unknown state-return claimant cat.');
});

describe('railroad benefits', () => {
  // The tier 1 benefit leaves `federallyIncludedAmount` out, which makes its taxable part unknown;
  // a case that needs the amount adds it.
  const tier1 = { ownerPersonId: 'ben', kind: 'tier1', grossAmount: 9_000 } as const;
  const tier2 = { ...tier1, kind: 'tier2', federallyIncludedAmount: 9_000 } as const;
  // Present whenever a list of railroad benefits is given, even an empty one. The 17,000 is the
  // return's taxable Social Security, which replaces the 0 set with the railroad totals.
  const known = {
    socialSecurityIncludedInUtahTaxableIncome: 17_000,
    railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome: 0,
  };

  // With both tiers known, 7,000 + 9,000 gives 16,000 included, of which 7,000 is tier 1. A single
  // unknown amount removes both included totals instead of counting as 0, while the gross 18,000
  // remains. An empty list has nothing unknown, so its totals are true zeros.
  test.each([
    [
      'none',
      [],
      {
        householdGrossRailroadBenefits: 0,
        railroadRetirementActBenefitsPaid: 0,
        railroadRetirementActBenefitsIncludedInFederalAgi: 0,
        federallyIncludedRailroadTier1: 0,
      },
    ],
    [
      'of both tiers',
      [{ ...tier1, federallyIncludedAmount: 7_000 }, tier2],
      {
        householdGrossRailroadBenefits: 18_000,
        railroadRetirementActBenefitsPaid: 18_000,
        railroadRetirementActBenefitsIncludedInFederalAgi: 16_000,
        federallyIncludedRailroadTier1: 7_000,
      },
    ],
    [
      'included to an unknown part',
      [tier1, tier2],
      { householdGrossRailroadBenefits: 18_000, railroadRetirementActBenefitsPaid: 18_000 },
    ],
  ])('%s', (_, railroadBenefits, totals) => {
    const { householdFacts } = buildAnnualStateHouseholdFacts({ ...year, railroadBenefits });
    // Picks the members by name, so that an unexpected railroad or Utah total fails the comparison
    // too.
    const members = Object.entries(householdFacts).filter(([name]) => /railroad|Utah/i.test(name));
    expect(Object.fromEntries(members)).toStrictEqual({
      ...known,
      utahSection59_10_114Additions: 0,
      ...totals,
    });
  });
});
