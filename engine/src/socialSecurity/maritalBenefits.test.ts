/*
 * Pins down benefits on a former spouse's record with amounts worked out by hand. The first tests
 * take the survivor's arithmetic and the months of entitlement by themselves. The later ones send
 * whole records through `maritalBenefitFor` and `bestMaritalBenefit`, which build on those steps.
 * They share one claimant, one divorced record and one deceased record, and each case overrides
 * just the fields it is about, so a change to a shared value moves many expected amounts.
 */
import { expect, test } from 'vitest';
import type { FormerSpouse } from '../model/incomes.ts';
import {
  bestMaritalBenefit,
  divorcedExFirstMonthIndex,
  formerSpouseSurvivorEntitlementAgeMonths,
  type MaritalBenefitContext,
  maritalBenefitFor,
  spouseEntitlementAgeMonths,
} from './maritalBenefits.ts';
import {
  neverClaimedDeceasedFactor,
  survivorBenefitMonthly,
  survivorReductionFactor,
  widowEntitlementAgeMonths,
} from './survivorBenefit.ts';

// Age in months, factor where full retirement is at 67.
test.each([
  [700, 0.715],
  [720, 0.715],
  [762, 0.8575],
  [804, 1],
  [830, 1],
])('a survivor aged %d months gets a share of %d', (ageMonths, factor) => {
  // The share rises evenly from 0.715 at 720 months to 1 at 804 and stays flat outside that range.
  // At 762, half of the 84 months are left: 1 - 0.285 / 2 = 0.8575.
  expect(survivorReductionFactor(ageMonths, 804)).toBeCloseTo(factor, 12);
});

// When the deceased claimed, their benefit from a PIA of 2,000, the survivor's age, the survivor's
// benefit.
test.each([
  ['claimed at 62', 1_400, 67, 1_650],
  ['claimed at 62', 1_400, 60, 1_430],
  ['claimed at 66', 1_866.67, 67, 1_866.67],
  ['claimed at 70', 2_480, 67, 2_480],
  ['claimed at 70', 2_480, 60, 1_773.2],
])('the deceased %s at %d, the survivor at %d', (_, actual, years, monthly) => {
  // The survivor's age reduces the PIA, or the deceased's benefit if that is larger: 0.715 * 2,000
  // = 1,430, but 0.715 * 2,480 = 1,773.2. After an early claim, the result is also held to the
  // larger of that benefit and 82.5 % of the PIA, here 1,650.
  const benefit = survivorBenefitMonthly({
    deceasedPiaMonthly: 2_000,
    deceasedActualMonthly: actual,
    survivorClaimAge: { years, months: 0 },
    survivorFraMonths: 804,
  });
  expect(benefit).toBeCloseTo(monthly, 6);
});

test('who dies without a claim leaves the credits for waiting', () => {
  const dob = { year: 1960, month: 6, day: 15 };
  // Death before full retirement age, June 2027 here, brings no reduction.
  expect(neverClaimedDeceasedFactor(dob, 2026, 12)).toBe(1);
  expect(neverClaimedDeceasedFactor(dob, 2028, 6)).toBeCloseTo(1.08, 12);
  // Credits stop at 70, in June 2030: 36 months at 2/3 % make 24 %, however much later the death.
  expect(neverClaimedDeceasedFactor(dob, 2031, 12)).toBeCloseTo(1.24, 12);
});

test('a widow draws from January after the death, or with her own claim', () => {
  const dob = { year: 1966, month: 8, day: 20 };
  // January 2030 is 761 months after August 1966, later than the claim at 744.
  expect(widowEntitlementAgeMonths(dob, 2029, 744)).toBe(761);
  expect(widowEntitlementAgeMonths(dob, 2024, 744)).toBe(744);
});

// Somebody born on the 1st or 2nd is 62 throughout the month of the birthday.
test.each([
  [1, 2026 * 12 + 5],
  [2, 2026 * 12 + 5],
  [15, 2026 * 12 + 6],
])('a former spouse born on June %d, 1964', (day, first) => {
  // Month indexes count January as 0, so June is 5. Born on the 1st, one attains the age on the
  // last day of May, and the usual step to the next month gives June. Born on the 2nd, one attains
  // it on June 1, so no month is added.
  expect(divorcedExFirstMonthIndex({ year: 1964, month: 6, day })).toBe(first);
});

test("a spouse's benefit waits for the worker", () => {
  const claimant = { year: 1961, month: 5, day: 20 };
  // April 2027 less May 1961 is 791 months.
  expect(spouseEntitlementAgeMonths(claimant, 744, 2027 * 12 + 3)).toBe(791);
  expect(spouseEntitlementAgeMonths(claimant, 800, 2027 * 12 + 3)).toBe(800);
});

const former: FormerSpouse = {
  id: 'former',
  relationship: 'divorced',
  dob: '1960-05-20',
  piaMonthly: 2_800,
  marriageYears: 12,
  remarriedAtAge: null,
};
/**
 * In the base case the excess is 2,800 / 2 - 600 = 800. A claim 36 months early pays 75 % of it,
 * so the total is 480 + 600 = 1,080.
 */
