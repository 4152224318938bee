import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

const arkansas = recordOf('AR');
const pension = (federallyIncludedAmount: number) =>
  distribution({ sourceKind: 'ordinaryPrivatePension', federallyIncludedAmount });
const military = (federallyIncludedAmount: number) =>
  distribution({ sourceKind: 'militaryRetirement', federallyIncludedAmount });
const ira = (facts: Partial<RetirementDistributionFact>) =>
  distribution({ federallyIncludedAmount: 9_000, ...facts });

// Ark. Code § 26-51-307: 6,000 a person, which military pay uses up.
test.each([
  [
    'railroad benefits and military pay in full',
    [
      distribution({ sourceKind: 'railroadTier2', federallyIncludedAmount: 10_000 }),
      military(4_000),
      pension(9_000),
    ],
    [16_000],
  ],
  ['no pension on top of much military pay', [military(7_000), pension(5_000)], [7_000]],
  [
    'the cap for each recipient',
    [pension(9_000), { ...pension(9_000), ownerPersonId: 'ben' }],
    [12_000],
  ],
  ['an IRA paid all year from 59½', [ira({ minimumAgeAtDistributionYears: 59.5 })], [6_000]],
  ['not an IRA paid at 59', [ira({ ageAtDistributionYears: 59 })], [0]],
  ['an IRA paid early to the disabled', [ira({ recipientDisabled: true })], [6_000]],
  [
    'not an IRA paid at an age that nobody knows',
    [ira({ minimumAgeAtDistributionYears: 58.9 })],
    [0, 'ar-ira-age-unknown'],
  ],
  [
    'not a pension of unknown source, unless it paid nothing',
    [ira({ sourceKind: 'unknownPublic' }), distribution({ sourceKind: 'unknownPrivate' })],
    [0, 'ar-retirement-source-unknown'],
  ],
])('Arkansas exempts %s', (_, rows, expected) => {
  expect(retirementRelief(arkansas, rows)).toStrictEqual(expected);
});
