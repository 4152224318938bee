import { expect, test } from 'vitest';
import { type RuntimeOccurrence, runtimeOccurrenceKey } from '../journal/runtimeJournal.ts';
import { canonicalRuntimeOccurrenceOrder } from './runtimeOccurrenceOrder.ts';

const occurrence = (changes: Partial<RuntimeOccurrence>): RuntimeOccurrence => ({
  producerOccurrenceKey: runtimeOccurrenceKey('legacyQcd', 'ira'),
  kind: 'legacyQcd',
  grossAmountPlanDollars: 100,
  ownerPersonId: 'ann',
  sourceAccountId: 'ira',
  executionDate: null,
  executionSequence: null,
  movementAuthorityId: null,
  ...changes,
});

test('the order does not depend on where the occurrences come from', () => {
  const inOrder = [
    occurrence({ producerOccurrenceKey: runtimeOccurrenceKey('legacyQcd', 'Z') }),
    occurrence({ producerOccurrenceKey: runtimeOccurrenceKey('legacyQcd', 'a') }),
    occurrence({ grossAmountPlanDollars: 9 }),
    occurrence({ ownerPersonId: null }),
    occurrence({ executionSequence: null }),
    occurrence({ executionSequence: 9 }),
    occurrence({ executionSequence: 10 }),
  ];
  expect(inOrder.toReversed().sort(canonicalRuntimeOccurrenceOrder)).toEqual(inOrder);
  expect(canonicalRuntimeOccurrenceOrder(occurrence({}), occurrence({}))).toBe(0);
});
