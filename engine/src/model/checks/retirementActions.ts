import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import type { RetirementActionRequest } from '../retirementActions.ts';
import { type PlanCheckContext, planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './idsAndReferences.ts';

type Conversion = Extract<RetirementActionRequest, { kind: 'rothConversion' }>;

/** Who and what each action names. Runs only where every id stands for one row. */
export function checkRetirementActionReferences(
  plan: Plan,
  addIssue: AddIssue,
  context = planCrossFieldContext(plan),
): void {
  for (const [index, action] of plan.strategies.retirementActions.entries()) {
    checkActionReferences(
      action,
      (path, message) => {
        addIssue(['strategies', 'retirementActions', index, ...path], message);
      },
      plan,
      context,
    );
  }
}

function checkActionReferences(
  action: RetirementActionRequest,
  addIssue: AddIssue,
  plan: Plan,
  context: PlanCheckContext,
): void {
  const { personIds, accountById } = context;
  const checkOwned = (accountId: string, personId: string, path: PlanPath) => {
    const account = accountById.get(accountId);
    if (account === undefined) {
      addIssue(path, `unknown account id "${accountId}"`);
    } else if (account.ownerPersonId !== null && account.ownerPersonId !== personId) {
      addIssue(path, `account "${accountId}" is owned by a different person`);
    }
  };
  switch (action.kind) {
    case 'qcd': {
      const { donorPersonId, allocation } = action;
      refuseUnknownPerson(donorPersonId, ['donorPersonId'], personIds, addIssue);
      checkOwned(allocation.sourceAccountId, donorPersonId, ['allocation', 'sourceAccountId']);
      return;
    }
    case 'ordinaryWithdrawal':
    case 'rothConversion': {
      const { personId, allocations } = action;
      refuseUnknownPerson(personId, ['personId'], personIds, addIssue);
      for (const [index, { sourceAccountId }] of allocations.entries()) {
        checkOwned(sourceAccountId, personId, ['allocations', index, 'sourceAccountId']);
      }
      if (action.kind === 'ordinaryWithdrawal') return;
      const { destinationRothAccountId: destinationId } = action;
      checkOwned(destinationId, personId, ['destinationRothAccountId']);
      const destination = accountById.get(destinationId);
      if (destination !== undefined && destination.type !== 'roth') {
        addIssue(
          ['destinationRothAccountId'],
          `conversion destination "${destinationId}" must be a Roth account`,
        );
      }
      if (!isTaxWithdrawalLinked(action, plan, context)) {
        addIssue(
          ['taxFunding', 'withdrawalActionId'],
          'linked withdrawal must resolve to exactly one same-person/year ordinary withdrawal whose taxPayment purpose references this conversion',
        );
      }
    }
  }
}

function isTaxWithdrawalLinked(
  { actionId, personId, year, taxFunding }: Conversion,
  { strategies }: Plan,
  { actionIndexesById }: PlanCheckContext,
): boolean {
  if (taxFunding.kind !== 'linkedWithdrawal') return true;
  const [index = -1, ...others] = actionIndexesById.get(taxFunding.withdrawalActionId) ?? [];
  const withdrawal = strategies.retirementActions[index];
  return (
    others.length === 0 &&
    withdrawal?.kind === 'ordinaryWithdrawal' &&
    withdrawal.personId === personId &&
    withdrawal.year === year &&
    withdrawal.purpose.kind === 'taxPayment' &&
    withdrawal.purpose.referenceId === actionId
  );
}
