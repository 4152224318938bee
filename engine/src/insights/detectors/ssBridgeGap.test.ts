/*
 * Checks the sizing of a bridge on its own first, then the card that is built from it. The sizing
 * cases share one birth date, so the gap years follow from the claim age, the retirement and the
 * current year. The card tests start from a plan in which Ann waits until 70 and change parts of
 * it, down to the cases where no card may appear.
 */
import { expect, test } from 'vitest';
import type { ClaimAge } from '../../model/incomes.ts';
import { REAL_YIELD_CURVE_2026 } from '../../params/planningFigures.ts';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { sizeBridge } from '../bridgeSizing.ts';
import { previewed, screened } from '../testing/screened.ts';
import { ssBridgeGap } from './ssBridgeGap.ts';

const bridgeOf = (claimAge: ClaimAge, retirementYear: number, currentYear = 2026) =>
  sizeBridge({
    piaMonthly: 2_000,
    dob: { year: 1968, month: 5, day: 10 },
    claimAge,
    currentYear,
    retirementYear,
    curve: REAL_YIELD_CURVE_2026,
  });

// Born in 1968, this person reaches 62 in 2030 and 67 in 2035. The gap starts in the latest of
// three years: that of turning 62, that of retirement and the one after the current year. It ends
// in the year before the claim birthday, or in the year of that birthday if the claim age has
// extra months, so 67 and 3 months gives 2035. A claim at 62 leaves no gap, nor does one at 64 in
// 2032, the year of retirement.
test.each([
  [{ years: 67, months: 0 }, 2028, 2026, [2030, 2034]],
  [{ years: 67, months: 3 }, 2033, 2026, [2033, 2035]],
  [{ years: 70, months: 0 }, 2028, 2034, [2035, 2037]],
  [{ years: 62, months: 1 }, 2028, 2026, [2030, 2030]],
  [{ years: 62, months: 0 }, 2028, 2026, null],
  [{ years: 64, months: 0 }, 2032, 2026, null],
])('who claims at %o and retires in %i waits, as of %i, through %o', (age, retires, now, gap) => {
  const bridge = bridgeOf(age, retires, now);
  expect(bridge && [bridge.startYear, bridge.endYear]).toEqual(gap);
});

test('the ladder pays what a claim at 62 would', () => {
  const bridge = bridgeOf({ years: 67, months: 0 }, 2028);
  // A claim at 62 pays 70% of the 2,000 due at full retirement age: 1,400 a month or 16,800 a
  // year, here for the five years 2030 to 2034.
  expect(bridge).toMatchObject({ monthlyAge62Benefit: 1_400, annualRealAmount: 16_800, years: 5 });
  // At 2 % a year, the five payments are worth about 74,500 today. The ladder costs more, because
  // its bonds also pay interest before these payments.
  expect(bridge?.ladderCost).toBeGreaterThan(74_500);
  // The payments without any discount, 84,000, are the upper bound.
  expect(bridge?.ladderCost).toBeLessThan(5 * 16_800);
});

const cash = { id: 'cash', type: 'cash', balance: 300_000, annualContribution: 0 };
const benefit = (personId: string, years: number, changes: object = {}) => ({
  type: 'socialSecurity',
  id: `${personId}-benefit`,
  personId,
  piaMonthly: 2_000,
  earnings: null,
  claimAge: { years, months: 0 },
  ...changes,
});
const ben = { ...ANN, id: 'ben', name: 'Ben', dob: '1964-02-02' };
/**
 * Spans Ann's whole gap, 2027 to 2029, so tests that expect a card have to shorten it.
 */
const paid = {
  id: 'ladder',
  name: 'Ladder',
  purpose: 'floor',
  startYear: 2026,
  endYear: 2029,
  annualRealAmount: 5_000,
};
const waitingAnn = (changes: Record<string, object> = {}) =>
  screened({ accounts: [cash], incomes: [benefit('ann', 70)], ...changes });

test('a couple gets both its ladders, beside those that it has', () => {
  const ctx = waitingAnn({
    household: { filingStatus: 'marriedFilingJointly', people: [ANN, ben] },
    incomes: [benefit('ann', 70), benefit('ben', 67)],
    incomeFloor: { ladders: [{ ...paid, endYear: 2028 }] },
  });
  expect(ssBridgeGap.screen(ctx)?.evidence).toMatchObject([
    { value: '2027' },
    { value: '2030' },
    { year: 2026 },
    { value: '~$33,600/yr' },
  ]);
  const { years } = previewed(ssBridgeGap, ctx).evaluation.candidateResult;
  const incomes = years.slice(0, 6).map(({ incomes }) => Math.round(incomes.tipsLadder));
  // In 2026 the old ladder pays alone. Two bridges of 16,800 join it in 2027 and 2028 and go on
  // without it in 2029. In 2030 Ben's is the last, since he claims at 67 in 2031.
  expect(incomes).toEqual([5_000, 38_600, 38_600, 33_600, 16_800, 0]);
});

test('a bridge that no longer reaches the claim gets another beside it', () => {
  // Ends a year before the gap does, so it does not count as cover, yet it occupies the id that
  // the new bridge would get.
  const short = { ...paid, id: 'ss-bridge-preview-ann', endYear: 2028 };
  const { action } = ssBridgeGap.evaluate(waitingAnn({ incomeFloor: { ladders: [short] } }));
  expect(action).toMatchObject({
    patch: {
      incomeFloor: {
        ladders: [{ id: 'ss-bridge-preview-ann' }, { id: 'ss-bridge-preview-ann-more' }],
      },
    },
  });
});

const working = { people: [{ ...ANN, retirementAge: null }] };
const wages = {
  type: 'wages',
  id: 'wages',
  personId: 'ann',
  annualGross: 50_000,
  endAge: 70,
  realGrowthPct: 0,
};
/**
 * Turns 62 in 2052, too far ahead of 2026 for a card.
 */
const young = { people: [{ ...ANN, dob: '1990-05-10' }] };
/**
 * Her last year is 2029, the very year in which the bridge would end, so she would not see the
 * claim.
 */
const shortLived = {
  people: [{ ...ANN, longevity: { planningAge: 69, source: 'manual' } }],
};

test.each<[string, Record<string, object>]>([
  ['a ladder pays those years', { incomeFloor: { ladders: [paid] } }],
  ['the savings do not suffice', { accounts: [{ ...cash, balance: 40_000 }] }],
  ['she works until the claim', { household: working, incomes: [wages, benefit('ann', 70)] }],
  ['disability pays already', { incomes: [benefit('ann', 70, { disability: { onsetAge: 60 } })] }],
  ['the gap is decades ahead', { household: young }],
  ['she does not live to the claim', { household: shortLived }],
])('no card where %s', (_, changes) => {
  expect(ssBridgeGap.screen(waitingAnn(changes))).toBeNull();
});
