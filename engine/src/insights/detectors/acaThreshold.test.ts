/*
 * Puts hand-set marketplace figures into one projected year and checks which of them produce a
 * card, how severe it is and what evidence it shows. The cases sit close to the detector's limits
 * for percentage and credit. The rounding of distances is tested apart from the cards.
 */
import { expect, test } from 'vitest';
import type { YearResult } from '../../projection/yearResult.ts';
import type { DetectorContext } from '../card.ts';
import { screened } from '../testing/screened.ts';
import { acaThresholdProximity, formatOverageDelta } from './acaThreshold.ts';

type Aca = NonNullable<YearResult['aca']>;

/** Ann, with these marketplace figures in the second year of the projection. */
function insuredAnn(aca: Partial<Aca>): DetectorContext {
  // Only the year at index 1, which is 2027 here, gets new figures. The cast lets a test name just
  // the fields it cares about.
  const { projection, ...ctx } = screened();
  const figures = { householdMagi: 64_000, federalPovertyLine: 15_960, modeledAllowablePtc: null };
  const years = projection.result.years.map((year, index) =>
    index === 1 ? { ...year, aca: { ...figures, ...aca } as Aca } : year,
  );
  return { ...ctx, projection: { ...projection, result: { ...projection.result, years } } };
}

test('an income just over the boundary is told with its distance', () => {
  const card = acaThresholdProximity.screen(
    insuredAnn({ cliffState: 'above-cliff', fplPct: 412.3712 }),
  );
  expect(card).toMatchObject({ title: 'ACA credit threshold proximity in 2027', severity: 'info' });
  // The overage is 412.3712 - 400 = 12.3712, told as 12, while the percentages keep two decimals.
  expect(card?.evidence.map(({ value, year }) => [value, year])).toEqual([
    ['$64,000', 2027],
    ['$15,960', 2027],
    ['412.37%', 2027],
    ['400.00%', 2027],
    ['12 percentage points', 2027],
  ]);
});

test('at the boundary a credit is at stake', () => {
  // A credit of exactly 1 is the smallest that still earns a card; the table below has 0.99.
  const edge = { cliffState: 'at-cliff', fplPct: 400, modeledAllowablePtc: 1 } as const;
  const card = acaThresholdProximity.screen(insuredAnn(edge));
  expect(card?.severity).toBe('attention');
  expect(card?.evidence.at(-1)?.value).toBe('$1');
});

// The two rows at 410 are near enough to the boundary, so only the state or the missing poverty
// line can rule them out.
test.each<[string, Partial<Aca>]>([
  ['the income is far over it', { cliffState: 'above-cliff', fplPct: 425.01 }],
  ['no credit can be priced', { cliffState: 'unsupported', fplPct: 410 }],
  [
    'the poverty line is unknown',
    { cliffState: 'above-cliff', fplPct: 410, federalPovertyLine: null },
  ],
  ['nothing is at stake', { cliffState: 'at-cliff', fplPct: 400, modeledAllowablePtc: 0.99 }],
])('no card where %s', (_, aca) => {
  expect(acaThresholdProximity.screen(insuredAnn(aca))).toBeNull();
});

test('a distance is told by two digits', () => {
  const deltas = [0.5, 1, 3.149, 12.345, 25, 123.4, 0.000_000_123_4, 0, Number.NaN];
  expect(deltas.map(formatOverageDelta)).toEqual([
    ...['0.50', '1.0', '3.1', '12', '25', '120', '0.00000012', '0', '0'],
  ]);
});
