/*
 * Times how one year's state facts are looked up and derived, for two plans of a two-person
 * household: `withoutFacts` stores nothing, while `plan` stores household, HSA and IRA rows for
 * each of 40 years. Plans, projections and distributions are built once when the module loads, so
 * an entry of `benches` spends its time on the calls it names. The entries share the counter
 * behind `nextYear`, and so consecutive calls ask for different years.
 */
import { createEmptyPlan } from '../model/emptyPlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { buildAnnualStateHouseholdFacts } from './annualStateHouseholdFacts.ts';
import { hsaAccountYearFactsForYear, njIraOwnerPoolsForYear } from './hsaAndNjIraYearFacts.ts';
import { retirementDistributionFactsForYear } from './retirementDistributionFacts.ts';
import { householdFactsForYear } from './stateHouseholdFacts.ts';

/**
 * 2026 to 2065. `nextYear` must stay within these years, or the lookups in `plan` would find no
 * rows.
 */
const years = Array.from({ length: 40 }, (_, offset) => 2026 + offset);
const provenance = { source: 'Return', asOf: '2026-04-15' };

/**
 * The fixed id and clock give the same plan in each run. The rows below name `ann` as owner, so
 * the id must match.
 */
const empty = createEmptyPlan({ newId: () => 'ann', now: () => new Date(0) });
const [ann] = empty.household.people;
/**
 * Ben is a copy of Ann except for the id, so both have the same date of birth.
 */
const people: Plan['household']['people'] = ann === undefined ? [] : [ann, { ...ann, id: 'ben' }];
const withoutFacts: Plan = { ...empty, household: { ...empty.household, people } };
const plan: Plan = {
  ...withoutFacts,
  stateTaxFacts: {
    householdYearFacts: years.map((year) => ({
      year,
      exemptionTaxpayerCount: 2,
      exemptionDependentCount: 0,
      connecticutAgi: 90_000,
      utahCreditElection: 'auto',
    })),
    hsaYearEvidence: years.map((taxYear) => ({
      taxYear,
      accountId: 'hsa',
      ownerPersonId: 'ann',
      state: 'NJ',
      federalHsaDeduction: 4_000,
      interest: 50,
      provenance,
    })),
    iraBasisYearEvidence: years.flatMap((taxYear) =>
      ['ira-1', 'ira-2'].map((accountId) => ({
        taxYear,
        accountId,
        ownerPersonId: 'ann',
        state: 'NJ',
        yearEndAccountValue: 200_000,
        distributionsDuringYear: 10_000,
        postYearContributionsThroughFilingDeadline: 0,
        unrecoveredStateBasis: 5_000,
        annualDistributionsComplete: true,
        provenance,
      })),
    ),
  },
};

const projectedHsa = [{ accountId: 'hsa', ownerPersonId: 'ann', federalHsaDeduction: 4_300 }];
/**
 * The account in the id keeps the four events apart, since events with equal ids would collapse
 * into one. No eligibility is given and the owner is the payee, so the cause becomes `unknown`.
 */
const distributions = ['ira-1', 'ira-2', 'roth', '401k'].map((accountId) => ({
  eventId: `voluntary:2040:${accountId}`,
  accountId,
  sourceOwnerPersonId: 'ann',
  recipientPersonId: 'ann',
  source: 'ira' as const,
  federallyIncludedAmount: 12_000,
}));

/**
 * Raised before use: the first call gives 2027, and 2026 comes with the 40th, when the remainder
 * returns to 0.
 */
let turn = 0;
function nextYear(): number {
  turn = (turn + 1) % years.length;
  return 2026 + turn;
}

export const benches = {
  'stored state facts of a funding candidate, none stored': () => {
    // Taken once, so that the three lookups concern the same year.
    const year = nextYear();
    householdFactsForYear(withoutFacts, year);
    njIraOwnerPoolsForYear(withoutFacts, year);
    return hsaAccountYearFactsForYear(withoutFacts, year, 'NJ', projectedHsa);
  },
  'stored household facts of a funding candidate': () => householdFactsForYear(plan, nextYear()),
  'HSA facts of a funding candidate': () =>
    hsaAccountYearFactsForYear(plan, nextYear(), 'NJ', projectedHsa),
  'New Jersey IRA pools of a funding candidate': () => njIraOwnerPoolsForYear(plan, nextYear()),
  'state facts of four distributions of a funding candidate': () =>
    retirementDistributionFactsForYear(plan, nextYear(), distributions),
  'state household facts of a full tax result': () =>
    buildAnnualStateHouseholdFacts({
      plan,
      taxYear: nextYear(),
      filingStatus: 'marriedFilingJointly',
      federal: {
        agi: 90_000,
        deductionUsed: 35_000,
        taxableIncome: 55_000,
        taxableSocialSecurity: 20_000,
        taxExemptInterest: 0,
      },
      socialSecurityStreams: [
        { personId: 'ann', streamId: 'ss', source: 'own-retirement', annualAmount: 30_000 },
      ],
      railroadBenefits: [],
      wagesByPerson: new Map(),
    }),
};
