/*
 * Runs Delaware's relief through the record for a given year and compares the excluded total and
 * the warning codes. The cases cover both sides of 60, the yearly military cap, and facts that are
 * unknown.
 */
import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

/**
 * `facts` is spread last, so a case can override any default, such as the owner or whether the age
 * is known.
 */
const paid = (
  sourceKind: RetirementDistributionFact['sourceKind'],
  federallyIncludedAmount: number,
  recipientAgeYears: number,
  facts: Partial<RetirementDistributionFact> = {},
) => distribution({ sourceKind, federallyIncludedAmount, recipientAgeYears, ...facts });

// 30 Del. C. § 1106(b)(3).
test.each([
  [
    2027,
    'the larger of two deductions before 60',
    [paid('employerPlan', 5_000, 58), paid('militaryRetirement', 14_000, 58)],
    [14_000],
  ],
  [2026, 'military pay up to an older cap', [paid('militaryRetirement', 14_000, 58)], [12_500]],
  [2026, 'no IRA before 60', [paid('ira', 5_000, 59.9)], [0]],
  [
    2026,
    'all retirement income together from 60',
    [paid('ira', 3_000, 62), paid('militaryRetirement', 20_000, 62)],
    [12_500],
  ],
  [
    2027,
    'more of military pay alone',
    [paid('ira', 3_000, 62), paid('militaryRetirement', 20_000, 62)],
    [15_000],
  ],
  [
    2026,
    'what is not known to be an early distribution',
    [
      paid('ira', 3_000, 62, { earlyDistributionDisqualifier: 'unknown' }),
      paid('ira', 2_000, 62, { earlyDistributionDisqualifier: 'true' }),
      paid('ira', 1_000, 62),
    ],
    [1_000, 'de-pension-early-unknown'],
  ],
  [
    2026,
    'nothing at an unknown age, or of an unknown source',
    [
      paid('ira', 3_000, 0, { recipientAgeKnown: false }),
      paid('unknownPublic', 3_000, 62, { ownerPersonId: 'ben' }),
    ],
    [0, 'de-pension-age-unknown', 'de-pension-source-unknown'],
  ],
])('in %d Delaware excludes %s', (year, _, rows, expected) => {
  // The list holds the total first, then warning codes in the order raised. In the last case the
  // rows need different owners: an unknown age skips its owner before sources are looked at, so
  // the source warning would not appear.
  expect(retirementRelief(recordOf('DE', year), rows, {}, year)).toStrictEqual(expected);
});
