/*
 * Checks when the card about guaranteed income appears and how it words its figures. The plans
 * share a level pension and a spending floor of 12,000 a year including Medicare, so the funded
 * share can be worked out by hand from the monthly pension.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { screened } from '../testing/screened.ts';
import { incomeFloorFunded } from './incomeFloorFunded.ts';

/** The yearly cost of Medicare. */
const MEDICARE = 2_434.8;

/**
 * Medicare is taken off the required amount so that both together make 12,000. The changes come
 * last and replace whole sections, so a new expenses section also drops the required amount.
 */
const annWith = (monthlyAmount: number, changes: Record<string, object> = {}) =>
  screened({
    accounts: [
      { id: 'pension', type: 'pension', startAge: 60, monthlyAmount, colaPct: 0, survivorPct: 0 },
    ],
    expenses: { baseAnnual: 20_000, requiredAnnual: 12_000 - MEDICARE },
    ...changes,
  });

// 896 a month is 10,752 a year, or 89.6% of 12,000. The title rounds this to 90%, yet the card
// still appears because the limit is compared with the unrounded share.
test('a floor that is not quite paid is told by its rounded share', () => {
  const card = incomeFloorFunded.screen(annWith(896));
  expect(card?.title).toBe('Your essential-spending floor is 90% funded');
  expect(card?.evidence[0]?.value).toBe('89.6%');
  expect(card?.rationale).toMatch(
    /^Counted from 2026: the plan's first year: you reach retirement age in 2020\. Discounted on today's TIPS curve, your essential retirement spending/,
  );
  expect(card?.rationale).toContain('(90%)');
});

// Ben has no retirement age and his wages have no end, so he sets no date and Ann's retirement
// starts the count.
test('a couple is told whose retirement counts', () => {
  const ben = { ...ANN, id: 'ben', name: 'Ben', retirementAge: null };
  const wages = {
    type: 'wages',
    id: 'wages',
    personId: 'ben',
    annualGross: 9_000,
    endAge: null,
    realGrowthPct: 0,
  };
  const changes = { household: { people: [ANN, ben] }, incomes: [wages] };
  expect(incomeFloorFunded.screen(annWith(100, changes))?.rationale).toMatch(
    /Ann reaches retirement age in 2020; Ben works through the plan, so the count starts at Ann's retirement\. .* your household's essential/,
  );
});

// 900 a month is 10,800 a year, exactly 90%, which already counts as enough.
test.each([
  ['all but a tenth is paid', annWith(900)],
  ['no floor is set', annWith(100, { expenses: { baseAnnual: 20_000 } })],
])('no card where %s', (_, ctx) => {
  expect(incomeFloorFunded.screen(ctx)).toBeNull();
});
