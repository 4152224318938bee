import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, reliefAndWarnings, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { WEST_VIRGINIA_EXEMPTIONS, WEST_VIRGINIA_SOCIAL_SECURITY } from './figures.ts';
import { westVirginiaExemptions, westVirginiaSocialSecuritySubtraction } from './steps.ts';

const pension = (planSystemCode: string, federallyIncludedAmount: number) =>
  distribution({ sourceKind: 'stateLocalPublic', planSystemCode, federallyIncludedAmount });
const federal = (planSystemCode: string, federallyIncludedAmount: number) =>
  distribution({ sourceKind: 'federalCivilService', planSystemCode, federallyIncludedAmount });
const owner = (facts: object): StateHouseholdFacts => ({
  ownerStateTaxFacts: [{ ownerPersonId: 'ann', ...facts }],
});
const aged = {
  westVirginiaEligibleAge65OrDisabled: true,
  westVirginiaRemainingFederalAgiIncome: 3_000,
  westVirginiaPriorNamedModifications: 6_000,
};

test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, (number | string)[]]>([
  [
    '2,000 of teachers’ and federal pensions together',
    [pension('WV-TEACHERS', 5_000), federal('CSRS', 3_000)],
    {},
    [2_000],
  ],
  ['police pensions whole', [pension('WV-POLICE-FIRE', 40_000)], {}, [40_000]],
  ['no unknown federal pension', [federal('OTHER', 3_000)], {}, [0, 'wv-public-unknown']],
  ['by age what the rest has left of 8,000', [], owner(aged), [2_000]],
  ['nothing by an unknown age', [], owner({}), [0, 'wv-c9-eligibility-unknown']],
])('West Virginia subtracts %s', (_, rows, facts, expected) => {
  expect(retirementRelief(recordOf('WV'), rows, facts)).toEqual(expected);
});

test('without the retirement rules only railroad benefits stay untaxed', () => {
  const none = { kind: 'none' } as const;
  const record = { ...recordOf('WV'), retirementPrivate: none, retirementPublic: none };
  const rows = [
    pension('WV-TEACHERS', 5_000),
    distribution({ sourceKind: 'railroadTier1', federallyIncludedAmount: 1_000 }),
  ];
  expect(retirementRelief(record, rows, owner(aged))).toEqual([1_000]);
});

type Exemptions = Parameters<typeof westVirginiaExemptions>[0];
const death = (deathYear: number, remarried = false) => ({
  survivingSpouse: { deathYear, remarried, taxYear: 2026 },
});

test.each<[string, Partial<Exemptions>, (number | string)[]]>([
  ['two', {}, [4_000]],
  [
    'of an unknown number',
    { federalExemptionCount: { known: false } },
    [0, 'wv-exemption-count-unknown'],
  ],
  [
    'of a dependent',
    {
      federalExemptionCount: { known: true, value: 0 },
      zeroFederalExemptionReason: 'irc151d2',
    },
    [500],
  ],
  ['two years after a death', death(2024), [6_000]],
  ['three years after it', death(2023), [4_000]],
  ['after remarrying', death(2025, true), [4_000]],
])('exemptions: %s', (_, changes, expected) => {
  const exemptions = westVirginiaExemptions({
    config: inYear(WEST_VIRGINIA_EXEMPTIONS, 2026),
    federalExemptionCount: { known: true, value: 2 },
    zeroFederalExemptionReason: undefined,
    survivingSpouse: undefined,
    ...changes,
  });
  expect(reliefAndWarnings(exemptions)).toEqual(expected);
});

test.each([
  [2024, 60_000, 3_500],
  [2024, 50_000, 10_000],
  [2026, 500_000, 10_000],
])('in %i an AGI of %i leaves %i of Social Security untaxed', (taxYear, federalAgi, expected) => {
  const subtraction = westVirginiaSocialSecuritySubtraction({
    federallyIncludedSocialSecurity: 10_000,
    config: inYear(WEST_VIRGINIA_SOCIAL_SECURITY, 2026),
    taxYear,
    filingStatus: 'single',
    federalAgi,
  });
  expect(subtraction).toBe(expected);
});
