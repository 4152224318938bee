import { expect, test } from 'vitest';
import { UNIFORM_LIFETIME_TABLE } from '../../params/lifeTables.ts';
import { JOINT_AND_LAST_SURVIVOR_TABLE, jointLifeTableDivisor } from './jointLifeTable.ts';

test.each([
  [75, 64, 25.3],
  [64, 75, 25.3],
  [20, 20, 72],
  [120, 119, 1.1],
  [125, 121, 1],
  [75, 19, undefined],
  [75.5, 64, undefined],
])('ages %d and %d have %d years', (ownerAge, spouseAge, years) => {
  expect(jointLifeTableDivisor(ownerAge, spouseAge)).toBe(years);
});

// For a spouse ten years younger, the joint table has the same years as the Uniform Lifetime Table.
// Only at 112, the published tables differ by a tenth.
test('a spouse ten years younger gives the uniform divisors', () => {
  const ages = Object.keys(UNIFORM_LIFETIME_TABLE)
    .map(Number)
    .filter((age) => age !== 112);
  expect(ages.map((age) => jointLifeTableDivisor(age, age - 10))).toEqual(
    ages.map((age) => UNIFORM_LIFETIME_TABLE[age]),
  );
});

test('nobody is expected to live longer for being older, or with an older spouse', () => {
  const rows = JOINT_AND_LAST_SURVIVOR_TABLE;
  expect(rows.map(({ length }) => length)).toEqual(rows.map((_, index) => index + 1));
  for (const [index, row] of rows.entries()) {
    expect(row, `${index + 20}`).toEqual(row.toSorted((a, b) => b - a));
    const next = rows[index + 1]?.slice(0, -1) ?? row;
    expect(
      next.every((years, younger) => years <= (row[younger] ?? 0)),
      `${index + 20}`,
    ).toBe(true);
  }
});
