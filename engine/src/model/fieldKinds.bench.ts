/*
 * Two workloads for timing: parsing a list of a hundred valid records, each with a rule added by
 * `withRules`, and marking one number as cents.
 */
import * as z from 'zod';
import {
  assertedFactProvenanceSchema,
  asUsdCents,
  calendarYear,
  idSchema,
  nonNegative,
  pct,
  withRules,
} from './fieldKinds.ts';

const list = z.array(
  withRules(
    z.object({
      id: idSchema,
      year: calendarYear,
      amount: nonNegative,
      growthPct: pct,
      basis: z.exactOptional(nonNegative),
      provenance: assertedFactProvenanceSchema,
    }),
    ({ amount, basis = 0 }, addIssue) => {
      if (basis > amount) addIssue(['basis'], 'basis above the amount');
    },
  ),
);
/**
 * No record has a `basis`, so it counts as 0. The rule runs on each record but adds no issue.
 */
const hundredRecords = Array.from({ length: 100 }, (_, number) => ({
  id: `record-${number}`,
  year: 2026 + (number % 40),
  amount: 1000 * number,
  growthPct: 2.5,
  provenance: { source: 'Form 8606', asOf: '2026-04-15' },
}));

export const benches = {
  'a hundred records of seven fields parsed': () => list.parse(hundredRecords),
  'a number marked as exact cents': () => asUsdCents(12_345_678),
};
