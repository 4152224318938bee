import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { checkAccountCrossFieldRules } from './accounts.ts';
import { checkRetirementActionAnnualTaxFacts } from './annualFilingSources.ts';
import { planCrossFieldContext } from './context.ts';
import { checkRetirementActionEligibilityFacts } from './eligibilityFacts.ts';
import {
  checkAmbiguousAccountIds,
  checkAmbiguousActionPersonIds,
  checkCareEventPersonReferences,
  checkDuplicateRetirementActionIds,
  checkFilingStatusPersonCount,
  checkIncomePersonReferences,
} from './idsAndReferences.ts';
import { checkInheritedIraAggregationFacts } from './inheritedIraPools.ts';
import { checkRetirementActionReferences } from './retirementActions.ts';
import {
  checkIncomeFloorLadders,
  checkInsuranceCrossFieldRules,
  checkOneTimeGoalWindows,
  checkRecurringIncomeWindows,
  checkRequiredSpendingFloor,
  checkRothConversionFillToTarget,
  checkSpendingPhasesPerson,
} from './sections.ts';
import { checkFederalAuditPlanFacts, checkStateTaxPlanFacts } from './taxFacts.ts';

/** What only a whole plan can tell. People see the issues in this order. */
export function runPlanCrossFieldChecks(plan: Plan, addIssue: AddIssue): void {
  const context = planCrossFieldContext(plan);
  const duplicateActions = checkDuplicateRetirementActionIds(plan, addIssue, context);
  checkFilingStatusPersonCount(plan, addIssue);
  const ambiguousPeople = checkAmbiguousActionPersonIds(plan, addIssue, context);
  const ambiguousAccounts = checkAmbiguousAccountIds(plan, addIssue, context);
  checkInheritedIraAggregationFacts(plan, addIssue);
  checkRetirementActionAnnualTaxFacts(plan, addIssue, context);
  checkRetirementActionEligibilityFacts(plan, addIssue, context);
  // A reference cannot be judged against an id that several rows carry.
  if (!duplicateActions && !ambiguousPeople && !ambiguousAccounts) {
    checkRetirementActionReferences(plan, addIssue, context);
  }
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
