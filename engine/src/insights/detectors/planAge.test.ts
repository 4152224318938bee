import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import type { DetectorContext } from '../card.ts';
import { screened } from '../testing/screened.ts';
import { lawPackDrift } from './lawPackDrift.ts';
import { parsePlanUpdatedAtIso } from './saveStamp.ts';
import { stalePlanData } from './stalePlanData.ts';

test.each([
  ['2025-12-31T20:00:00-05:00', '2026-01'],
  ['2025-05-01T24:00:00Z', '2025-05'],
  ['2025-05-31T24:00:00.000Z', '2025-06'],
  ['2025-05-31T24:00:00.5Z', null],
  ['2016-12-31T23:59:60Z', '2017-01'],
  ['2016-12-31T18:59:60.25-05:00', '2017-01'],
  ['2016-12-30T23:59:60Z', null],
  ['2026-02-29T10:00:00Z', null],
  ['2026-02-28T10:00Z', null],
  ['2026-02-28T10:00:00', null],
])('%s was a moment of %s', (iso, month) => {
  const saved = parsePlanUpdatedAtIso(iso);
  expect(saved && `${saved.year}-${saved.month}`).toBe(month);
});

const savedIn = (updatedAtIso: string, startYear = 2026): DetectorContext => {
  const { plan, projection, params } = screened();
  return { plan: { ...plan, updatedAtIso }, projection: { ...projection, startYear }, params };
};

test('figures newer than the plan are named', () => {
  const rationaleOf = (ctx: DetectorContext) => lawPackDrift.screen(ctx)?.rationale;
  expect(rationaleOf(savedIn('2025-11-02T08:00:00Z'))).toContain(
    'saved in 2025, but brackets, limits, and tables now reflect the 2026 parameter set (data',
  );
  expect(rationaleOf(savedIn('2026-11-02T08:00:00Z', 2027))).toContain(
    'saved in 2026, but HSA limits and premium tax credit figures now reflect 2027 figures (data',
  );
  expect(rationaleOf(savedIn('2026-11-02T08:00:00Z'))).toBeUndefined();
  expect(rationaleOf(savedIn('2019-11-02T08:00:00Z', 2040))).toBeUndefined();
});

test('a plan of another year is told by its age, as the reader has the date', () => {
  const evidenceOf = (ctx: DetectorContext) =>
    stalePlanData.screen(ctx)?.evidence.map(({ value }) => value);
  expect(evidenceOf(savedIn('2025-11-02T08:00:00Z'))).toEqual(['2025-11', '2026', '1 year']);
  expect(evidenceOf(savedIn('2023-11-02T08:00:00Z'))).toEqual(['2023-11', '2026', '3 years']);
  const newYear = savedIn('2026-01-01T02:00:00Z');
  expect(evidenceOf(newYear)).toBeUndefined();
  const planSavedOn = { year: 2025, month: '12' };
  expect(evidenceOf({ ...newYear, planSavedOn })).toEqual(['2025-12', '2026', '1 year']);
  expect(evidenceOf({ ...savedIn('yesterday'), planSavedOn })).toBeUndefined();
});
