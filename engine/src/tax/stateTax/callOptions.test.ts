/*
 * Checks how `stateOptionsFromInput` merges the facts of a call's input into the calculator's
 * options. One group covers which charitable distributions win, the other whether a New Jersey
 * pool counts as complete once its total is compared with the year's distributions and gifts.
 */
import { describe, expect, test } from 'vitest';
import type { NjIraOwnerPool } from '../hsaAndNjIraYearFacts.ts';
import { knownAmount } from '../knownMoney.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import { stateOptionsFromInput } from './callOptions.ts';
import type { LegacyQcdFacts, StateTaxInput } from './stateTaxTypes.ts';
import { distribution, singleIn2026 } from './testing/stateTaxYear.ts';

const amounts = {
  ownerPersonId: 'ann',
  grossIraDistribution: 4_000,
  directCharityTransfer: 4_000,
  federalExcludedAmount: 4_000,
  federalTaxableAmount: 0,
  federalBasisAllocated: 0,
  residency: 'fullYearResident',
} as const satisfies LegacyQcdFacts;
/**
 * Its `eventId` and `accountId` equal those of the row `given` below, which is how the two are
 * recognised as one payment.
 */
const gift: StateQcdEvent = {
  ...amounts,
  eventId: 'gift',
  accountId: 'ira',
  directTransfer: true,
};

describe('the charitable distributions of a call', () => {
  const own = { qcdFacts: amounts, qcdEvents: [gift] };
  // A key with the value undefined differs from a missing key: the first says that the gifts are
  // withheld, the second leaves the options in force. Identical yearly facts stay two events
  // because their ids come from their index.
  test.each<[string, Partial<StateTaxInput>, object]>([
    ['the calculator’s own', {}, own],
    [
      'withheld by the input',
      { stateQcdEventFacts: undefined },
      { qcdEvents: undefined, qcdEventsWithheld: true, qcdFacts: undefined },
    ],
    [
      'none, by the input',
      { stateQcdEventFacts: [] },
      { qcdEvents: [], qcdEventsWithheld: false, qcdFacts: undefined },
    ],
    [
      'told without events',
      { stateQcdYearFacts: [amounts, amounts] },
      {
        qcdEvents: ['legacy-qcd-0', 'legacy-qcd-1'].map((id) => ({
          ...amounts,
          eventId: id,
          accountId: id,
          directTransfer: false,
        })),
      },
    ],
  ])('%s', (_, input, expected) => {
    expect(stateOptionsFromInput({ ...singleIn2026, ...input }, own)).toMatchObject(expected);
  });
});

describe('a New Jersey pool', () => {
  const pool: NjIraOwnerPool = {
    ownerPersonId: 'ann',
    december31IraValue: 90_000,
    allAnnualDistributions: 10_000,
    unrecoveredNjTaxedContributions: knownAmount(0),
  };
  const paid = distribution({ eventId: 'paid', accountId: 'ira', grossDistribution: 6_000 });
  const given = distribution({ eventId: 'gift', accountId: 'ira', grossDistribution: 4_000 });
  const { grossDistribution: _, ...unknownGross } = paid;

  // The gift's event supplies 4,000 and the row `given` is skipped, so 6,000 + 4,000 matches the
  // pool's 10,000; counting both would give 14,000. One row without a gross amount makes the whole
  // total unknown.
  test.each<[string, boolean, Partial<StateTaxInput>]>([
    ['agrees, with the gift counted once', true, {}],
    ['is unsettled while gifts are withheld', false, { stateQcdEventFacts: undefined }],
    [
      'is unsettled without a gross amount',
      false,
      { stateRetirementDistributions: [unknownGross, given] },
    ],
    [
      'agrees to half a cent',
      true,
      { stateRetirementDistributions: [{ ...paid, grossDistribution: 6_000.004 }, given] },
    ],
    [
      'disagrees by a cent',
      false,
      { stateRetirementDistributions: [{ ...paid, grossDistribution: 6_000.01 }, given] },
    ],
  ])('%s', (__, annualInputsComplete, input) => {
    const options = stateOptionsFromInput(
      {
        ...singleIn2026,
        stateNjIraOwnerPools: [pool],
        stateRetirementDistributions: [paid, given],
        stateQcdEventFacts: [gift],
        ...input,
      },
      {},
    );
    // The pool itself says nothing about completeness. Only an explicit false there would rule it
    // out regardless of the totals.
    expect(options.njIraOwnerPools).toStrictEqual([{ ...pool, annualInputsComplete }]);
  });
});
