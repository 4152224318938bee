/*
 * Refuses wages and Social Security of people who are not in the plan, and recurring incomes whose
 * last year lies before their first.
 */
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './household.ts';

export function checkIncomePersonReferences(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, income] of plan.incomes.entries()) {
    if (income.type !== 'wages' && income.type !== 'socialSecurity') continue;
    refuseUnknownPerson(income.personId, ['incomes', index, 'personId'], personIds, addIssue);
  }
}

export function checkRecurringIncomeWindows({ incomes }: Plan, addIssue: AddIssue): void {
  for (const [index, income] of incomes.entries()) {
    if (income.type !== 'recurring') continue;
    const { startYear, endYear } = income;
    // A null on either side skips the comparison. 2030 to 2030 passes as a window of one year,
    // while 2030 to 2029 is refused.
    if (startYear !== null && endYear !== null && endYear < startYear) {
      addIssue(
        ['incomes', index, 'endYear'],
        'a recurring income must end in or after the year it starts',
      );
    }
  }
}
