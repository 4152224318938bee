/*
 * Checks how ids become segments without colons, which segments are reported as shared, and that
 * the sample plan yields no id twice.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '../../../model/testing/samplePlan.ts';
import {
  collectPlanCashFlowProducerIds,
  collidingEncodedCashFlowSegments,
  encodeCashFlowSegment,
} from './cashFlowSegments.ts';

// The last two ids hold half of a surrogate pair, on which `encodeURIComponent` alone would throw.
test.each([
  ['acct:1', 'acct%3A1'],
  ['a b', 'a%20b'],
  ["x(1)!*'~", "x(1)!*'~"],
  ['é😀', '%C3%A9%F0%9F%98%80'],
  ['a\ud800', 'a%EF%BF%BD'],
  ['\udc00a', '%EF%BF%BDa'],
])('%j stands in a line as %j', (id, segment) => {
  expect(encodeCashFlowSegment(id)).toBe(segment);
});

test('only different ids collide', () => {
  // The repeated `b` is one id, while three different ids share the one segment reported.
  expect(collidingEncodedCashFlowSegments(['b', 'a\ud800', 'b', 'a\ufffd', 'a\ud801'])).toEqual([
    'a%EF%BF%BD',
  ]);
});

test('a plan names its people, accounts and all that they do', () => {
  const ids = collectPlanCashFlowProducerIds(samplePlan());
  expect(ids.slice(0, 3)).toEqual(['ann', 'ben', 'savings']);
  expect(new Set(ids).size).toBe(ids.length);
});
