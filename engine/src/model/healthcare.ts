import * as z from 'zod';
import { acaYearContractSchema } from './acaYearContracts.ts';
import { calendarYear, nonNegative } from './fieldKinds.ts';

export const acaContractRemovalSchema = z.object({
  edit: z
    .enum([
      'partnerAdded',
      'partnerRemoved',
      'peopleChanged',
      'filingStatusChanged',
      'householdChanged',
      'premiumChanged',
      'exampleNoLongerMatched',
    ])
    .describe(
      'The edit that removed contracts. "exampleNoLongerMatched": contracts of a library example ' +
        "no longer matched the plan's premium when the plan was brought up to date.",
    ),
  years: z.array(calendarYear).describe('The coverage years whose contracts were removed.'),
});

/** Events after which Medicare surcharges may follow a more recent income (Form SSA-44). */
const ssa44Schema = z.object({
  /**
   * Whether, for two years after a spouse's death, Medicare surcharges follow last year's income if
   * it was lower than that of two years ago.
   */
  survivorYears: z.boolean(),
  /**
   * Whether, for two years after a retirement, Medicare surcharges follow last year's income if it
   * was lower than that of two years ago.
   */
  retirementYears: z.boolean(),
});

/**
 * What coverage costs before and under Medicare. The monthly amounts are in today's dollars, those
 * of marketplace contracts in dollars of the coverage year.
 */
export const healthcareConfigSchema = z.object({
  /** The premium before Medicare, without any tax credit. */
  pre65MonthlyPremiumPerPerson: nonNegative,
  applyAcaCredit: z.boolean(),
  acaYears: z
    .exactOptional(z.array(acaYearContractSchema))
    .describe(
      'What the premium tax credit is priced from, one contract for each coverage year. A year ' +
        'without one, or with several, is left unpriced.',
    ),
  acaYearsRemoved: z
    .exactOptional(z.array(acaContractRemovalSchema))
    .describe(
      'Edits that removed contracts, oldest first. They explain why a year is unpriced and enter ' +
        'no projection.',
    ),
  /** Part D with Medigap, or Medicare Advantage. Part B and the surcharges come on top. */
  medicareExtrasMonthlyPerPerson: nonNegative,
  /** Absent: surcharges always follow the income of two years before. */
  ssa44: z.exactOptional(ssa44Schema),
});

export type AcaContractRemoval = z.output<typeof acaContractRemovalSchema>;
export type HealthcareConfig = z.output<typeof healthcareConfigSchema>;
