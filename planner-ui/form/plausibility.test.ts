import { expect, test } from 'vitest';
import { warningFor } from './plausibility.ts';

const outsidePlan = { startYear: null, rothWindowEndYear: null };
const in2026 = { startYear: 2026, rothWindowEndYear: 2030 };

test.each([
  ['assumptions.inflationPct', [30, -30], [30.1, -30.1]],
  ['insurance.0.cashValueGrowthPct', [0, 50], [-0.5, 50.1]],
  ['assumptions.assetClassParams.bonds.volatilityPct', [100], [101]],
  ['accounts.3.balance', [99_999_999.99], [100_000_000]],
  ['strategies.itemizedDeductions.mortgageInterest', [1_000_000], [1_000_001]],
  ['expenses.phases.0.multiplier', [0.01], [0]],
  ['plan.unknown', [1e12, Number.NaN, null], []],
])('advises on %s', (path, usual, unusual) => {
  const warnings = (values: readonly (number | null)[]) =>
    values.map((value) => warningFor(path, value, outsidePlan));
  for (const warning of warnings(usual)) expect(warning).toBeNull();
  for (const warning of warnings(unusual)) expect(warning).toMatch(/\. Kept as entered\.$/);
});

test('says what becomes of a year before the plan’s first', () => {
  const path = 'strategies.rothConversion.startYear';
  expect(warningFor('incomes.4.startYear', 2026, in2026)).toBeNull();
  expect(warningFor('incomes.4.startYear', 2025, outsidePlan)).toBeNull();
  expect(warningFor('incomes.4.startYear', 2025, in2026)).toBe(
    "Before this plan's first year (2026). Kept as entered.",
  );
  expect(warningFor(path, 2020, in2026)).toBe(
    "Before this plan's first year (2026), so conversions run from 2026. Kept as entered.",
  );
  expect(warningFor(path, 2020, { ...in2026, rothWindowEndYear: 2024 })).toBe(
    "Before this plan's first year (2026), and the window ends in 2024, so no conversion runs. Kept as entered.",
  );
});
