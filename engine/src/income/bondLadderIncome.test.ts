/*
 * Checks the yearly row of a TIPS ladder in each of its phases: not yet bought, bought but not yet
 * paying, paying, and frozen after the last death. The expected values are built from the quoted
 * rungs, so they follow the quote instead of repeating its prices. `rowIn` runs one ladder for one
 * year with steady 3 % inflation, and a test overrides just the ladder, the last year alive or the
 * price factor that it is about.
 */
import { expect, test } from 'vitest';
import { quotePlanLadder } from './bondLadder.ts';
import { type TipsLadderState, tipsLadderAnnualCashFlows } from './bondLadderIncome.ts';

const quote = quotePlanLadder(
  {
    id: 'bridge',
    name: 'Bridge',
    purpose: 'bridge',
    startYear: 2030,
    endYear: 2034,
    annualRealAmount: 30_000,
    purchase: { year: 2029, fundingAccountId: 'savings' },
  },
  2026,
);
if (quote === null) throw new Error('the ladder pays for five years');

const bridge: TipsLadderState = {
  id: 'bridge',
  anchorYear: quote.anchorYear,
  rungs: quote.build.rungs,
  scale: 1,
  purchase: { year: 2029, fundingAccountId: 'savings' },
  costReal: quote.build.totalCost,
};
const faces = quote.build.rungs.map(({ face }) => face);
/**
 * Relies on the rungs being in order of maturity, one a year: `faceFrom(2)` leaves out the bonds
 * of 2030 and 2031, and `faceFrom(5)` is 0.
 */
const faceFrom = (rung: number) => faces.slice(rung).reduce((sum, face) => sum + face, 0);

/** What a ladder pays in a year. Prices rise by 3 % a year, unless `inflFactor` says otherwise. */
function rowIn(
  year: number,
  ladder = bridge,
  { lastAliveYear = 2060, inflFactor = 1.03 ** (year - 2026) } = {},
) {
  const [row] = tipsLadderAnnualCashFlows({
    ladderStates: [ladder],
    year,
    startYear: 2026,
    anyAlive: year <= lastAliveYear,
    ladderLastAliveYear: lastAliveYear,
    inflFactor,
    inflFactorFrom: (from, to) => 1.03 ** Math.max(0, to - from),
  });
  return row;
}

test('a ladder waits, pays its real income, and is then worth nothing', () => {
  expect(rowIn(2028)).toEqual({ kind: 'none' });
  expect(rowIn(2029)).toEqual({
    kind: 'preFlow',
    ladderValue: expect.closeTo(faceFrom(0) * 1.03 ** 3, 6),
  });
  for (let year = 2030; year <= 2034; year += 1) {
    expect(rowIn(year)).toMatchObject({
      kind: 'flow',
      cash: expect.closeTo(30_000 * 1.03 ** (year - 2026), 6),
      // Leaves out the bond that matures this year, because its money is already in `cash`.
      ladderValue: expect.closeTo(faceFrom(year - 2029) * 1.03 ** (year - 2026), 6),
    });
  }
  expect(rowIn(2035)).toMatchObject({ kind: 'flow', cash: 0, taxable: 0, ladderValue: 0 });
});

test('inflation raises the principal, which is taxed at once; deflation lowers no tax', () => {
  const owned: TipsLadderState = {
    id: 'floor',
    anchorYear: 2025,
    rungs: [{ maturityOffset: 20, face: 200_000, couponRatePct: 2, cost: 200_000 }],
    scale: 0.5,
    costReal: 200_000,
  };
  const before = 1.03 ** 4;
  // Half of the 200,000 face is owned, so 2 % pays 2,000 in real terms. Prices stood at `before`
  // in 2030 and rise by 0.033, which adds 100,000 * 0.033 = 3,300 to the principal.
  expect(rowIn(2031, owned, { inflFactor: before + 0.033 })).toMatchObject({
    cash: expect.closeTo(2_000 * (before + 0.033), 6),
    taxable: expect.closeTo(2_000 * (before + 0.033) + 3_300, 6),
    record: { accretion: expect.closeTo(3_300, 6), maturingPrincipal: 0 },
  });
  // Prices fall from 1.03 ** 4 to 1, but the year's inflation is floored at 0, so the coupon alone
  // is taxed.
  expect(rowIn(2031, owned, { inflFactor: 1 })).toMatchObject({ taxable: 2_000 });
});

test('after the last death a ladder keeps what it held then', () => {
  // The rungs are counted as of 2031, at offset 2, but valued at the prices of 2033, hence 1.03 **
  // 7.
  expect(rowIn(2033, bridge, { lastAliveYear: 2031 })).toEqual({
    kind: 'frozen',
    ladderValue: expect.closeTo(faceFrom(2) * 1.03 ** 7, 6),
  });
});
