import { expect, test, vi } from 'vitest';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { insightPreviewErrorSentence } from '../../explain/runErrorTexts.ts';
import { canCarryOut, carryOut, changeBetween } from './appliedChange.ts';
import { insightDetectorContext, screenInsights } from './screening.ts';
import { compareMonteCarloSuccessRates, formatMcDelta } from './successRateChange.ts';

test('a check that fails is counted, and the others stay', () => {
  const plan = noAnnuityBrokerage.build();
  const ctx = insightDetectorContext(plan, projectPlan(plan, { startYear: 2026 }));
  const whole = screenInsights(ctx);
  expect(whole.failed).toBe(0);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const withoutAccounts = { ...ctx, plan: { ...plan, accounts: null as never } };
  const part = screenInsights(withoutAccounts);
  expect(part.failed).toBeGreaterThan(0);
  expect(part.cards.length).toBeGreaterThan(0);
  expect(part.cards.length).toBeLessThan(whole.cards.length);
});

test.each([
  [0.0004, { flat: true }],
  [0.0006, { flat: false, good: true, text: '+0.1 pts' }],
  [0.0123, { flat: false, good: true, text: '+1.2 pts' }],
  [-0.004, { flat: false, good: false, text: '−0.4 pts' }],
])('a success rate that changes by %d reads %o', (delta, text) => {
  expect(formatMcDelta(delta)).toEqual(text);
});

test('rates of other markets are not compared, and the page says why', () => {
  const rate = { rate: 0.8, pathCount: 1_000, startYear: 2026 };
  expect(compareMonteCarloSuccessRates(rate, { ...rate, rate: 0.75 }).delta).toBeCloseTo(-0.05);
  const sentenceFor = (other: Partial<typeof rate>) => {
    try {
      return compareMonteCarloSuccessRates(rate, { ...rate, ...other });
    } catch (error) {
      return insightPreviewErrorSentence(error);
    }
  };
  expect(sentenceFor({ pathCount: 500 })).toContain('different numbers of simulated markets');
  expect(sentenceFor({ startYear: 2027 })).toContain('start in different years');
});

test('taking a change back leaves what was edited since', () => {
  const before = noAnnuityBrokerage.build();
  const after = structuredClone(before);
  after.expenses.baseAnnual = 50_000;
  after.expenses.idealAnnual = 9_000;
  const { operations, undo } = changeBetween(before, after);
  const plan = structuredClone(before);
  carryOut(plan, operations);
  expect(plan).toEqual(after);

  plan.expenses.bequestTargetDollars = 1;
  plan.assumptions.inflationPct = 9;
  expect(canCarryOut(plan, undo)).toBe(true);
  carryOut(plan, undo);
  const { expenses, assumptions } = before;
  expect(plan).toEqual({
    ...before,
    expenses: { ...expenses, bequestTargetDollars: 1 },
    assumptions: { ...assumptions, inflationPct: 9 },
  });
  // Edits a value that the change itself had set, so that the change cannot be undone any more.
  plan.expenses.baseAnnual = 60_000;
  expect(canCarryOut(plan, undo)).toBe(false);
});
