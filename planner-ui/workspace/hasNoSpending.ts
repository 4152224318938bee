import type { Plan } from '#engine/model/plan.ts';

/** Money that nobody spends lasts for ever, which says nothing of the plan. */
export function hasNoSpending({ expenses }: Plan): boolean {
  const { baseAnnual, requiredAnnual = 0, idealAnnual = 0, excessAnnual = 0 } = expenses;
  const isAmortized = expenses.spendingPolicy?.mode === 'abw';
  return !isAmortized && baseAnnual + requiredAnnual + idealAnnual + excessAnnual === 0;
}
