import { expect, test } from 'vitest';
import { createDecisionContext } from '#engine/decisions/evaluateCandidate.ts';
import { solveMaxSustainableSpending } from '#engine/decisions/spendingSolver.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { spendingVerdict } from './spendingTexts.ts';

test.each([
  [3, ['Stopped before converging to $500; the result is a feasible lower bound.']],
  [25, []],
])('after %d projections it says whether more could last', (maxSimulations, notes) => {
  const plan = noAnnuityBrokerage.build();
  const context = createDecisionContext(plan, {
    startYear: EXAMPLE_FIXED_YEAR,
    taxCalculator: taxCalculatorFor(plan),
  });
  const verdict = spendingVerdict({
    ...solveMaxSustainableSpending(context, { maxSimulations }),
    plan,
    currentBaseAnnual: plan.expenses.baseAnnual,
    estateFloorTodayDollars: 0,
    evidence: null,
  });
  expect(verdict.headline).toMatch(/^Up to \$[\d,]+ a year/);
  expect(verdict.notes).toEqual(notes);
});

test('whoever uses the answer is not offered a little more each time', () => {
  const plan = noAnnuityBrokerage.build();
  const context = createDecisionContext(plan, {
    startYear: EXAMPLE_FIXED_YEAR,
    taxCalculator: taxCalculatorFor(plan),
  });
  const solved = solveMaxSustainableSpending(context);
  const whereOneSpends = (below: number) =>
    spendingVerdict({
      ...solved,
      plan,
      currentBaseAnnual: (solved.maxBaseAnnual ?? 0) - below,
      estateFloorTodayDollars: 0,
      evidence: null,
    }).comparison;
  expect(whereOneSpends(200)).toMatch(/^Your plan spends \$[\d,]+, and hardly more would last\.$/);
  expect(whereOneSpends(600)).toBe('That is $600 more than your plan spends now.');
});
