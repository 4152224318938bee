import type { Plan } from '../model/planSchema.ts';

/**
 * Whether no living expenses are entered. Then it means nothing that the money lasts. False for
 * amortized spending, which follows the savings.
 */
export function hasNoSpending({ expenses }: Plan): boolean {
  const { baseAnnual, requiredAnnual = 0, idealAnnual = 0, excessAnnual = 0 } = expenses;
  const isAmortized = expenses.spendingPolicy?.mode === 'abw';
  return !isAmortized && baseAnnual + requiredAnnual + idealAnnual + excessAnnual === 0;
}
