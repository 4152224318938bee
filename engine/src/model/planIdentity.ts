import type { Plan } from './planSchema.ts';

/**
 * The ids of a plan's people, accounts, actions and other records, but not those of filing sources
 * and state tax events. A new action, allocation, evidence, charity or filing-source id must be
 * none of them.
 */
export function retirementActionPlanReservedIdentifiers(plan: Plan): Set<string> {
  return new Set(planIdentifiers(plan));
}

function* planIdentifiers(plan: Plan): Generator<string> {
  yield plan.id;
  yield* ids(plan.household.people);
  yield* ids(plan.accounts);
  yield* ids(plan.insurance);
  yield* ids(plan.careEvents);
  yield* ids(plan.incomeFloor?.ladders);
  for (const income of plan.incomes) {
    yield income.id;
    if (income.type === 'socialSecurity') yield* ids(income.formerSpouses);
  }
  yield* ids(plan.expenses.oneTimeGoals);
  for (const action of plan.strategies.retirementActions) {
    yield action.actionId;
    if (action.kind === 'qcd') {
      yield action.charity.designationId;
      yield action.allocation.allocationId;
    } else if ('allocations' in action) {
      for (const { allocationId } of action.allocations) yield allocationId;
    }
  }
  const evidence = plan.retirementActionEligibilityFacts;
  yield* evidenceIds(evidence?.iraClassifications);
  yield* evidenceIds(evidence?.sepSimpleActivities);
  yield* evidenceIds(evidence?.deductibleIraContributions);
  yield* ids(plan.scenarios);
}

function* ids(records: readonly { readonly id: string }[] = []): Generator<string> {
  for (const { id } of records) yield id;
}

function* evidenceIds(records: readonly { readonly evidenceId: string }[] = []): Generator<string> {
  for (const { evidenceId } of records) yield evidenceId;
}
