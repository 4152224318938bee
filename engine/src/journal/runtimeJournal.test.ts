/*
 * Exercises the journal's numbering and the format of its keys. An empty journal whose counter
 * starts at 1 receives two debits, after which the returned ordinals, the stored rows and the
 * counter have to agree with each other.
 */
import { expect, test } from 'vitest';
import {
  type RuntimeDebit,
  type RuntimeJournal,
  recordAnnualRetirementRuntimeApplication,
  runtimeOccurrenceKey,
} from './runtimeJournal.ts';

test('applications are numbered in the order in which money moved', () => {
  const journal: RuntimeJournal = {
    retirementRuntimeOccurrences: [],
    retirementRuntimeApplications: [],
    scalars: { nextRetirementRuntimeMutationOrdinal: 1 },
  };
  const debit = (sourceAccountId: string) =>
    recordAnnualRetirementRuntimeApplication<RuntimeDebit>(journal, {
      applicationKind: 'debit',
      simulatorPhase: 'ownerRmdDistribution',
      producerOccurrenceKey: runtimeOccurrenceKey('ownedIraRmd', sourceAccountId),
      ownerPersonId: 'ann',
      sourceAccountId,
      sourceBalanceBeforePlanDollars: 100,
      appliedAmountPlanDollars: 10,
      sourceBalanceAfterPlanDollars: 90,
    });
  // The array is evaluated from left to right, so `ira-2` is recorded first and takes 1, although
  // its id sorts after `ira-1`.
  expect([debit('ira-2').mutationOrdinal, debit('ira-1').mutationOrdinal]).toEqual([1, 2]);
  expect(
    journal.retirementRuntimeApplications.map(({ sourceAccountId }) => sourceAccountId),
  ).toEqual(['ira-2', 'ira-1']);
  expect(journal.scalars.nextRetirementRuntimeMutationOrdinal).toBe(3);
});

test('a key is the text that its own reading gives', () => {
  const key = runtimeOccurrenceKey('ownedIraContribution', 'ira "old"', 2);
  // The quotes in the id are escaped and the number stays bare, so 2 and "2" give different keys.
  expect(key).toBe('["ownedIraContribution","ira \\"old\\"",2]');
});
