/*
 * Checks Maryland's pension exclusion through the state's record, above all how Social Security
 * and railroad benefits reduce the cap. Each case combines pension rows with household benefit
 * facts and expects one total, followed by any warning codes. Later cases put the exclusion beside
 * public-safety or military relief on the same pension, where the two together cannot exceed what
 * was paid.
 */
import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

/**
 * At 40,000 the pension lies just under the cap of 40,600, so an offset above 600 shows in the
 * result. Age 66 passes the minimum of 65.
 */
const pension = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({
    sourceKind: 'stateLocalPublic',
    federallyIncludedAmount: 40_000,
    recipientAgeYears: 66,
    ...facts,
  });
const ofBen = { ownerPersonId: 'ben' };
/**
 * With this code 16,000 comes off first; the cap less benefits adds 20,600, which makes 36,600. Of
 * a 20,000 pension only 4,000 is then left to exclude.
 */
const publicSafety = { planSystemCode: 'MD-PUBLIC-SAFETY' };

/**
 * Gives household totals without saying who received them. With one pensioner the whole 20,000
 * counts against that person: 40,600 − 20,000 = 20,600.
 */
const benefits: StateHouseholdFacts = {
  householdGrossSocialSecurity: 20_000,
  householdGrossRailroadBenefits: 0,
};
/**
 * Names one person's share, which replaces the household total: 5,000 and 15,000 leave caps of
 * 35,600 and 25,600, together 61,200.
 */
const received = (ownerPersonId: string, grossSocialSecurity: number, grossRailroadTier1 = 0) => ({
  ownerPersonId,
  grossSocialSecurity,
  grossRailroadTier1,
});

// In 2026, Md. Code, Tax-Gen. § 10-209 exempts pensions up to 40,600, less the person's benefits.
test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, (number | string)[]]>([
  ['less the household’s benefits', [pension()], benefits, [20_600]],
  [
    'less nothing for the benefits of the spouse',
    [pension()],
    { ...benefits, recipientSocialSecurity: [received('ben', 20_000)] },
    [40_000],
  ],
  [
    'less what each received',
    [pension(), pension(ofBen)],
    { ...benefits, recipientSocialSecurity: [received('ann', 5_000), received('ben', 15_000)] },
    [61_200],
  ],
  [
    'less tier 1, where a couple has no other railroad benefits',
    [pension(), pension(ofBen)],
    {
      householdGrossRailroadBenefits: 30_000,
      recipientSocialSecurity: [received('ann', 0, 30_000), received('ben', 10_000)],
    },
    [41_200],
  ],
  [
    'less nothing for somebody without benefits beside a railroad pensioner',
    [pension(), pension(ofBen)],
    {
      householdGrossSocialSecurity: 0,
      householdGrossRailroadBenefits: 30_000,
      recipientSocialSecurity: [received('ben', 0, 30_000)],
    },
    [50_600],
  ],
  [
    'not while a couple’s railroad benefits are undivided',
    [pension(), pension(ofBen)],
    { ...benefits, householdGrossRailroadBenefits: 5_000 },
    [0, 'md-pension-benefit-offset-unknown', 'md-pension-benefit-offset-unknown'],
  ],
  ['not before 65', [pension({ recipientAgeYears: 64 })], benefits, [0]],
  ['not of an IRA', [pension({ sourceKind: 'ira' })], benefits, [0]],
  [
    'not at an unknown age',
    [pension({ recipientAgeKnown: false })],
    benefits,
    [0, 'md-pension-age-unknown'],
  ],
  ['beside public-safety pay of 16,000', [pension(publicSafety)], benefits, [36_600]],
  [
    'of no more than such pay has left',
    [pension({ ...publicSafety, federallyIncludedAmount: 20_000 })],
    benefits,
    [20_000],
  ],
  [
    'beside 20,000 of military pay',
    [pension({ sourceKind: 'militaryRetirement' })],
    benefits,
    [40_000],
  ],
])('Maryland excludes a pension %s', (_, rows, facts, expected) => {
  // The undivided railroad case expects the offset warning twice, once for each of the two
  // pensioners, beside a single total of 0.
  expect(retirementRelief(recordOf('MD'), rows, facts)).toStrictEqual(expected);
});
