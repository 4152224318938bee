/*
 * Runs the cross-field checks of a plan one after another, passing each the same issue callback. A
 * context derived from the plan is shared by the checks that look up ids. Three early checks also
 * return whether ids are ambiguous, and their answers decide whether the references of retirement
 * actions can be checked at all.
 */
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { checkAmbiguousAccountIds } from './accountIds.ts';
import { checkAccountCrossFieldRules } from './accounts.ts';
import { checkRetirementActionEligibilityFacts } from './actionEligibilityFacts.ts';
import { planCrossFieldContext } from './context.ts';
import {
  checkOneTimeGoalWindows,
  checkRequiredSpendingFloor,
  checkSpendingPhasesPerson,
} from './expenses.ts';
import { checkFederalAuditPlanFacts } from './federalAuditFacts.ts';
import { checkAmbiguousActionPersonIds, checkFilingStatusPersonCount } from './household.ts';
import { checkIncomePersonReferences, checkRecurringIncomeWindows } from './incomes.ts';
import { checkInheritedIraAggregationFacts } from './inheritedIras.ts';
import {
  checkCareEventPersonReferences,
  checkIncomeFloorLadders,
  checkInsuranceCrossFieldRules,
} from './insuranceAndIncomeFloor.ts';
import { checkRetirementActionAnnualTaxFacts } from './iraFilingSources.ts';
import {
  checkDuplicateRetirementActionIds,
  checkRetirementActionReferences,
} from './retirementActions.ts';
import { checkStateTaxPlanFacts } from './stateTaxFacts.ts';
import { checkRothConversionFillToTarget } from './strategies.ts';

/** Runs the checks that need the whole plan. Issues are listed in the order of the calls. */
export function runPlanCrossFieldChecks(plan: Plan, addIssue: AddIssue): void {
  // Built once for the whole run. A check that defaults its context would otherwise derive it
  // again from the plan.
  const context = planCrossFieldContext(plan);
  // This flag and the two below are stored before they are combined, so that all three checks run
  // and report. If they were called inside the condition, && would stop at the first ambiguity and
  // the issues of the later checks would be lost.
  const duplicateActions = checkDuplicateRetirementActionIds(plan, addIssue, context);
  checkFilingStatusPersonCount(plan, addIssue);
  const ambiguousPeople = checkAmbiguousActionPersonIds(plan, addIssue, context);
  const ambiguousAccounts = checkAmbiguousAccountIds(plan, addIssue, context);
  checkInheritedIraAggregationFacts(plan, addIssue);
  checkRetirementActionAnnualTaxFacts(plan, addIssue, context);
  checkRetirementActionEligibilityFacts(plan, addIssue, context);
  // If several rows have the same id, it is unclear to which of them an action refers.
  if (!duplicateActions && !ambiguousPeople && !ambiguousAccounts) {
    checkRetirementActionReferences(plan, addIssue, context);
  }
  // From here on the checks run whatever the flags say, so a shared id does not hide mistakes in
  // incomes, insurance or spending.
  checkAccountCrossFieldRules(plan, addIssue, context);
  checkIncomePersonReferences(plan, addIssue, context);
  checkInsuranceCrossFieldRules(plan, addIssue, context);
  checkCareEventPersonReferences(plan, addIssue, context);
  checkIncomeFloorLadders(plan, addIssue, context);
  checkRecurringIncomeWindows(plan, addIssue);
  checkRothConversionFillToTarget(plan, addIssue);
  checkSpendingPhasesPerson(plan, addIssue, context);
  checkRequiredSpendingFloor(plan, addIssue);
  checkOneTimeGoalWindows(plan, addIssue);
  checkFederalAuditPlanFacts(plan, addIssue);
  checkStateTaxPlanFacts(plan, addIssue);
}
