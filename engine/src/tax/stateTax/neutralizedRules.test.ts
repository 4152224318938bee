/*
 * Checks that giving both retirement rules the kind `none` really switches off the relief in
 * states that compute it by steps of their own. Each state is measured twice with the same three
 * rows, first under its law and then neutralized.
 */
import { expect, test } from 'vitest';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { recordOf, retirementRelief } from './testing/retirementRelief.ts';
import { distribution } from './testing/stateTaxYear.ts';

const single: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  federalAgi: 40_000,
  federallyIncludedSocialSecurity: 0,
  householdGrossSocialSecurity: 0,
  householdGrossRailroadBenefits: 0,
  missouriIncome: 20_000,
};
/**
 * The rows add up to 10,000. A relief of 6,000 matches the first and third rows, 5,000 + 1,000;
 * neutralized, only the third may remain.
 */
const rows = [
  distribution({
    sourceKind: 'stateLocalPublic',
    planSystemCode: 'KPERS',
    planJurisdiction: 'LA',
    publicPlanContributory: true,
    priorTaxState: 'MA',
    federallyIncludedAmount: 5_000,
  }),
  distribution({
    federallyIncludedAmount: 4_000,
    ageAtDistributionYears: 70,
    knownPreviouslyTaxedBasis: 0,
  }),
  distribution({ sourceKind: 'railroadTier1', federallyIncludedAmount: 1_000 }),
];

// The difference between the two reliefs shows what the state's law is worth.
test.each([
  ['AR', 7_000],
  ['CO', 10_000],
  ['DE', 10_000],
  ['IA', 10_000],
  ['KS', 6_000],
  ['LA', 10_000],
  ['MA', 6_000],
  ['MD', 6_000],
  ['MO', 10_000],
])('%s relieves %d by its law, and without it railroad benefits alone', (code, relief) => {
  const record = recordOf(code);
  const none = { kind: 'none' } as const;
  expect(retirementRelief(record, rows, single)).toStrictEqual([relief]);
  expect(
    retirementRelief({ ...record, retirementPrivate: none, retirementPublic: none }, rows, single),
  ).toStrictEqual([1_000]);
});
