import { expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import { inheritedForcedAmount } from './inheritedForcedAmount.ts';

// A beneficiary who was 53 in the year after the death has 33.4 years from then on.
test.each([
  [2022, true, 90_000, 0],
  [2023, true, 90_000, 100_000 / 33.4],
  [2025, true, 90_000, 100_000 / 31.4],
  [2025, true, 2_000, 2_000],
  [2025, true, 0, 0],
  [2025, false, 90_000, 0],
  [2032, false, 90_000, 90_000],
  [2040, true, 90_000, 90_000],
])('in %d, begun %s, %d leave %d', (year, decedentHadStartedRmds, balance, amount) => {
  const forced = inheritedForcedAmount({
    pack: packForYear(year).pack,
    year,
    ownerDeathYear: 2022,
    decedentHadStartedRmds,
    balance,
    startBalance: 100_000,
    beneficiaryAge: year - 1970,
  });
  expect(forced).toBeCloseTo(amount, 6);
});

test('a beneficiary whose expectancy has run out takes everything', () => {
  const forced = inheritedForcedAmount({
    pack: packForYear(2026).pack,
    year: 2026,
    ownerDeathYear: 2022,
    decedentHadStartedRmds: true,
    balance: 90_000,
    startBalance: 100_000,
    // At 99, in the year after the death, three years were left.
    beneficiaryAge: 102,
  });
  expect(forced).toBe(90_000);
});
