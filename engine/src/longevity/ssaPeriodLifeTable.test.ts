/*
 * Guards the life table twice: a hash and the column lengths catch any changed entry, and
 * expectancies recomputed from the mortalities have to match the stored ones.
 */
import { expect, test } from 'vitest';
import { sha256 } from '../foundation/structuralIds.ts';
import { SSA_PERIOD_LIFE_TABLE } from './ssaPeriodLifeTable.ts';
import { expectedYears, survivalCurve } from './survival.ts';

const { source, male, female } = SSA_PERIOD_LIFE_TABLE;

test('the columns are those that were read', () => {
  expect(sha256(JSON.stringify({ male, female }))).toBe(source.columnsSha256);
  expect([male.q, male.e, female.q, female.e].map(({ length }) => length)).toEqual(
    Array.from({ length: 4 }, () => source.rows),
  );
});

test.each(['male', 'female'] as const)('life expectancies of %s follow from the deaths', (sex) => {
  for (let age = 0; age <= 110; age += 1) {
    const years = expectedYears(survivalCurve(age, sex).survivalTo);
    // A missing entry reads as 0 and fails, because `expectedYears` starts at 0.5. The message
    // names the age.
    expect(Math.abs(years - (SSA_PERIOD_LIFE_TABLE[sex].e[age] ?? 0)), `${age}`).toBeLessThan(0.01);
  }
});
