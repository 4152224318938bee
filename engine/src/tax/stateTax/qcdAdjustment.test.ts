/*
 * Runs lists of gifts, from none to two, through `stateDirectQcdCollectionAdjustment` under an
 * absent, a conforming or a capped policy. Each result is flattened into one list, so that the
 * amount and its warnings are compared together. No `creditedGift` is passed, so a conforming
 * state adds nothing here.
 */
import { expect, test } from 'vitest';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import { type DirectQcdPolicy, stateDirectQcdCollectionAdjustment } from './qcdAdjustment.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';
import { charitableGift } from './testing/charitableGift.ts';

/**
 * The delta comes first and the warning codes after it, so a warning that a case does not expect
 * fails it too.
 */
const changeAndWarnings = ({ taxableIncomeDelta, warnings }: StateAdjustment) => [
  taxableIncomeDelta,
  ...warnings.map(({ code }) => code),
];

const conforms: DirectQcdPolicy = { kind: 'conforms' };
const capped: DirectQcdPolicy = { kind: 'conformsWithAdoptedCap', annualCap: 10_000 };

// In the case of a partly used cap, the first gift finds 6,000 of the 10,000 left. The second can
// exclude at most 2,000 of its 3,000, so it adds at least 1,000 whatever the first one used.
test.each<[string, DirectQcdPolicy | undefined, StateQcdEvent[], (number | string)[]]>([
  ['no gift under an unknown policy', undefined, [], [0]],
  [
    'a gift under an unknown policy',
    undefined,
    [charitableGift()],
    [0, 'state-qcd-policy-unknown'],
  ],
  ['a gift that the state excludes too', conforms, [charitableGift()], [0]],
  [
    'a gift above what is left of the cap',
    capped,
    [
      charitableGift({ priorAnnualQcdAmountUsed: 4_000 }),
      charitableGift({ federalExcludedAmount: 3_000, otherwiseTaxableAmount: 2_000 }),
    ],
    [2_000],
  ],
  [
    'a cap for each owner',
    capped,
    [
      charitableGift({ federalExcludedAmount: 10_000 }),
      charitableGift({ federalExcludedAmount: 10_000, ownerPersonId: 'bob' }),
    ],
    [0],
  ],
  [
    'a gift of another kind',
    conforms,
    [charitableGift({ transactionKind: 'other' })],
    [0, 'state-qcd-direct-transfer-required'],
  ],
  [
    'a split-interest gift',
    conforms,
    [charitableGift({ splitInterest: true })],
    [0, 'state-qcd-split-interest-refused'],
  ],
  ['a gift of a nonresident', capped, [charitableGift({ residency: 'fullYearNonresident' })], [0]],
  [
    'a gift in a year of a move',
    conforms,
    [charitableGift({ residency: 'partYear' })],
    [0, 'state-qcd-residency-incomplete'],
  ],
])('%s', (_, packPolicy, events, expected) => {
  const adjustment = stateDirectQcdCollectionAdjustment({ events, packPolicy });
  expect(changeAndWarnings(adjustment)).toEqual(expected);
});
