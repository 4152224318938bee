import * as z from 'zod';
import {
  calendarYear,
  idSchema,
  isoDate,
  nonNegative,
  pct,
  variants,
  wholeNumber,
} from './fieldKinds.ts';

const label = z.string().min(1);

export const wagesIncomeSchema = z.object({
  type: z.literal('wages'),
  id: idSchema,
  personId: idSchema,
  /** In today's dollars. */
  annualGross: nonNegative,
  /**
   * The age from which nothing more is paid. Null: the person's retirement age, or no end if that
   * is null, too.
   */
  endAge: z.number().min(30).max(80).nullable(),
  /** On top of inflation. */
  realGrowthPct: pct.default(0),
});

/** Earnings covered by Social Security, in that year's dollars. Rows of one year add up. */
export const yearEarningSchema = z.object({
  year: calendarYear,
  amount: nonNegative,
});

const earningsProjectionSchema = z.object({
  /** Null: the last reported year's earnings go on. */
  assumedAnnualEarnings: nonNegative.nullable(),
  /**
   * The age from which nothing more is earned. Null: the worker's retirement age, or 62 if that is
   * null, too.
   */
  throughAge: wholeNumber(50, 75).nullable(),
});

const claimAgeSchema = z.object({
  years: wholeNumber(62, 70),
  months: wholeNumber(0, 11),
});

export const formerSpouseSchema = z.object({
  id: idSchema,
  /** Deceased: died while married. Surviving-divorced: the former spouse died after the divorce. */
  relationship: z.enum(['divorced', 'deceased', 'surviving-divorced']),
  dob: isoDate,
  /** In today's dollars. */
  piaMonthly: nonNegative,
  marriageYears: z.number().min(0),
  /** The worker's age at a remarriage after this spouse's death. Null: none. */
  remarriedAtAge: wholeNumber(0, 120).nullable(),
  /**
   * The age at which the deceased claimed their own benefit, or died after full retirement age
   * without a claim. Absent or null: full retirement age.
   */
  deceasedClaimAge: z.exactOptional(claimAgeSchema.nullable()),
});

const disabilitySchema = z.object({
  /** The age reached in the calendar year in which the disability began. */
  onsetAge: wholeNumber(40, 75),
  /** Absent: it began on January 1. */
  onsetMonth: z.exactOptional(wholeNumber(1, 12)),
});

/** A worker's benefit, from the primary insurance amount (PIA) or the earnings behind it. */
export const socialSecurityIncomeSchema = z.object({
  type: z.literal('socialSecurity'),
  id: idSchema,
  personId: idSchema,
  /** In today's dollars. If it is given, `earnings` do not affect the benefit. */
  piaMonthly: nonNegative.nullable(),
  earnings: z.array(yearEarningSchema).nullable(),
  /** What is earned after the last reported year. Absent or null: nothing. */
  earningsProjection: z.exactOptional(earningsProjectionSchema.nullable()),
  /**
   * No projection reads it. The editor warns if it is below the 40 that a retirement benefit
   * requires.
   */
  coveredQuarters: z.exactOptional(wholeNumber(0, 40).nullable()),
  formerSpouses: z.exactOptional(z.array(formerSpouseSchema)),
  disability: z.exactOptional(disabilitySchema),
  /**
   * The age at which the worker claims benefits. Waiting beyond full retirement age does not delay
   * a survivor's benefit. A disability benefit becomes the retirement benefit at full retirement
   * age, whatever is chosen here.
   */
  claimAge: claimAgeSchema,
});

export const recurringIncomeSchema = z.object({
  type: z.literal('recurring'),
  id: idSchema,
  label,
  annualAmount: nonNegative,
  /** Null: from the first year of the projection. */
  startYear: calendarYear.nullable(),
  /** The last year paid. Null: to the end of the projection. */
  endYear: calendarYear.nullable(),
  /** False: the same dollar amount every year. */
  inflationAdjusted: z.boolean(),
  taxTreatment: z.enum(['ordinary', 'none']),
});

export const oneTimeIncomeSchema = z.object({
  type: z.literal('oneTime'),
  id: idSchema,
  label,
  year: calendarYear,
  /** True: `amount` is in today's dollars. False: in dollars of `year`. */
  inflationAdjusted: z.boolean(),
  amount: nonNegative,
  taxTreatment: z.enum(['ordinary', 'capitalGain', 'none']),
});

export const incomeStreamSchema = variants('type', [
  wagesIncomeSchema,
  socialSecurityIncomeSchema,
  recurringIncomeSchema,
  oneTimeIncomeSchema,
]);

export type WagesIncome = z.output<typeof wagesIncomeSchema>;
export type YearEarning = z.output<typeof yearEarningSchema>;
export type ClaimAge = z.output<typeof claimAgeSchema>;
export type FormerSpouse = z.output<typeof formerSpouseSchema>;
export type SocialSecurityIncome = z.output<typeof socialSecurityIncomeSchema>;
export type RecurringIncome = z.output<typeof recurringIncomeSchema>;
export type OneTimeIncome = z.output<typeof oneTimeIncomeSchema>;
export type IncomeStream = z.output<typeof incomeStreamSchema>;
