/*
 * Checks that the pension facts survive parsing unchanged, whether absent or given, and that
 * malformed ones are refused.
 */
import { expect, it } from 'vitest';
import { pensionStateEligibilitySchema } from './pensionStateEligibility.ts';

it('keeps what is not known of a pension apart from what is not so', () => {
  expect(pensionStateEligibilitySchema.parse({})).toEqual({});
  // Gives a value to every member of the schema, many of them false or 0, so that a parse that
  // dropped such values would fail.
  const known = {
    planSystemCode: 'KTRS',
    qualifiedPlanType: '401a',
    distributionCode: '7',
    survivorSpouse: false,
    deathOrDisabilitySurvivorUnder55: false,
    planJurisdiction: 'KY',
    railroadBenefitKind: 'tier2',
    distributionReason: 'ordinary',
    contributoryStatus: 'noncontributory',
    recipientDisabled: false,
    idahoEmploymentRequiresFederalReturn: false,
    earningsNotCoveredBySocialSecurity: true,
    decedentWouldQualify: false,
    decedentAgeYears: 54.5,
    survivorInsurableInterest: false,
    survivorIssuer: 'other',
    reciprocitySatisfied: false,
    knownPreviouslyTaxedBasis: 0,
    priorTaxState: 'nj',
    earlyDistributionDisqualifier: 'false',
    provenance: { source: 'Form 1099-R', asOf: '2026-01-31' },
  };
  expect(pensionStateEligibilitySchema.parse(known)).toEqual(known);
});

// In turn: a boolean where text is expected, a state code of three letters, null in place of
// leaving the member out, and a member that the schema does not have.
it.each([
  { earlyDistributionDisqualifier: false },
  { planJurisdiction: 'NJY' },
  { survivorSpouse: null },
  { planSystem: 'CSRS' },
])('refuses %j', (facts) => {
  expect(pensionStateEligibilitySchema.safeParse(facts).success).toBe(false);
});
