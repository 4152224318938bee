import { expect, test } from 'vitest';
import { recordOf, reliefAndWarnings, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { rhodeIslandSocialSecurityModification } from './steps.ts';

const config = { nonjointAgiLimit: 107_000, jointAgiLimit: 133_750, minAge: 67 };
const both = [
  { grossSocialSecurity: 30_000, ageYears: 68 },
  { grossSocialSecurity: 10_000, ageYears: 64 },
];
const couple = {
  includedSocialSecurity: 20_000,
  joint: true,
  config,
  federalAgi: 100_000,
  claimantAges: [68, 64],
  recipients: both,
};

test.each<[string, Partial<typeof couple> | object, number]>([
  ['the share of the one who is old enough', {}, 15_000],
  ['all of a single person’s', { joint: false, claimantAges: [68] }, 20_000],
  ['nothing at the income limit', { federalAgi: 133_750 }, 0],
  ['nothing before the age', { claimantAges: [66, 64] }, 0],
  ['all, where the law asks for no age', { config: { ...config, minAge: undefined } }, 20_000],
])('Social Security: %s', (_, facts, expected) => {
  const modification = rhodeIslandSocialSecurityModification({ ...couple, ...facts });
  expect(reliefAndWarnings(modification)).toEqual([expected]);
});

test('military pensions come off at any income, others below the limit', () => {
  const rows = [
    distribution({ sourceKind: 'militaryRetirement', federallyIncludedAmount: 30_000 }),
    distribution({ sourceKind: 'employerPlan', federallyIncludedAmount: 20_000 }),
    distribution({ federallyIncludedAmount: 10_000 }),
  ];
  const reliefAt = (federalAgi: number) => retirementRelief(recordOf('RI'), rows, { federalAgi });
  expect(reliefAt(106_999)).toEqual([50_000]);
  expect(reliefAt(107_000)).toEqual([30_000]);
});
