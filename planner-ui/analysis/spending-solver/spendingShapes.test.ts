import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { planWithSpendingShape, type SolvedShape, spendingShapeRows } from './spendingShapes.ts';

const solved = (
  shape: SolvedShape['shape'],
  maxBaseAnnual: number | null,
  maxBaseAnnualRounding: SolvedShape['maxBaseAnnualRounding'] = 'down-to-hundred',
): SolvedShape => ({ shape, maxBaseAnnual, maxBaseAnnualRounding });

test('holds each shape against constant spending', () => {
  const differences = (...answers: SolvedShape[]) =>
    spendingShapeRows(answers).map(({ deltaVsFlatDollars }) => deltaVsFlatDollars);
  expect(differences(solved('flat', 52_400), solved('smile', 57_025, 'none'))).toEqual([
    null,
    4_625,
  ]);
  expect(differences(solved('flat', null, null), solved('smile', 57_000))).toEqual([null, null]);
});

test.each([
  [[solved('flat', 100), solved('flat', 100)], /lists flat twice/],
  [[solved('flat', null)], /a rounding but no amount/],
  [[solved('flat', -100)], /at or above 0; got -100/],
  [[solved('flat', 100, null)], /an amount but no rounding/],
  [[solved('flat', 52_450)], /not a whole multiple/],
  [[solved('smile', 100)], /needs a flat/],
])('refuses %o', (answers, reason) => {
  expect(() => spendingShapeRows(answers)).toThrow(reason);
});

test('gives a plan phases from retirement on, and a level to look for', () => {
  const plan = createEmptyPlan();
  plan.expenses.spendingPolicy = { mode: 'abw' };
  const { expenses } = planWithSpendingShape(plan, 'smile');
  expect(expenses.spendingPolicy).toBeUndefined();
  expect(expenses.phases.map(({ fromAge }) => fromAge)).toEqual([75, 85]);
  expect(plan.expenses).toMatchObject({ phases: [], spendingPolicy: { mode: 'abw' } });
});
