import * as z from 'zod';
import { calendarYear, isoTimestamp, nonNegative, variants } from './fieldKinds.ts';
import { persistedRetirementActionRequestSchema } from './retirementActions.ts';

/** The order in which accounts are drawn on for what the household needs. */
export const withdrawalStrategySchema = variants('mode', [
  z.object({ mode: z.literal('sequential') }),
  z.object({ mode: z.literal('proportional') }),
  z.object({
    mode: z.literal('bracketTargeted'),
    /** The rate of the bracket that withdrawals from traditional accounts fill up. */
    bracketPct: z.number().gt(0),
  }),
]);

const conversions = z.array(z.object({ year: calendarYear, amount: nonNegative }));

export const rothConversionStrategySchema = variants('mode', [
  z.object({ mode: z.literal('none') }),
  z.object({ mode: z.literal('manual'), conversions }),
  /** Converts as `manual` does. This mode records that the amounts come from the optimizer. */
  z.object({
    mode: z.literal('optimized'),
    conversions,
    optimizedAtIso: z.exactOptional(isoTimestamp),
  }),
  /**
   * Converts in the years of the window, up to the amount that keeps income at or below the target.
   */
  z.object({
    mode: z.literal('fillToTarget'),
    target: z.enum(['topOfBracket', 'irmaaTier', 'acaCliff', 'fixedMagi']),
    /** A bracket's rate, a tier's number or a MAGI amount. Not read for `acaCliff`. */
    targetValue: z.number().nullable(),
    startYear: calendarYear,
    endYear: calendarYear,
  }),
]);

export const itemizedDeductionsSchema = z.object({
  stateAndLocalTaxes: nonNegative,
  mortgageInterest: nonNegative,
  charitable: nonNegative,
});

/**
 * Decisions on withdrawals, Roth conversions and gifts, and what the household deducts from its
 * income.
 */
export const strategiesSchema = z.object({
  withdrawalOrder: withdrawalStrategySchema,
  rothConversion: rothConversionStrategySchema,
  /**
   * Qualified charitable distributions (QCD) per year, in today's dollars. Left out in a year with
   * a QCD in `retirementActions`.
   */
  qcdAnnual: nonNegative,
  retirementActions: z.array(persistedRetirementActionRequestSchema).default(() => []),
  itemizedDeductions: z.exactOptional(itemizedDeductionsSchema),
  /**
   * In today's dollars, kept in cash, taxable and vested equity accounts as long as other accounts
   * can pay. Absent or 0: nothing.
   */
  taxableSafetyNetFloor: z.exactOptional(nonNegative),
  /**
   * In today's dollars, to be left in every year of a survivor. It limits only what the objective
   * `protect-survivor-liquidity` recommends. Absent or 0: no limit.
   */
  survivorReserveTarget: z.exactOptional(nonNegative),
});

export type WithdrawalStrategy = z.output<typeof withdrawalStrategySchema>;
export type RothConversionStrategy = z.output<typeof rothConversionStrategySchema>;
export type ItemizedDeductions = z.output<typeof itemizedDeductionsSchema>;
export type Strategies = z.output<typeof strategiesSchema>;

/**
 * The years of the conversions in `retirementActions` that name a person and accounts. Conversions
 * of the `rothConversion` strategy are not included.
 */
export function yearsConvertedByName({
  retirementActions,
}: Pick<Strategies, 'retirementActions'>): ReadonlySet<number> {
  const conversions = retirementActions.filter(({ kind }) => kind === 'rothConversion');
  return new Set(conversions.map(({ year }) => year));
}

export const plansConversions = (strategies: Strategies): boolean =>
  strategies.rothConversion.mode !== 'none' || yearsConvertedByName(strategies).size > 0;
