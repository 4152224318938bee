import type { Plan } from '#engine/model/plan.ts';

/** Whether the plan has no spending. Its money then lasts forever, which says nothing about it. */
export function hasNoSpending({ expenses }: Plan): boolean {
  const { baseAnnual, requiredAnnual = 0, idealAnnual = 0, excessAnnual = 0 } = expenses;
  const isAmortized = expenses.spendingPolicy?.mode === 'abw';
  return !isAmortized && baseAnnual + requiredAnnual + idealAnnual + excessAnnual === 0;
}
