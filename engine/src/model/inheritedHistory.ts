import * as z from 'zod';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  civilDate,
  nonNegative,
} from './fieldKinds.ts';

/**
 * What was due from an inherited IRA in the year of the owner's death or a later one, and what was
 * taken.
 */
export const inheritedAnnualDistributionHistoryRowSchema = z.strictObject({
  taxYear: calendarYear,
  requiredAmount: nonNegative,
  distributedAmount: nonNegative,
  remainingBenefitAtYearEnd: z.exactOptional(nonNegative),
  /** Absent: the row is no evidence for an election of the surviving spouse. */
  observedAsOfDate: z.exactOptional(civilDate),
  legalDistributionDeadline: z.exactOptional(civilDate),
  provenance: assertedFactProvenanceSchema,
});

const observedAmount = z.union([nonNegative, z.literal('unknown')]);

/**
 * What was distributed in a year whose deadline has passed. The projection does not repeat these
 * payments.
 */
export const completedInheritedDeadlineObservationSchema = z.strictObject({
  taxYear: calendarYear,
  openingBenefit: observedAmount,
  distributedByDeadline: observedAmount,
  legalDistributionDeadline: civilDate,
  observedAsOfDate: civilDate,
  provenance: assertedFactProvenanceSchema,
});

/**
 * States that an estate, a trust or another entity inherited the account and must empty it within
 * five years.
 */
export const verifiedNonDesignatedRegimeSchema = z.strictObject({
  classification: z.literal('non-designated-beneficiary'),
  schedule: z.literal('five-year'),
  provenance: assertedFactProvenanceSchema,
});
