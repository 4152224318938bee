import * as z from 'zod';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  civilDate,
  nonNegative,
} from './fieldKinds.ts';

/** What was due from an inherited IRA in a year after the owner's death, and what was taken. */
export const inheritedAnnualDistributionHistoryRowSchema = z.strictObject({
  taxYear: calendarYear,
  requiredAmount: nonNegative,
  distributedAmount: nonNegative,
  remainingBenefitAtYearEnd: z.exactOptional(nonNegative),
  /** Absent: the row is shown, but no election is deemed made because of it. */
  observedAsOfDate: z.exactOptional(civilDate),
  legalDistributionDeadline: z.exactOptional(civilDate),
  provenance: assertedFactProvenanceSchema,
});

const observedAmount = z.union([nonNegative, z.literal('unknown')]);

/** A distribution year that is over and reconciled: its payments are never projected again. */
export const completedInheritedDeadlineObservationSchema = z.strictObject({
  taxYear: calendarYear,
  openingBenefit: observedAmount,
  distributedByDeadline: observedAmount,
  legalDistributionDeadline: civilDate,
  observedAsOfDate: civilDate,
  provenance: assertedFactProvenanceSchema,
});

/** An estate, trust or entity inherited, and must empty the account within five years. */
export const verifiedNonDesignatedRegimeSchema = z.strictObject({
  classification: z.literal('non-designated-beneficiary'),
  schedule: z.literal('five-year'),
  provenance: assertedFactProvenanceSchema,
});
