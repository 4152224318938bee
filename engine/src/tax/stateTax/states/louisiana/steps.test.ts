/*
 * Runs sets of distributions through Louisiana's record and checks the total exempted, then any
 * warning codes in order. The cases separate the two exemptions: one without a limit or an age,
 * the other capped for each person from 65 on.
 */
import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

/**
 * Extra facts are spread last, so a case can change the owner, age or plan state.
 */
const paid = (
  sourceKind: RetirementDistributionFact['sourceKind'],
  federallyIncludedAmount: number,
  facts: Partial<RetirementDistributionFact> = {},
) => distribution({ sourceKind, federallyIncludedAmount, ...facts });

// In 2026, La. R.S. 47:44.1 exempts 12,324 per person from age 65 on, and 47:44.2 exempts federal
// retirement in full.
test.each([
  ['one cap a person', [paid('ira', 8_000), paid('ordinaryPrivatePension', 9_000)], [12_324]],
  ['nothing more before 65', [paid('ira', 8_000, { recipientAgeYears: 64.9 })], [0]],
  [
    'federal pay beside the cap, at any age',
    [
      paid('federalCivilService', 30_000),
      paid('militaryRetirement', 20_000, { ownerPersonId: 'ben', recipientAgeYears: 50 }),
      paid('railroadTier1', 5_000),
      paid('ira', 20_000),
    ],
    [67_324],
  ],
  [
    'its own public pensions in full, not those of other states',
    [
      paid('stateLocalPublic', 30_000, { planJurisdiction: 'LA' }),
      paid('stateLocalPublic', 30_000, { planJurisdiction: 'TX' }),
    ],
    [42_324],
  ],
  [
    'no pension of unknown source',
    [paid('unknownPublic', 8_000), paid('unknownPrivate', 8_000)],
    [0, 'la-44-2-unknown-public', 'la-44-1-unknown-source', 'la-44-1-unknown-source'],
  ],
  [
    'federal pay at an unknown age too',
    [paid('federalCivilService', 8_000, { recipientAgeKnown: false })],
    [8_000, 'la-retirement-age-unknown'],
  ],
])('Louisiana exempts %s', (_, rows, expected) => {
  // In the federal case, 30,000 + 20,000 + 5,000 are exempt in full and the IRA of 20,000 adds
  // 12,324, which makes 67,324. An unknown public pension warns once under each exemption.
  expect(retirementRelief(recordOf('LA'), rows)).toStrictEqual(expected);
});
