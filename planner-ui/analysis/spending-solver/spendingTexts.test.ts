import { expect, test } from 'vitest';
import { createDecisionContext } from '#engine/decisions/evaluateCandidate.ts';
import { solveMaxSustainableSpending } from '#engine/decisions/spendingSolver.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { mostThatLasts, type SpendingAnswer } from './spendingAnswer.ts';
import { amountsToTry, type SpendingFinding } from './spendingOdds.ts';
import { spendingVerdict } from './spendingTexts.ts';

const plan = noAnnuityBrokerage.build();
const context = createDecisionContext(plan, {
  startYear: EXAMPLE_FIXED_YEAR,
  taxCalculator: taxCalculatorFor(plan),
});

function answerOf(maxSimulations = 25, change: Partial<SpendingAnswer> = {}): SpendingAnswer {
  return {
    ...solveMaxSustainableSpending(context, { maxSimulations }),
    plan,
    currentBaseAnnual: plan.expenses.baseAnnual,
    estateFloorTodayDollars: 0,
    evidence: null,
    ...change,
  };
}

/** `odds` are amounts, each with the percentage of markets in which it lasts. */
const found = (most: number, odds: readonly (readonly [number, number])[]): SpendingFinding => ({
  answer: answerOf(),
  most,
  odds: odds.map(([amount, percent]) => ({
    amount,
    markets: { rate: percent / 100, pathCount: 1_000 },
  })),
});

test.each([
  [
    [
      [92_500, 39],
      [76_200, 69],
      [66_800, 84],
    ],
    'About $66,800 a year, or $92,500 if markets stay steady',
    'Markets vary: $66,800 a year lasted in 840 of 1,000 of them, $92,500 in only 390 of 1,000.',
  ],
  [
    // $99,000 is likely to last, but is above the highest amount for steady markets.
    [
      [99_000, 80],
      [92_500, 85],
    ],
    'Up to $92,500 a year',
    'Markets vary: $92,500 a year lasted in 850 of 1,000 of them.',
  ],
  [
    [
      [92_500, 39],
      [26_000, 61],
    ],
    'Up to $92,500 a year, but only if markets stay steady',
    'Markets vary: even $26,000 a year lasted in 610 of 1,000 of them.',
  ],
] as const)('of %j, the amount that is likely to last comes first', (odds, headline, text) => {
  expect(spendingVerdict(found(92_500, odds))).toMatchObject({ headline, text });
});

test.each([
  [3, ['Stopped before converging to $500; the result is a feasible lower bound.']],
  [25, []],
])('after %d projections it says whether more could last', (maxSimulations, notes) => {
  const finding = { ...found(50_000, [[50_000, 80]]), answer: answerOf(maxSimulations) };
  expect(spendingVerdict(finding).notes).toEqual(notes);
});

test('whoever uses the answer is not offered a little more each time', () => {
  const most = answerOf().maxBaseAnnual ?? 0;
  const whereOneSpends = (currentBaseAnnual: number) =>
    mostThatLasts(answerOf(25, { currentBaseAnnual, sustainsCurrentBase: null }));
  expect(whereOneSpends(most - 200)).toBe(most - 200);
  expect(whereOneSpends(most - 600)).toBe(most);
  expect(whereOneSpends(most + 10_000)).toBe(most);
});

test('tries the exact amount first, then less and less, with the plan’s own among them', () => {
  expect(amountsToTry(92_512.4, 76_200).slice(0, 4)).toEqual([92_512.4, 76_200, 66_800, 56_700]);
  expect(amountsToTry(92_500, 80_000).slice(0, 3)).toEqual([92_500, 80_000, 78_600]);
  expect(amountsToTry(80_000, 88_000).slice(0, 3)).toEqual([88_000, 80_000, 68_000]);
  expect(amountsToTry(150, 0)).toEqual([150, 100]);
});
