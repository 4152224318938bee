/*
 * Checks how a year's journal is published: the order of its two lists, and the note on gifts that
 * came out of required distributions. Both tests use the same small journal, whose movements are
 * deliberately not in key order, and differ only in the gifts that they pass.
 */
import { expect, test } from 'vitest';
import type { RuntimeApplication, RuntimeOccurrence } from '../../../journal/runtimeJournal.ts';
import { annualRuntimeJournalCapturePhase, type GiftsOfYear } from './runtimeJournalCapture.ts';

const occurrence = (producerOccurrenceKey: string) =>
  ({ producerOccurrenceKey, kind: 'ownedIraRmd', grossAmountPlanDollars: 1 }) as RuntimeOccurrence;
const application = (mutationOrdinal: number, producerOccurrenceKey: string) =>
  ({ mutationOrdinal, producerOccurrenceKey }) as RuntimeApplication;

/**
 * 'b' moved first and 'a' second, so sorting by key and keeping the order of movement give
 * different results.
 */
const journal = {
  retirementRuntimeOccurrences: [occurrence('b'), occurrence('a')],
  retirementRuntimeApplications: [application(1, 'b'), application(2, 'a')],
};
const noGifts: GiftsOfYear = {
  qcdFromRmd: 0,
  qcdFromRmdByOwner: new Map(),
  qcdQualifiedFromRmdByOwner: new Map(),
  legacyQcdCharacterizations: [],
};

test('movements are published by their keys, and what they did in the order in which money moved', () => {
  const { retirementRuntimeSource, retirementRuntimeApplicationSource } =
    annualRuntimeJournalCapturePhase('plan', 2030, noGifts, journal);
  const keysOf = (rows: readonly { readonly producerOccurrenceKey: string | null }[]) =>
    rows.map(({ producerOccurrenceKey }) => producerOccurrenceKey);
  expect(keysOf(retirementRuntimeSource.runtimeOccurrences)).toEqual(['a', 'b']);
  // Sorting this list as well would yield 'a', 'b' and lose the order of the mutations.
  expect(keysOf(retirementRuntimeApplicationSource.applications)).toEqual(['b', 'a']);
  // With a gift total of 0 there is no overlay at all, rather than one with an empty list.
  expect(retirementRuntimeSource.nonmovingLegacyQcdOverlay).toBeNull();
});

test('a gift out of required distributions is told of, and not counted again', () => {
  const { retirementRuntimeSource } = annualRuntimeJournalCapturePhase(
    'plan',
    2030,
    {
      ...noGifts,
      qcdFromRmd: 900,
      qcdFromRmdByOwner: new Map([
        ['cleo', 0],
        ['ben', 600],
        ['ann', 300],
      ]),
      qcdQualifiedFromRmdByOwner: new Map([
        ['ben', 500],
        ['ann', 400],
      ]),
    },
    journal,
  );
  // Builds an expected attribution: the owner, what was routed, and the part of it that qualifies.
  const gift = (ownerPersonId: string, gross: number, qualified: number) => ({
    ownerPersonId,
    routedGrossPlanDollars: gross,
    qualifiedLine7ExclusionPlanDollars: qualified,
  });
  // Ann's qualified 400 is capped at the 300 that she routed, while ben's 500 is below his 600 and
  // stays. Cleo routed 0 and is left out, and the owners come out sorted although ben was entered
  // before ann.
  expect(retirementRuntimeSource.nonmovingLegacyQcdOverlay).toMatchObject({
    grossAmountPlanDollars: 900,
    ownerAttributions: [gift('ann', 300, 300), gift('ben', 600, 500)],
  });
});
