/*
 * Parses hand-written records with the two inherited-account history schemas. An accepted record
 * must come back equal to what went in, and a refused one differs from an accepted one by a single
 * field.
 */
import { expect, it } from 'vitest';
import {
  completedInheritedDeadlineObservationSchema,
  inheritedAnnualDistributionHistoryRowSchema,
} from './inheritedHistory.ts';

const provenance = { source: 'Custodian', asOf: '2025-01-31' };

it('a finished year tells an unknown amount from none', () => {
  const observation = {
    taxYear: 2024,
    openingBenefit: 'unknown',
    distributedByDeadline: 0,
    legalDistributionDeadline: '2024-12-31',
    observedAsOfDate: '2025-01-31',
    provenance,
  };
  expect(completedInheritedDeadlineObservationSchema.parse(observation)).toEqual(observation);
  // The key is dropped, not set to `'unknown'`: zero and unknown are both answers for an amount,
  // silence is not.
  const { openingBenefit, ...silent } = observation;
  expect(completedInheritedDeadlineObservationSchema.safeParse(silent).success).toBe(false);
});

it('a row of the history may leave open when it was observed, but not name a day that never was', () => {
  const row = { taxYear: 2024, requiredAmount: 900, distributedAmount: 0, provenance };
  expect(inheritedAnnualDistributionHistoryRowSchema.parse(row)).toEqual(row);
  // 2025 is not a leap year, so this well-formed date names no day.
  const observedAsOfDate = '2025-02-29';
  const { error } = inheritedAnnualDistributionHistoryRowSchema.safeParse({
    ...row,
    observedAsOfDate,
  });
  expect(error?.issues.map(({ path }) => path)).toEqual([['observedAsOfDate']]);
});
