/*
 * Checks how the gifts that a projection executed are joined with the stored evidence of them, and
 * when a year's whole list is withheld as undefined. The cases start from one matching pair,
 * `executed` and `evidence`, and change one side at a time. Most go through `factsWith`, which
 * puts the stored facts into a plan and asks for 2030 in NJ. The check for an empty projection and
 * the search for repeated identities are called directly.
 */
import { describe, expect, test } from 'vitest';
import type { QcdEventEvidence, StateTaxPlanFacts } from '../model/stateTaxFacts.ts';
import {
  qcdEmptyRuntimeIsUnobserved,
  qcdEventFactsForYear,
  repeatedQcdIdentities,
  type StateQcdEvent,
} from './qcdEventFacts.ts';
import { coupleWithStateFacts, provenance } from './testing/coupleWithStateFacts.ts';

/**
 * Has no `transferDate` and an unknown residency, so evidence can supply both.
 */
const executed: StateQcdEvent = {
  eventId: 'qcd-1',
  accountId: 'ira',
  ownerPersonId: 'ann',
  grossIraDistribution: 10_000,
  directCharityTransfer: 10_000,
  federalExcludedAmount: 10_000,
  federalTaxableAmount: 0,
  federalBasisAllocated: 0,
  transactionKind: 'directQcd',
  residency: 'unknown',
  splitInterest: false,
  directTransfer: true,
};
/**
 * Shares its three identity fields with `executed`, so both rows get the same key. The amounts
 * differ, 9,000 against 10,000, to show which side a result took them from.
 */
const evidence: QcdEventEvidence = {
  eventId: 'qcd-1',
  accountId: 'ira',
  ownerPersonId: 'ann',
  taxYear: 2030,
  transferDate: '2030-05-01',
  transactionKind: 'directQcd',
  grossIraDistribution: 9_000,
  directCharityTransfer: 9_000,
  federalExcludedAmount: 9_000,
  federalTaxableAmount: 0,
  federalBasisAllocated: 0,
  residency: 'partYear',
  directTransfer: true,
  kansasCoveredCharitableCreditClaimed: false,
  provenance,
};
const factsWith = (
  stored: Partial<StateTaxPlanFacts>,
  events: StateQcdEvent[] | undefined,
  household = {},
) => qcdEventFactsForYear(coupleWithStateFacts(stored, household), 2030, events, 'NJ');

describe('an executed gift', () => {
  test('stays as it is without evidence', () => {
    expect(factsWith({}, [executed])).toStrictEqual([executed]);
  });

  test('takes from the evidence what the projection cannot know', () => {
    expect(factsWith({ qcdEventEvidence: [evidence] }, [executed])).toStrictEqual([
      {
        ...executed,
        residency: 'partYear',
        transferDate: '2030-05-01',
        kansasCoveredCharitableCreditClaimed: false,
      },
    ]);
    // A date that the executed row already has wins over the one in the evidence.
    const dated = { ...executed, transferDate: '2030-12-01' };
    expect(factsWith({ qcdEventEvidence: [evidence] }, [dated])?.[0]?.transferDate).toBe(
      '2030-12-01',
    );
  });

  // After the kind come the evidence's `directTransfer` and the two expected flags. The executed
  // row always says false for `splitInterest` and true for `directTransfer`, so the kind overrides
  // the first. For "other" and "unknown" the transfer is not direct even though both sides say it
  // was.
  test.each([
    ['splitInterest', true, true, true],
    ['directQcd', false, false, false],
    ['other', true, false, false],
    ['unknown', true, false, false],
  ] as const)('that was "%s"', (transactionKind, stated, splitInterest, directTransfer) => {
    const row = { ...evidence, transactionKind, directTransfer: stated };
    expect(factsWith({ qcdEventEvidence: [row] }, [executed])).toMatchObject([
      { transactionKind, splitInterest, directTransfer },
    ]);
  });
});

describe("a year's gifts", () => {
  const mark = (state: string, qcd: 'complete' | 'unknown') => ({
    taxYear: 2030,
    state,
    qcd,
    provenance,
  });
  const other = { ...executed, eventId: 'qcd-2' };

  // Withholding covers the whole list: `other` is sound in the third case and still goes. The last
  // mark is written "nj" to show that states match regardless of case.
  test.each<[string, Partial<StateTaxPlanFacts>, StateQcdEvent[] | undefined]>([
    ['evidence of a gift that was not executed', { qcdEventEvidence: [evidence] }, [other]],
    ['evidence given twice', { qcdEventEvidence: [evidence, evidence] }, [executed]],
    ['a gift executed twice', {}, [executed, executed, other]],
    ['a year that nobody observed', {}, undefined],
    [
      'a mark that there may be more',
      { annualEvidenceCompleteness: [mark('nj', 'unknown')] },
      [executed],
    ],
  ])('are all withheld by %s', (_, stored, events) => {
    expect(factsWith(stored, events)).toBeUndefined();
  });

  test('are none in a year that was observed or certified', () => {
    expect(factsWith({}, [])).toStrictEqual([]);
    // A certificate of completeness replaces the observation: `events` is undefined here, yet the
    // year counts as having no gifts.
    const certified = { annualEvidenceCompleteness: [mark('NJ', 'complete')] };
    expect(factsWith(certified, undefined)).toStrictEqual([]);
  });

  // The household lives in KS until June and in NJ from July. The unknown mark for KS is enough,
  // although NJ is asked about, is marked complete and the year was observed.
  test('are withheld by a mark of the state that was left', () => {
    const moved = { state: 'KS', stateMoves: [{ fromYear: 2030, fromMonth: 7, state: 'NJ' }] };
    const annualEvidenceCompleteness = [mark('KS', 'unknown'), mark('NJ', 'complete')];
    expect(factsWith({ annualEvidenceCompleteness }, [], moved)).toBeUndefined();
  });

  test('are not observed by an empty projection where there is evidence of some', () => {
    const plan = coupleWithStateFacts({ qcdEventEvidence: [evidence] });
    expect(qcdEmptyRuntimeIsUnobserved(plan, 2030, 'NJ')).toBe(true);
    expect(qcdEmptyRuntimeIsUnobserved(plan, 2031, 'NJ')).toBe(false);
  });
});

// "a" is seen again at place 2 and "b" at place 4. The third "a", at place 3, is not reported
// again.
test('an identity that repeats is told once, by its second row', () => {
  const rows = ['a', 'b', 'a', 'a', 'b'].map((eventId, place) => ({ ...executed, eventId, place }));
  expect(repeatedQcdIdentities(rows).map(({ place }) => place)).toStrictEqual([2, 4]);
});
