import { expect, it } from 'vitest';
import { stateTaxYearHouseholdFactsSchema } from './householdYearFacts.ts';

const parse = (facts: object) =>
  stateTaxYearHouseholdFactsSchema.safeParse({ year: 2026, ...facts });

it.each<[given: object, kept: object]>([
  [{}, {}],
  [{ exemptionDependentCount: 0, connecticutAgi: -1200.5 }, {}],
  [{ claimedAsDependent: false, claimantDatesOfBirth: [] }, {}],
  [{ utahCreditApportionment: 1 }, {}],
  [{ federalExemptionCount: { known: true, value: 0 } }, {}],
  [
    { federalExemptionCount: { known: false, value: 3 } },
    { federalExemptionCount: { known: false } },
  ],
])('of %j nothing is added, and only what has no meaning dropped', (given, kept) => {
  expect(parse(given).data).toEqual({ year: 2026, ...given, ...kept });
});

it.each([
  { federalExemptionCount: { known: true } },
  { federalExemptionCount: 2 },
  { exemptionDependentCount: 1.5 },
  { utahCreditApportionment: 1.0001 },
  { connecticutAgi: null },
  { recipientSocialSecurity: [{ ownerPersonId: 'ann', grossSocialSecurity: 20_000 }] },
  { kansasAgi: 1 },
])('refuses %j', (facts) => {
  expect(parse(facts).success).toBe(false);
});
