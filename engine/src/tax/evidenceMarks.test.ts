/*
 * Checks how the evidence mark is looked up by year, state and category, and when there is none.
 */
import { expect, test } from 'vitest';
import { evidenceComplete, evidenceMark } from './evidenceMarks.ts';
import { coupleWithStateFacts, provenance } from './testing/coupleWithStateFacts.ts';

test('a mark is that of the first row for the year and the state, in either case', () => {
  // The lower-case 2030 row comes first and says nothing about `qcd`. The later row does, but is
  // not consulted, so marks of duplicate rows are not merged.
  const plan = coupleWithStateFacts({
    annualEvidenceCompleteness: [
      { taxYear: 2029, state: 'CA', hsa: 'unknown', provenance },
      { taxYear: 2030, state: 'ca', hsa: 'complete', provenance },
      { taxYear: 2030, state: 'CA', hsa: 'unknown', qcd: 'complete', provenance },
    ],
  });
  expect(evidenceMark(plan, 2030, 'CA', 'hsa')).toBe('complete');
  expect(evidenceMark(plan, 2030, 'CA', 'qcd')).toBeUndefined();
  // `unknown` is a mark too, yet does not count as complete.
  expect(evidenceComplete(plan, 2029, 'ca', 'hsa')).toBe(false);
  expect(evidenceMark(plan, 2030, undefined, 'hsa')).toBeUndefined();
  expect(evidenceMark(coupleWithStateFacts(), 2030, 'CA', 'hsa')).toBeUndefined();
});
