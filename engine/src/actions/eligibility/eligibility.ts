import type { Account } from '../../model/accounts.ts';
import { createActionReason } from '../../model/actionReasons.ts';
import type { Person } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { namedIn } from './commonRules.ts';
import { evaluateConversion } from './conversionEligibility.ts';
import { canonicalDecision, type EligibilityDecision } from './decision.ts';
import {
  buildRetirementActionEligibilityContextFromPlan,
  type RetirementActionEligibilityContext,
} from './eligibilityContext.ts';
import { evaluateQcd } from './qcdEligibility.ts';
import type { RetirementActionRuntimeEvidence } from './runtimeEvidence.ts';
import { evaluateOrdinaryWithdrawal } from './withdrawalEligibility.ts';

/**
 * Judges whether an action is allowed, without looking at balances. The order of the reasons is
 * part of the result.
 */
export function evaluateRetirementActionEligibilityFromPlan(
  request: RetirementActionRequest,
  plan: Pick<Plan, 'household' | 'accounts' | 'retirementActionEligibilityFacts'>,
  runtimeEvidence: RetirementActionRuntimeEvidence = {},
): EligibilityDecision {
  return evaluateRetirementActionEligibility(
    request,
    { people: plan.household.people, accounts: plan.accounts },
    buildRetirementActionEligibilityContextFromPlan(plan, request, runtimeEvidence),
  );
}

export function evaluateRetirementActionEligibility(
  request: RetirementActionRequest,
  plan: { readonly people: readonly Person[]; readonly accounts: readonly Account[] },
  context: RetirementActionEligibilityContext = {},
): EligibilityDecision {
  switch (request.kind) {
    case 'ordinaryWithdrawal':
      return evaluateOrdinaryWithdrawal(request, namedIn(plan), context);
    case 'rothConversion':
      return evaluateConversion(request, namedIn(plan), context);
    case 'qcd':
      return evaluateQcd(request, namedIn(plan), context);
    case 'legacyAggregateWithdrawal':
      return canonicalDecision([createActionReason('withdrawal-aggregate-unallocated')]);
    case 'legacyAggregateRothConversion':
      return canonicalDecision([createActionReason('conversion-aggregate-unallocated')]);
    case 'legacyAggregateQcd':
      return canonicalDecision([createActionReason('qcd-aggregate-unallocated')]);
  }
}
