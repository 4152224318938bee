import * as z from 'zod';
import { calendarYear, idSchema, nonNegative, pct, variants, wholeNumber } from './fieldKinds.ts';

const name = z.string().min(1);

/** Until when premiums are paid: for life, not any more, or until `premiumEndAge` is reached. */
export const premiumModeSchema = z.enum(['lifetime', 'paidUp', 'untilAge']);

const premium = {
  /** The same dollar amount every year. */
  annualPremium: nonNegative,
  premiumMode: premiumModeSchema,
  premiumEndAge: z.exactOptional(wholeNumber(40, 110)),
};

/** Insurance for long-term care (LTC). */
export const ltcPolicySchema = z.object({
  kind: z.literal('ltc'),
  id: idSchema,
  name,
  /** The insured person. */
  owner: idSchema,
  ...premium,
  /** The most that the policy pays per month, in the first year of the projection. */
  benefitMonthly: nonNegative,
  benefitPeriodYears: z.union([z.number().gt(0), z.literal('lifetime')]),
  /** Days at the start of an episode of care for which nothing is paid. */
  eliminationPeriodDays: wholeNumber(0, 365),
  /** By how much the benefit grows each year. Absent: not at all. */
  inflationRiderPct: z.exactOptional(pct),
});

const cashValueAtAgeSchema = z.object({
  age: wholeNumber(0, 120),
  value: nonNegative,
});

export const permanentLifePolicySchema = z.object({
  kind: z.literal('permanentLife'),
  id: idSchema,
  name,
  insured: idSchema,
  /** A person of the household, or `estate`. */
  beneficiary: idSchema,
  ...premium,
  deathBenefit: nonNegative,
  /** At the start of the plan. */
  cashValue: nonNegative,
  cashValueMode: z.enum(['flatRate', 'schedule']),
  /** Read under `flatRate`. Absent: no growth. */
  cashValueGrowthPct: z.exactOptional(pct),
  /** Read under `schedule`: the insurer's illustration. */
  cashValueSchedule: z.exactOptional(z.array(cashValueAtAgeSchema)),
  /** On record only. No projection reads it. */
  dividendOption: z.exactOptional(z.enum(['cash', 'reducePremium', 'paidUpAdditions'])),
});

export const insurancePolicySchema = variants('kind', [ltcPolicySchema, permanentLifePolicySchema]);

/** An episode of long-term care. */
export const careEventSchema = z.object({
  id: idSchema,
  personId: idSchema,
  startAge: wholeNumber(40, 110),
  durationYears: wholeNumber(1, 25),
  /** In today's dollars, on top of other spending. */
  annualCost: nonNegative,
});

const ladderPurchaseSchema = z.object({
  year: calendarYear,
  fundingAccountId: idSchema,
});

/** Inflation-protected Treasury bonds (TIPS) that mature one year after another. */
export const tipsLadderSchema = z.object({
  id: idSchema,
  name,
  /** A label: both are projected alike. */
  purpose: z.enum(['bridge', 'floor']),
  startYear: calendarYear,
  /** The last year paid. */
  endYear: calendarYear,
  /** In today's dollars. */
  annualRealAmount: nonNegative,
  /** Absent: the household already owns the ladder. */
  purchase: z.exactOptional(ladderPurchaseSchema),
});

export const incomeFloorSchema = z.object({
  ladders: z.array(tipsLadderSchema),
});

export type PremiumMode = z.output<typeof premiumModeSchema>;
export type LtcPolicy = z.output<typeof ltcPolicySchema>;
export type PermanentLifePolicy = z.output<typeof permanentLifePolicySchema>;
export type InsurancePolicy = z.output<typeof insurancePolicySchema>;
export type CareEvent = z.output<typeof careEventSchema>;
export type TipsLadder = z.output<typeof tipsLadderSchema>;
