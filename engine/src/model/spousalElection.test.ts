/*
 * Checks which facts about a spousal election the schema accepts and in what order it returns
 * them. Three samples must survive parsing unchanged: one with every member filled, one that
 * states there was nothing, and one with provenance alone. The refusals start from the full sample
 * and change one member each, so a failure can come only from that change.
 */
import { expect, it } from 'vitest';
import { spousalElectionFactsSchema } from './spousalElection.ts';

const provenance = { source: 'Ann', asOf: '2026-02-01' };
const all = {
  directSpouseNamedOnIra: 'verifiedYes',
  affirmativeElectionDate: '2025-03-01',
  nonRolloverContributionEvents: [
    { executionDate: '2025-04-01', observedAsOfDate: '2025-05-01', provenance },
  ],
  section402c2j4Inputs: {
    transaction: 'affirmativeTreatAsOwnElection',
    spouseBirthDate: '1950-01-01',
    decedentBirthDate: '1948-01-01',
    distributionYear: 2025,
    currentYearRmdReferenceBalance: 'unknown',
    actualPriorYearDistributions: [{ taxYear: 2024, amount: 0 }],
    actualPreElectionDistributionsCurrentYear: 0,
    currentDistributionOrRemainingInterest: 0,
    provenance,
  },
  preElectionDistributionMethod: 'tenYearRule',
  affirmativeElectionYear: 2025,
  nonRolloverContributionYears: [2025],
  lateElectionCatchUp: { requiredAmount: 10, distributedAmount: 10, completedOn: '2025-06-01' },
  section402c2j4: {
    status: 'applicable',
    distributionTaxYear: 2025,
    amountTreatedAsCurrentDistributionRmd: 0,
    amountActuallyDistributed: 0,
    factsAsOfDate: '2025-07-01',
    provenance,
  },
  provenance,
};
/**
 * Null and empty lists must come back as they are, because they say something other than a missing
 * member does.
 */
const none = {
  affirmativeElectionDate: null,
  nonRolloverContributionEvents: [],
  affirmativeElectionYear: null,
  nonRolloverContributionYears: [],
  lateElectionCatchUp: null,
  section402c2j4: { status: 'notApplicable', factsAsOfDate: '2025-07-01', provenance },
  provenance,
};

it.each([
  ['all', all],
  ['that there was none', none],
  ['nothing', { provenance }],
])('keeps facts that tell %s, in their order', (_what, facts) => {
  // Only the top-level keys are reversed; nested objects keep their order.
  const shuffled = Object.fromEntries(Object.entries(facts).reverse());
  // The comparison is between strings because `toEqual` ignores the order of keys. Moving a member
  // in the schema therefore breaks this test.
  expect(JSON.stringify(spousalElectionFactsSchema.parse(shuffled))).toBe(JSON.stringify(facts));
});

// In turn: an unknown key, a required member set to undefined, a status that allows no provenance,
// a day that does not exist, a catch-up without `distributedAmount`, and a year in place of a
// date.
it.each([
  { note: '' },
  { provenance: undefined },
  { section402c2j4: { status: 'unknown', provenance } },
  { section402c2j4: { ...none.section402c2j4, factsAsOfDate: '2025-02-30' } },
  { lateElectionCatchUp: { requiredAmount: 10 } },
  { affirmativeElectionDate: '2025' },
])('refuses %j', (changes) => {
  expect(spousalElectionFactsSchema.safeParse({ ...all, ...changes }).success).toBe(false);
});
