import { expect, test } from 'vitest';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { guardrailSentence } from './marketTexts.ts';

const withGuardrails = (lower: number | null, upper: number | null, requiredAnnual?: number) => {
  const plan = exampleCouple.build();
  Object.assign(plan.expenses, {
    ...(requiredAnnual !== undefined && { requiredAnnual }),
    spendingPolicy: {
      mode: 'riskBasedGuardrails',
      lowerBalanceThresholdPct: lower,
      upperBalanceThresholdPct: upper,
    },
  });
  return guardrailSentence(plan);
};

test.each([
  [[70, 160, 60_000], /falls when savings drop below \$[\d,]+, and rises when they pass \$[\d,]+,/],
  [[null, 160, 60_000], /spending rises when they pass/],
  [[null, null, 60_000], /until their balances are worked out/],
  [[160, 70, 60_000], /Work them out again/],
  [[70, 160], /cannot cut spending/],
] as const)('guardrails at %o say when spending changes', ([lower, upper, required], text) => {
  expect(withGuardrails(lower, upper, required)).toMatch(text);
});

test('a plan without such a rule says nothing', () => {
  expect(guardrailSentence(exampleCouple.build())).toBeNull();
});
