import { expect, test } from 'vitest';
import { type FillTarget, sizeRothConversion } from './conversionSizing.ts';
import { sizingYearOf } from './testing/sizingYear.ts';

const target = (name: FillTarget['target'], targetValue: number | null): FillTarget => ({
  target: name,
  targetValue,
});

test.each([
  // The deduction of 32,200 is not taxed; above it, the bracket of 22 % ends at 211,400.
  [target('topOfBracket', 22), 211_400 + 32_200 - 50_000],
  [target('irmaaTier', 1), 218_000 - 50_000],
  // Four times the poverty line of two people: 15,650 and 5,500.
  [target('acaCliff', null), 84_600 - 50_000],
  [target('fixedMagi', 60_000), 10_000],
])('up to %j, a couple with 50,000 may convert %d', (to, amount) => {
  const sized = sizeRothConversion(to, sizingYearOf());
  expect(sized).toEqual({ ok: true, amount: expect.closeTo(amount, 1) });
});

test('excluded foreign income takes up room below a Medicare surcharge', () => {
  const year = sizingYearOf({ foreignExclusionAddback: 18_000 });
  expect(sizeRothConversion(target('irmaaTier', 1), year)).toEqual({
    ok: true,
    amount: expect.closeTo(218_000 - 50_000 - 18_000, 1),
  });
});

test('a surviving spouse is held to the surcharge tiers of one person', () => {
  const year = sizingYearOf({ filingStatus: 'qualifyingSurvivingSpouse' });
  expect(sizeRothConversion(target('irmaaTier', 1), year)).toEqual({
    ok: true,
    amount: expect.closeTo(109_000 - 50_000, 1),
  });
});

test.each([
  [target('topOfBracket', 37), {}, 'bad_target'],
  [target('topOfBracket', 23), {}, 'bad_target'],
  [target('irmaaTier', 2.5), {}, 'bad_target'],
  [target('irmaaTier', 0), {}, 'bad_target'],
  [target('fixedMagi', 0), {}, 'bad_target'],
  [target('fixedMagi', 50_000), {}, 'already_over_ceiling'],
  [target('acaCliff', null), { year: 2040 }, 'aca_nonactionable'],
])('%j with %j is refused: %s', (to, federal, reason) => {
  expect(sizeRothConversion(to, sizingYearOf(federal))).toEqual({ ok: false, reason });
});
