import * as z from 'zod';
import { rmdStartAgeForBirthYear } from '../params/lookups.ts';
import { accountBase, sharePct } from './accountCommon.ts';
import { calendarYear, idSchema, nonNegative, pct, variants, wholeNumber } from './fieldKinds.ts';
import {
  pensionSourceKindSchema,
  pensionStateEligibilitySchema,
} from './pensionStateEligibility.ts';

// Ages are those that the owner reaches in a calendar year.
export const PENSION_MIN_START_AGE = 40;
export const PENSION_MAX_START_AGE = 80;
export const ANNUITY_MIN_START_AGE = 40;
export const ANNUITY_MAX_START_AGE = 95;

export const pensionLumpSumOfferSchema = z.object({
  /** In dollars of the election year. */
  amount: nonNegative,
  electionYear: calendarYear,
});

export const pensionLumpSumElectionSchema = z.object({
  rolloverAccountId: idSchema,
});

export const pensionSchema = z.object({
  ...accountBase,
  type: z.literal('pension'),
  /** Absent: private. */
  source: z.exactOptional(pensionSourceKindSchema),
  stateEligibility: z.exactOptional(pensionStateEligibilitySchema),
  startAge: wholeNumber(PENSION_MIN_START_AGE, PENSION_MAX_START_AGE),
  /** In the first year of payments. */
  monthlyAmount: nonNegative,
  colaPct: pct,
  survivorPct: sharePct,
  /** Has no effect on a projection without a `lumpSumElection`. */
  lumpSumOffer: z.exactOptional(pensionLumpSumOfferSchema),
  lumpSumElection: z.exactOptional(pensionLumpSumElectionSchema),
});

export const annuityPurchaseSchema = z.object({
  year: calendarYear,
  /** In dollars of the purchase year. */
  premium: nonNegative,
  fundingAccountId: idSchema,
  /**
   * Qualified: bought with money of a traditional account. The payments are then taxed, except for
   * the part that returns after-tax money of an IRA.
   */
  taxQualification: z.enum(['nonQualified', 'qualified']),
  /** A qualified longevity annuity contract, which may start paying later than others. */
  qlac: z.exactOptional(z.boolean()),
});

/** What is paid after the owner's death. */
export const annuityPayoutFormSchema = variants('kind', [
  z.object({ kind: z.literal('lifeOnly') }),
  z.object({ kind: z.literal('periodCertain'), certainYears: wholeNumber(1, 40) }),
  z.object({ kind: z.literal('jointSurvivor'), survivorPct: z.number().min(1).max(100) }),
]);

export const annuitySchema = z.object({
  ...accountBase,
  type: z.literal('annuity'),
  startAge: wholeNumber(ANNUITY_MIN_START_AGE, ANNUITY_MAX_START_AGE),
  /** In the first year of payments. */
  monthlyAmount: nonNegative,
  colaPct: pct,
  /** Ignored if there is a `purchase`, which then decides what is taxed. */
  taxablePct: sharePct,
  /** Absent: the household already owns the contract. */
  purchase: z.exactOptional(annuityPurchaseSchema),
  /** Absent: life only. */
  payoutForm: z.exactOptional(annuityPayoutFormSchema),
});

export type PensionLumpSumOffer = z.output<typeof pensionLumpSumOfferSchema>;
export type Pension = z.output<typeof pensionSchema>;
export type AnnuityPurchase = z.output<typeof annuityPurchaseSchema>;
export type AnnuityPayoutForm = z.output<typeof annuityPayoutFormSchema>;
export type Annuity = z.output<typeof annuitySchema>;

/**
 * The latest age at which a qualified annuity that is not a QLAC may start to pay: the one that the
 * owner reaches in the year after required distributions start, or in the year of the purchase if
 * that is later.
 */
export function latestNonQlacQualifiedAnnuityStartAge(
  birthYear: number,
  purchaseYear: number,
): number {
  return Math.max(rmdStartAgeForBirthYear(birthYear) + 1, purchaseYear - birthYear);
}

/**
 * The latest age at which a QLAC may start to pay: on the first day of the month after the owner's
 * 85th birthday (Treas. Reg. § 1.401(a)(9)-6(q)). For a birthday in December, that day lies in the
 * next year.
 */
export function latestQlacAnnuityStartAge(birthMonth: number): number {
  return birthMonth === 12 ? 86 : 85;
}
