import { describe, expect, test } from 'vitest';
import { knownAmount } from '../../../knownMoney.ts';
import type { StateAdjustment } from '../../stateTaxTypes.ts';
import { charitableGift } from '../../testing/charitableGift.ts';
import { newJerseyCharitableGifts, newJerseySingleGift } from './charitableGifts.ts';

const changeAndWarnings = ({ taxableIncomeDelta, warnings }: StateAdjustment) => [
  taxableIncomeDelta,
  ...warnings.map(({ code }) => code),
];

describe('New Jersey', () => {
  const pool = {
    ownerPersonId: 'ann',
    december31IraValue: 87_000,
    allAnnualDistributions: 13_000,
    unrecoveredNjTaxedContributions: knownAmount(70_000),
  };

  test('taxes the gifts like any distribution, less what it taxed before', () => {
    const events = [
      charitableGift({ directCharityTransfer: 1_000 }),
      charitableGift({ directCharityTransfer: 2_000, federalTaxableAmount: 100 }),
      charitableGift({ residency: 'fullYearNonresident' }),
    ];
    const adjustment = newJerseyCharitableGifts(events, [pool]);
    expect(changeAndWarnings(adjustment)).toEqual([800]);
  });

  test('refuses an owner of whom it knows no pool', () => {
    const events = [
      charitableGift({ splitInterest: true }),
      charitableGift({ ownerPersonId: 'bob' }),
    ];
    const adjustment = newJerseyCharitableGifts(events, [pool]);
    expect(changeAndWarnings(adjustment)).toEqual([
      0,
      'state-qcd-split-interest-refused',
      'nj-qcd-basis-unknown',
    ]);
  });

  test('prices the one gift of an older caller by its known basis', () => {
    const facts = { ...charitableGift(), stateBasisFactsKnown: true, stateBasisRecovery: 1_500 };
    expect(changeAndWarnings(newJerseySingleGift(facts))).toEqual([3_500]);
  });
});
