import { expect, it } from 'vitest';
import { pensionStateEligibilitySchema } from './pensionStateEligibility.ts';

it('keeps what is not known of a pension apart from what is not so', () => {
  expect(pensionStateEligibilitySchema.parse({})).toEqual({});
  const known = {
    survivorSpouse: false,
    knownPreviouslyTaxedBasis: 0,
    priorTaxState: 'nj',
    earlyDistributionDisqualifier: 'false',
  };
  expect(pensionStateEligibilitySchema.parse(known)).toEqual(known);
});

it.each([
  { earlyDistributionDisqualifier: false },
  { planJurisdiction: 'NJY' },
  { survivorSpouse: null },
  { planSystem: 'CSRS' },
])('refuses %j', (facts) => {
  expect(pensionStateEligibilitySchema.safeParse(facts).success).toBe(false);
});
