/*
 * Checks how the schema for a year's state tax facts treats what it is given. One test passes a
 * full set of facts through with its members reversed, one shows which input comes back unchanged
 * or trimmed, and one lists input that must be refused. The last two go through `parse`, which
 * supplies the required year, so that a row needs to name only the facts it is about.
 */
import { expect, it } from 'vitest';
import { stateTaxYearHouseholdFactsSchema } from './householdYearFacts.ts';

/**
 * The year comes first and the facts are spread over it, so facts with a `year` of their own keep
 * it. `safeParse` returns a failure as a result instead of throwing, which lets one helper serve
 * accepted and refused input alike.
 */
const parse = (facts: object) =>
  stateTaxYearHouseholdFactsSchema.safeParse({ year: 2026, ...facts });

it('keeps every line of every worksheet, also those that no rule reads', () => {
  // The members stand in the order of the schema, and the last test line depends on that. A new
  // member of the schema belongs here at the same position. The amounts numbered from 1 to 20
  // differ from one another, so a value that landed under another name would show.
  const facts = {
    year: 2026,
    stateFilingStatus: 'headOfHousehold',
    exemptionTaxpayerCount: 1,
    exemptionDependentCount: 2,
    age65EligibleCount: 1,
    section63fQualificationCount: 1,
    federalExemptionCount: { known: true, value: 0 },
    zeroFederalExemptionReason: 'irc151d2',
    survivingSpouseQualification: { deathYear: 2025, remarried: false },
    utahCreditElection: 'larger',
    connecticutAgi: 1,
    missouriIncome: 2,
    oregonHouseholdIncome: 3,
    montanaNetTaxableLtcg: 4,
    wisconsinIncomeForStandardDeduction: 5,
    vermontUsObligationAdjustment: 6,
    vermontRetirementElection: 'civilService',
    claimedAsDependent: false,
    claimantDatesOfBirth: ['1960-02-29'],
    southCarolinaAgi: 7,
    iowaAlternateTaxFactsComplete: true,
    iowaAlternateTaxEligible: true,
    stateBaseFactsComplete: true,
    idahoSpouseOwnershipComplete: true,
    taxpayerEligibility: [
      { personId: 'ann', blind: true, claimedAsDependent: false, exemptionEligible: true },
    ],
    oregonCreditClaimantPersonId: 'ann',
    arkansasRetirementElections: [{ ownerPersonId: 'ann', election: 'ordinary' }],
    recipientSocialSecurity: [
      {
        ownerPersonId: 'ann',
        grossSocialSecurity: 20_000,
        federallyIncludedSocialSecurity: 17_000,
        grossRailroadTier1: 0,
        federallyIncludedRailroadTier1: 0,
      },
    ],
    interestExcludedFromFederalAgi: 8,
    utahSection59_10_114Additions: 9,
    socialSecurityIncludedInUtahTaxableIncome: 10,
    railroadRetirementActBenefitsPaid: 11,
    railroadRetirementActBenefitsIncludedInFederalAgi: 12,
    railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome: 13,
    utahCreditApportionment: 0.5,
    ownerStateTaxFacts: [
      {
        ownerPersonId: 'ann',
        remainingScIncome: 14,
        westVirginiaEligibleAge65OrDisabled: true,
        westVirginiaSurvivorEligible: false,
        westVirginiaRemainingFederalAgiIncome: 15,
        westVirginiaPriorNamedModifications: 16,
      },
    ],
    iowaTestNetIncome: 17,
    iowaCombinedSpouseTestNetIncome: 18,
    iowaSpouseTaxableIncome: 19,
    iowaSpouseNolCarryElection: false,
    iowaClaimedAsDependent: false,
    iowaClaimantTestNetIncome: 20,
    iowaClaimantJointThreshold: true,
    iowaSeniorForThreshold: true,
  };
  // Only the outer members are reversed; nested objects and arrays keep their order.
  const shuffled = Object.fromEntries(Object.entries(facts).reverse());
  // Zod builds its output in the order of the schema, not of the input. Comparing the JSON text
  // therefore checks the order as well as the values, which `toEqual` would not do.
  expect(JSON.stringify(parse(shuffled).data)).toBe(JSON.stringify(facts));
});

// `kept` names only what differs from `given` after parsing. In the last row an unknown count
// loses its `value` of 3; the other rows come back as they were, including a zero, a negative
// amount, `false` and an empty list.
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
  // Later spreads win, so `kept` replaces the member of the same name in `given`.
  expect(parse(given).data).toEqual({ year: 2026, ...given, ...kept });
});

// The rows are, in turn: a known count without its value, a bare number in place of the variant, a
// fractional count, a fraction above 1, null instead of absence, a Social Security row with
// amounts left out, and a name that the schema does not have.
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