const claimant: MaritalBenefitContext = {
  claimantDob: { year: 1962, month: 9, day: 5 },
  claimantClaimAge: { years: 64, months: 0 },
  claimantOwnPiaMonthly: 600,
  claimantOwnActualMonthly: 480,
  claimantAge: 64,
  year: 2026,
  claimantIsSingle: true,
};
const late: FormerSpouse = { ...former, relationship: 'deceased', marriageYears: 0.75 };

// A former spouse born on 1964-11-20 is 62 throughout December 2026, when the claimant is 771
// months old. That is 33 months early, so 480 + 800 * 0.77083 = 1,096.67. Twelve withheld months
// move the credited age from 768 to 780 months: 480 + 800 * 0.83333 = 1,146.67. A deceased who
// claimed at 62 caps the survivor at 0.825 * 2,800 = 2,310.
test.each<[string, FormerSpouse, Partial<MaritalBenefitContext>, number | null]>([
  ['ten years of marriage are enough', { ...former, marriageYears: 10 }, {}, 1_080],
  ['less is not', { ...former, marriageYears: 9.9 }, {}, null],
  ['a married claimant', former, { claimantIsSingle: false }, null],
  ['the year before the claim', former, { claimantAge: 63, year: 2025 }, null],
  ['a former spouse who turns 62 in the year', { ...former, dob: '1964-11-20' }, {}, 1_096.67],
  ['a former spouse who does so later', { ...former, dob: '1965-11-20' }, {}, null],
  [
    'months withheld, at full retirement',
    former,
    { claimantSpouseWithheldMonths: 12, year: 2030 },
    1_146.67,
  ],
  // At 64 a survivor gets 0.87786 of the PIA, as full retirement is at 67.
  ['nine months of marriage to the deceased', late, {}, 2_458],
  ['less', { ...late, marriageYears: 0.74 }, {}, null],
  [
    'an early remarriage that lasts',
    { ...late, remarriedAtAge: 58 },
    { claimantIsSingle: false },
    null,
  ],
  ['one that is over', { ...late, remarriedAtAge: 58 }, {}, 2_458],
  ['a late one', { ...late, remarriedAtAge: 60 }, { claimantIsSingle: false }, 2_458],
  [
    'a deceased who claimed early',
    { ...late, deceasedClaimAge: { years: 62, months: 0 } },
    {},
    2_310,
  ],
  [
    'a claim past 70 counts as one at 70',
    { ...late, deceasedClaimAge: { years: 70, months: 6 } },
    {},
    3_047.92,
  ],
  ['a divorce before the death', { ...late, relationship: 'surviving-divorced' }, {}, null],
  [
    'one after ten years of marriage',
    { ...late, relationship: 'surviving-divorced', marriageYears: 10 },
    {},
    2_458,
  ],
])('%s', (_, record, context, monthly) => {
  const benefit = maritalBenefitFor(record, { ...claimant, ...context });
  if (monthly === null) expect(benefit).toBeNull();
  else expect(benefit?.monthly).toBeCloseTo(monthly, 2);
});

test('the larger of two records counts, the first of equal ones', () => {
  expect(bestMaritalBenefit([former, late], claimant)?.kind).toBe('survivor');
  // At full retirement age half of 2,000 as a spouse, or all of 1,000 as a survivor.
  const at67 = { ...claimant, claimantClaimAge: { years: 67, months: 0 }, claimantAge: 67 };
  // Without an own benefit, both records pay exactly 1,000, a tie that the order of the records
  // must decide.
  const alone = { ...at67, year: 2029, claimantOwnPiaMonthly: 0, claimantOwnActualMonthly: 0 };
  const asSpouse = { ...former, piaMonthly: 2_000 };
  const asSurvivor = { ...late, piaMonthly: 1_000 };
  expect(bestMaritalBenefit([asSpouse, asSurvivor], alone)?.kind).toBe('divorcedSpousal');
  expect(bestMaritalBenefit([asSurvivor, asSpouse], alone)?.kind).toBe('survivor');
  expect(bestMaritalBenefit(undefined, claimant)).toBeNull();
});

test('an early remarriage delays a survivor to the month after it ends', () => {
  const remarried = { ...late, remarriedAtAge: 58 };
  const zero = 1962 * 12 + 8;
  // January 2030 less September 1962 is 808 months, past the claim at 768.
  expect(formerSpouseSurvivorEntitlementAgeMonths(remarried, zero, 768, 2030 * 12)).toBe(808);
  // An infinite index stands for no known end of a remarriage, so the claim age is kept.
  expect(formerSpouseSurvivorEntitlementAgeMonths(remarried, zero, 768, -Infinity)).toBe(768);
  expect(formerSpouseSurvivorEntitlementAgeMonths(late, zero, 768, 2030 * 12)).toBe(768);
});
