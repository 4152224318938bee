import { expect, test } from 'vitest';
import { realPresentValue, realYieldAt } from '../markets/realYieldCurve.ts';
import type { TipsLadder } from '../model/insuranceAndIncomeFloor.ts';
import { REAL_YIELD_CURVE_2026 } from '../params/planningFigures.ts';
import {
  buildLadder,
  ladderIncomeYieldPct,
  ladderRemainingFace,
  planLadderWindow,
  priceRung,
  quotePlanLadder,
} from './bondLadder.ts';

const curve = REAL_YIELD_CURVE_2026;

test.each([
  [3, 1.93],
  [5, 1.93],
  [6, 1.995],
  [15, 2.37],
  [40, 2.73],
])('over %d years the real yield is %d%%', (years, yieldPct) => {
  expect(realYieldAt(curve, years)).toBeCloseTo(yieldPct, 12);
});

test('a curve without points yields nothing', () => {
  expect(realYieldAt({ ...curve, points: [] }, 5)).toBe(0);
});

test('flows are discounted at the yield of their own year, and past ones are left out', () => {
  const flows = [
    { yearsFromNow: -1, realAmount: 1_000 },
    { yearsFromNow: 0, realAmount: 100 },
    { yearsFromNow: 10, realAmount: 100 },
  ];
  expect(realPresentValue(flows, curve)).toBeCloseTo(100 + 100 / 1.022 ** 10, 12);
});

const flat = { ...curve, points: [{ maturityYears: 1, realYieldPct: 2 }] };

test('on a level curve every bond costs its face', () => {
  expect(priceRung(1_000, 2, 7, flat)).toBeCloseTo(1_000, 9);
  expect(priceRung(1_000, 2, 0, flat)).toBe(0);
  // Two payouts of 102 at 2 %. The last bond has a face of 100. Its interest of 2 also counts in
  // the year before, so the first bond only needs a face of 98.04.
  const { rungs, totalCost } = buildLadder({
    annualRealIncome: 102,
    firstPayoutOffset: 1,
    payoutYears: 2,
    curve: flat,
  });
  expect(rungs.map(({ face }) => face)).toEqual([expect.closeTo(100 / 1.02, 9), 100]);
  expect(totalCost).toBeCloseTo(100 + 100 / 1.02, 9);
});

test('a ladder pays its income in every payout year, and coupons before', () => {
  const { annualRealIncomeByOffset, rungs } = buildLadder({
    annualRealIncome: 30_000,
    firstPayoutOffset: 5,
    payoutYears: 5,
    curve,
  });
  const [first = 0, ...later] = annualRealIncomeByOffset;
  expect(first).toBeGreaterThan(0);
  expect(later.slice(0, 3)).toEqual([first, first, first]);
  expect(later.slice(3)).toEqual(Array.from({ length: 5 }, () => expect.closeTo(30_000, 6)));
  expect(rungs.map(({ maturityOffset }) => maturityOffset)).toEqual([5, 6, 7, 8, 9]);
});

test('a bond that is paid out no longer counts as held', () => {
  const { rungs } = buildLadder({
    annualRealIncome: 102,
    firstPayoutOffset: 1,
    payoutYears: 2,
    curve: flat,
  });
  expect([0, 1, 2].map((offset) => ladderRemainingFace(rungs, offset))).toEqual([
    expect.closeTo(198.04, 2),
    100,
    0,
  ]);
});

const ladder: TipsLadder = {
  id: 'bridge',
  name: 'Bridge',
  purpose: 'bridge',
  startYear: 2030,
  endYear: 2034,
  annualRealAmount: 30_000,
};
const boughtIn = (year: number) => ({ purchase: { year, fundingAccountId: 'savings' } });

test.each<[string, Partial<TipsLadder>, readonly number[] | null]>([
  ['already owned', {}, [2025, 5, 5]],
  ['of one payout', { endYear: 2030 }, [2025, 5, 1]],
  ['already paying', { startYear: 2020 }, [2025, 1, 9]],
  ['bought before', boughtIn(2028), [2028, 2, 5]],
  ['bought after its first payout', boughtIn(2031), [2031, 1, 3]],
  ['over', { startYear: 2020, endYear: 2025 }, null],
  ['of nothing', { annualRealAmount: 0 }, null],
])('the payouts of a ladder: %s', (_, changes, expected) => {
  const window = planLadderWindow({ ...ladder, ...changes }, 2026);
  expect(window && [window.anchorYear, window.firstPayoutOffset, window.payoutYears]).toEqual(
    expected,
  );
  expect(quotePlanLadder({ ...ladder, ...changes }, 2026) === null).toBe(expected === null);
});

test('a quote names the calendar years, and what the money earns', () => {
  const quote = quotePlanLadder(ladder, 2026);
  expect(quote?.maturityYears).toEqual([2030, 2031, 2032, 2033, 2034]);
  expect(quote?.incomeYieldPct).toBeCloseTo((30_000 / (quote?.build.totalCost ?? 0)) * 100, 12);
  expect(quote?.build.totalCost).toBeCloseTo(
    realPresentValue(
      quote?.build.annualRealIncomeByOffset.map((realAmount, index) => ({
        yearsFromNow: index + 1,
        realAmount,
      })) ?? [],
      curve,
    ),
    6,
  );
});

test('a ladder without a cost has no yield', () => {
  const build = {
    rungs: [],
    totalCost: 0,
    targetAnnualRealIncome: 5,
    annualRealIncomeByOffset: [],
  };
  expect(() => ladderIncomeYieldPct(build)).toThrow(
    new RangeError(
      "A ladder's income yield needs a positive finite cost and a finite income; got cost 0 and income 5.",
    ),
  );
});
