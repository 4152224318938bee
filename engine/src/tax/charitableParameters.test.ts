/*
 * Checks the 2026 parameters against the federal tax brackets, and that the id of a record follows
 * its content and not its member order.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../params/packForYear.ts';
import {
  charitableDeductionParametersForYear,
  deriveAnnualCharitableDeductionParametersEvidenceId,
} from './charitableParameters.ts';

const record = charitableDeductionParametersForYear(2026);
// Narrows `record` to a non-null value for the tests below.
if (record === null) throw new Error('2026 has no parameters');

test('the limitation of itemized deductions begins where the 37 % bracket does', () => {
  const { single, marriedFilingJointly } = packForYear(2026).pack.federalTax.brackets;
  // Brackets are in dollars and thresholds in cents, hence the factor of 100. A missing bracket
  // would become 0 and fail the match.
  expect(record.section68ThresholdByFilingStatusCents).toMatchObject({
    single: (single.at(-1)?.lowerBound ?? 0) * 100,
    marriedFilingJointly: (marriedFilingJointly.at(-1)?.lowerBound ?? 0) * 100,
  });
});

test('a record is named by its figures, not by the order of its members', () => {
  const id = deriveAnnualCharitableDeductionParametersEvidenceId(record);
  const { taxYear, ...rest } = record;
  expect(id).toMatch(/^annualCharitableDeductionParameters:[0-9a-f]{64}$/);
  expect(deriveAnnualCharitableDeductionParametersEvidenceId({ ...rest, taxYear })).toBe(id);
  expect(
    deriveAnnualCharitableDeductionParametersEvidenceId({
      ...record,
      section68LimitationRate: { numerator: 3, denominator: 37 },
    }),
  ).not.toBe(id);
});
