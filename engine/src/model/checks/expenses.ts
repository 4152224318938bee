/*
 * Checks that spending settings agree with each other and with the household, adding an issue for
 * each conflict and leaving the plan unchanged. The functions do not depend on each other's
 * results.
 */
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './household.ts';

export function checkSpendingPhasesPerson(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  const { phases, phasesAgeOf } = plan.expenses;
  const path = ['expenses', 'phasesAgeOf'];
  if (phasesAgeOf !== undefined) {
    refuseUnknownPerson(phasesAgeOf, path, personIds, addIssue);
  } else if (phases.length > 0 && plan.household.people.length > 1) {
    // A person who lives alone need not be named, because the phases can follow nobody else's age.
    addIssue(path, 'spending phases must name the person whose age they follow');
  }
}

export function checkRequiredSpendingFloor({ expenses }: Plan, addIssue: AddIssue): void {
  // The floor is optional, and one equal to the baseline is accepted.
  const { requiredAnnual, baseAnnual } = expenses;
  if (requiredAnnual !== undefined && requiredAnnual > baseAnnual) {
    addIssue(
      ['expenses', 'requiredAnnual'],
      'required annual spending cannot exceed baseline (target) annual spending',
    );
  }
}

export function checkOneTimeGoalWindows({ expenses }: Plan, addIssue: AddIssue): void {
  for (const [index, goal] of expenses.oneTimeGoals.entries()) {
    const { year, earliestYear, latestYear, allowPartialFunding, minFundingPct } = goal;
    const refuse = (member: string, message: string) => {
      addIssue(['expenses', 'oneTimeGoals', index, member], message);
    };
    // The window tests are independent, so each conflict gets its own issue: a goal year of 2029
    // with a window from 2030 to 2028 gives three.
    if (earliestYear !== undefined && latestYear !== undefined && earliestYear > latestYear) {
      refuse('earliestYear', 'earliestYear cannot be after latestYear');
    }
    if (earliestYear !== undefined && earliestYear > year) {
      refuse('earliestYear', 'earliestYear cannot be after the goal year');
    }
    if (latestYear !== undefined && latestYear < year) {
      refuse('latestYear', 'latestYear cannot be before the goal year');
    }
    // A minimum of 100 leaves no room for a partly funded goal, so the two settings contradict
    // each other. A missing minimum passes.
    if (allowPartialFunding === true && minFundingPct !== undefined && minFundingPct >= 100) {
      refuse('minFundingPct', 'partial funding requires a minimum funding percent below 100');
    }
  }
}
