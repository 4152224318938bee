import { describe, expect, test } from 'vitest';
import { totalIncluded } from './distributionRows.ts';
import { militaryRetirementSubtraction } from './militarySubtraction.ts';
import type { MilitaryRetirementExclusion } from './records/stateRecord.ts';
import { distribution } from './testing/stateTaxYear.ts';

const georgia: MilitaryRetirementExclusion = {
  byAge: [
    { minAge: 0, cap: 65_000 },
    { minAge: 65, cap: 0 },
  ],
  survivor: 100,
};
const montana: MilitaryRetirementExclusion = { byAge: [{ minAge: 0 }], wageLimitWindowFrom: 2024 };

const retiredPay = (federallyIncludedAmount: number, recipientAgeYears = 60) =>
  distribution({
    sourceKind: 'militaryRetirement',
    federallyIncludedAmount,
    recipientAgeYears,
    paymentsBeganYear: 2020,
  });
const survivorBenefit = distribution({
  sourceKind: 'militarySurvivor',
  federallyIncludedAmount: 10_000,
});
const wages = (amount: number) => [{ ownerPersonId: 'ann', wages: amount }];

describe('military retired pay', () => {
  test.each([
    ['is subtracted up to the cap of the age', georgia, retiredPay(80_000), 65_000, 15_000],
    ['finds no cap at a higher age', georgia, retiredPay(80_000, 66), 0, 80_000],
    ['goes to a survivor outside the cap', georgia, survivorBenefit, 10_000, 0],
    [
      'is subtracted by a percentage',
      { ...montana, percent: 50 },
      retiredPay(40_000),
      20_000,
      20_000,
    ],
  ])('%s', (_, exclusion, row, subtracted, left) => {
    const result = militaryRetirementSubtraction(exclusion, [row], 2026, wages(100_000));
    expect(result).toMatchObject({ subtracted, warnings: [] });
    expect(totalIncluded(result.rows)).toBe(left);
    expect(result.rows).toHaveLength(left === 0 ? 0 : 1);
  });

  test.each([
    [2023, 0],
    [2024, 30_000],
    [2028, 30_000],
    [2029, 0],
  ])('in the five years from the start of the window: %d', (year, subtracted) => {
    const result = militaryRetirementSubtraction(
      montana,
      [retiredPay(40_000)],
      year,
      wages(30_000),
    );
    expect(result.subtracted).toBe(subtracted);
  });

  test.each([
    ['paymentsBeganYear', montana, { paymentsBeganYear: undefined }, wages(1)],
    ['ownerStateTaxFacts.wages', montana, {}, undefined],
    ['recipientAgeYears', georgia, { recipientAgeKnown: false }, wages(1)],
  ])('stays taxed for want of %s', (missingFact, exclusion, unknown, owners) => {
    const row = { ...retiredPay(40_000), ...unknown } as ReturnType<typeof distribution>;
    expect(militaryRetirementSubtraction(exclusion, [row], 2026, owners)).toMatchObject({
      subtracted: 0,
      rows: [row],
      warnings: [{ code: 'state-military-facts-unknown', missingFacts: [missingFact] }],
    });
  });

  test('has a higher cap beside wages', () => {
    const exclusion = { byAge: [{ minAge: 0, cap: 17_500 }], wageAddition: 17_500 };
    const subtractedBeside = (amount: number) =>
      militaryRetirementSubtraction(exclusion, [retiredPay(50_000)], 2026, wages(amount))
        .subtracted;
    expect([17_500, 17_501].map(subtractedBeside)).toStrictEqual([17_500, 35_000]);
  });
});
