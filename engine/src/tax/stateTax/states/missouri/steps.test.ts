/*
 * Checks the amount that Missouri deducts from retirement income and the warnings that come with
 * it. The cases vary who has pensions and what is known about Social Security, because these
 * decide which offset a public pension gets.
 */
import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

/**
 * At 60,000 the pension lies above the public cap, so the cap shows in the result: 49,824 less
 * 12,000 of Social Security gives 37,824.
 */
const teacher = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({ sourceKind: 'stateLocalPublic', federallyIncludedAmount: 60_000, ...facts });
/**
 * Belongs to the spouse, so adding it makes a second owner and the household's Social Security is
 * no longer credited to one person.
 */
const ira = distribution({ ownerPersonId: 'ben', federallyIncludedAmount: 9_000 });

/**
 * An income of 90,000 is 58,000 above the joint limit and wipes out the private deduction. Cases
 * about private pensions therefore set a lower income.
 */
const couple: StateHouseholdFacts = {
  stateFilingStatus: 'marriedFilingJointly',
  missouriIncome: 90_000,
  federallyIncludedSocialSecurity: 12_000,
};
const received = (ownerPersonId: string, grossSocialSecurity: number) => ({
  ownerPersonId,
  grossSocialSecurity,
  grossRailroadTier1: 0,
});
const undivided = 'mo-public-ss-offset-unknown';

// In 2026, RSMo 143.124 deducts up to 49,824 of public pensions, less the person's own Social
// Security deduction, and up to 6,000 of private ones, less a couple's income above 32,000.
test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, (number | string)[]]>([
  ['a public pension less Social Security', [teacher()], couple, [37_824]],
  [
    'less what was allocated to it',
    [teacher({ taxableSocialSecurityAllocated: 2_000 }), ira],
    couple,
    [47_824],
  ],
  [
    'in full where only the spouse has benefits',
    [teacher()],
    { ...couple, recipientSocialSecurity: [received('ben', 20_000)] },
    [49_824],
  ],
  [
    'not while nobody divided the benefits',
    [teacher()],
    { ...couple, recipientSocialSecurity: [received('ann', 10_000), received('ben', 30_000)] },
    [0, undivided],
  ],
  [
    'in full where nobody has benefits',
    [teacher(), ira],
    { ...couple, federallyIncludedSocialSecurity: 0 },
    [49_824],
  ],
  ['private pensions at a low income', [ira], { ...couple, missouriIncome: 32_000 }, [6_000]],
  [
    'each person’s less the whole excess',
    [ira, { ...ira, ownerPersonId: 'ann' }],
    { ...couple, missouriIncome: 36_000 },
    [4_000],
  ],
  ['no private pension at an unknown income', [ira], {}, [0, 'mo-retirement-facts-incomplete']],
  [
    'military pay and railroad benefits in full',
    [
      teacher({ sourceKind: 'militaryRetirement' }),
      teacher({ sourceKind: 'railroadTier1', federallyIncludedAmount: 5_000 }),
    ],
    couple,
    [65_000],
  ],
])('Missouri deducts %s', (_, rows, facts, expected) => {
  // At an income of 36,000 each spouse's 6,000 loses the full excess of 4,000, so the couple
  // deducts twice 2,000.
  expect(retirementRelief(recordOf('MO'), rows, facts)).toStrictEqual(expected);
});
