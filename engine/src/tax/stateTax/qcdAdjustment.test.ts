import { describe, expect, test } from 'vitest';
import { knownAmount } from '../knownMoney.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import {
  type DirectQcdPolicy,
  stateDirectQcdAdjustment,
  stateDirectQcdCollectionAdjustment,
} from './qcdAdjustment.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

const gift = (facts: Partial<StateQcdEvent> = {}): StateQcdEvent => ({
  eventId: 'gift',
  accountId: 'ira',
  ownerPersonId: 'ann',
  directTransfer: true,
  grossIraDistribution: 5_000,
  directCharityTransfer: 5_000,
  federalExcludedAmount: 5_000,
  federalTaxableAmount: 0,
  federalBasisAllocated: 0,
  residency: 'fullYearResident',
  ...facts,
});
const changeAndWarnings = ({ taxableIncomeDelta, warnings }: StateAdjustment) => [
  taxableIncomeDelta,
  ...warnings.map(({ code }) => code),
];

const conforms: DirectQcdPolicy = { kind: 'conforms' };
const capped: DirectQcdPolicy = { kind: 'conformsWithAdoptedCap', annualCap: 10_000 };
const kansas: DirectQcdPolicy = {
  kind: 'conforms',
  charitableCreditAdjustment: 'coveredCreditAddback',
};
const credited = (kansasCoveredCharitableCreditClaimed: boolean) =>
  gift({ kansasCoveredCharitableCreditClaimed });

test.each<[string, DirectQcdPolicy | undefined, StateQcdEvent[], (number | string)[]]>([
  ['no gift under an unknown policy', undefined, [], [0]],
  ['a gift under an unknown policy', undefined, [gift()], [0, 'state-qcd-policy-unknown']],
  ['a gift that the state excludes too', conforms, [gift()], [0]],
  [
    'a gift above what is left of the cap',
    capped,
    [
      gift({ priorAnnualQcdAmountUsed: 4_000 }),
      gift({ federalExcludedAmount: 3_000, otherwiseTaxableAmount: 2_000 }),
    ],
    [2_000],
  ],
  [
    'a cap for each owner',
    capped,
    [
      gift({ federalExcludedAmount: 10_000 }),
      gift({ federalExcludedAmount: 10_000, ownerPersonId: 'bob' }),
    ],
    [0],
  ],
  ['a gift that earned a credit in Kansas', kansas, [credited(true)], [5_000]],
  ['one that earned none', kansas, [credited(false)], [0]],
  ['one of which nobody knows', kansas, [gift()], [0, 'ks-qcd-charitable-credit-unknown']],
  [
    'a gift of another kind',
    conforms,
    [gift({ transactionKind: 'other' })],
    [0, 'state-qcd-direct-transfer-required'],
  ],
  [
    'a split-interest gift',
    conforms,
    [gift({ splitInterest: true })],
    [0, 'state-qcd-split-interest-refused'],
  ],
  ['a gift of a nonresident', capped, [gift({ residency: 'fullYearNonresident' })], [0]],
  [
    'a gift in a year of a move',
    conforms,
    [gift({ residency: 'partYear' })],
    [0, 'state-qcd-residency-incomplete'],
  ],
])('%s', (_, packPolicy, events, expected) => {
  const adjustment = stateDirectQcdCollectionAdjustment({ events, packPolicy });
  expect(changeAndWarnings(adjustment)).toEqual(expected);
});

describe('New Jersey, which excludes no gift', () => {
  const packPolicy: DirectQcdPolicy = { kind: 'noGeneralFederalExclusion' };
  const pool = {
    ownerPersonId: 'ann',
    december31IraValue: 87_000,
    allAnnualDistributions: 13_000,
    unrecoveredNjTaxedContributions: knownAmount(70_000),
  };

  test('taxes the gifts like any distribution, less what it taxed before', () => {
    const events = [
      gift({ directCharityTransfer: 1_000 }),
      gift({ directCharityTransfer: 2_000, federalTaxableAmount: 100 }),
      gift({ residency: 'fullYearNonresident' }),
    ];
    const adjustment = stateDirectQcdCollectionAdjustment({ events, packPolicy, njPools: [pool] });
    expect(changeAndWarnings(adjustment)).toEqual([800]);
  });

  test('refuses an owner of whom it knows no pool', () => {
    const events = [gift({ splitInterest: true }), gift({ ownerPersonId: 'bob' })];
    const adjustment = stateDirectQcdCollectionAdjustment({ events, packPolicy, njPools: [pool] });
    expect(changeAndWarnings(adjustment)).toEqual([
      0,
      'state-qcd-split-interest-refused',
      'nj-qcd-basis-unknown',
    ]);
  });

  test('prices the one gift of an older caller by its known basis', () => {
    const facts = { ...gift(), stateBasisFactsKnown: true, stateBasisRecovery: 1_500 };
    const policy = { ...packPolicy, citation: '', effectiveTaxYears: { from: 2026 } };
    expect(changeAndWarnings(stateDirectQcdAdjustment(facts, policy))).toEqual([3_500]);
  });
});
