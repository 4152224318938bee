import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { SOUTH_CAROLINA_SCIAD } from './figures.ts';
import { scSciadDeduction } from './steps.ts';

const remaining = (remainingScIncome: number, recipientAgeYears = 70): StateHouseholdFacts => ({
  ownerStateTaxFacts: [{ ownerPersonId: 'ann', recipientAgeYears, remainingScIncome }],
});
const ira = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({ federallyIncludedAmount: 5_000, ...facts });
const military = ira({ sourceKind: 'militaryRetirement', federallyIncludedAmount: 12_000 });

test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, (number | string)[]]>([
  ['3,000 before 65', [ira({ recipientAgeYears: 64 })], {}, [3_000]],
  ['retirement income, and the rest of 15,000 by age', [ira()], remaining(20_000), [15_000]],
  ['no more than the income that is left', [ira()], remaining(4_000), [9_000]],
  ['without that income only what is sure', [ira()], {}, [5_000, 'sc-age65-income-unknown']],
  ['military pay once', [ira(), military], remaining(20_000), [15_000]],
  [
    'a survivor’s income by the age of the deceased',
    [ira({ survivorSpouse: true, decedentAgeYears: 60 })],
    remaining(0),
    [3_000],
  ],
  [
    'nothing for two deceased ages',
    [
      ira({ survivorSpouse: true, decedentAgeYears: 60 }),
      ira({ survivorSpouse: true, decedentAgeYears: 66 }),
    ],
    remaining(0),
    [0, 'sc-survivor-decedent-age-unknown'],
  ],
  [
    'a Roth conversion though the rest may be early',
    [ira({ rothConversionAmount: 2_000, earlyDistributionDisqualifier: 'unknown' })],
    remaining(0),
    [2_000, 'sc-1170-premature-unknown'],
  ],
  ['by age without any distribution', [], remaining(20_000), [15_000]],
])('South Carolina deducts %s', (_, rows, facts, expected) => {
  expect(retirementRelief(recordOf('SC'), rows, facts)).toEqual(expected);
});

test('without the retirement rules nothing is left of it', () => {
  const none = { kind: 'none' } as const;
  const record = { ...recordOf('SC'), retirementPrivate: none, retirementPublic: none };
  const railroad = ira({ sourceKind: 'railroadTier1', federallyIncludedAmount: 1_000 });
  expect(retirementRelief(record, [ira(), railroad], remaining(20_000))).toEqual([1_000]);
});

test.each([
  [40_000, 15_000],
  [67_500, 7_500],
  [67_510, 7_500],
  [95_000, 0],
  [200_000, 0],
])('at an AGI of %i the income-adjusted deduction is %i', (federalAgi, deduction) => {
  const config = inYear(SOUTH_CAROLINA_SCIAD, 2026);
  expect(scSciadDeduction({ config, filingStatus: 'single', federalAgi }).deduction).toBe(
    deduction,
  );
});

test('the reduction is rounded down only where it is no whole multiple', () => {
  const config = inYear(SOUTH_CAROLINA_SCIAD, 2026);
  // 2,970 is 3.6 % of 82,500, and 3.6 % of 22,500 is exactly 810.
  const { deduction } = scSciadDeduction({
    config,
    filingStatus: 'headOfHousehold',
    federalAgi: 62_970,
  });
  expect(deduction).toBe(21_690);
});
