/*
 * Validates the actions planned for retirement in two stages. The first reports ids that several
 * actions share and returns a flag. The second, meant for a plan whose ids are unambiguous, sends
 * each action to the checks for its kind, which look up the people, accounts and linked
 * withdrawals it names. Lookups go through one shared context, and issues go out through a
 * callback that adds the action's own position.
 */
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import type {
  OrdinaryWithdrawalRequest,
  QualifiedCharitableDistributionRequest,
  RothConversionRequest,
} from '../retirementActions.ts';
import { type PlanCheckContext, planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './household.ts';
import { repeatedRows } from './repeats.ts';

/** Refuses actions that share an id, and returns whether there are any. */
export function checkDuplicateRetirementActionIds(
  plan: Plan,
  addIssue: AddIssue,
  { actionIndexesById } = planCrossFieldContext(plan),
): boolean {
  const duplicates = repeatedRows(actionIndexesById);
  // Each row that shares an id is reported, the first included: two actions with the id "twice"
  // give an issue at index 0 and another at index 1.
  for (const [id, index] of duplicates) {
    addIssue(
      ['strategies', 'retirementActions', index, 'actionId'],
      `duplicate retirement action id "${id}"`,
    );
  }
  return duplicates.length > 0;
}

/**
 * Checks the people, accounts and withdrawals to which actions refer. Must be called only if each
 * of these ids belongs to a single row.
 */
export function checkRetirementActionReferences(
  plan: Plan,
  addIssue: AddIssue,
  context = planCrossFieldContext(plan),
): void {
  for (const [index, action] of plan.strategies.retirementActions.entries()) {
    // Puts the action's position in front, so the checks below can pass paths relative to the
    // action, such as allocations.0.sourceAccountId.
    const addActionIssue: AddIssue = (path, message) => {
      addIssue(['strategies', 'retirementActions', index, ...path], message);
    };
    // A kind without a case here, such as legacyAggregateQcd, passes with no reference checked.
    switch (action.kind) {
      case 'qcd':
        checkCharitableDistribution(action, addActionIssue, context);
        break;
      case 'ordinaryWithdrawal':
        checkSources(action, addActionIssue, context);
        break;
      case 'rothConversion':
        checkSources(action, addActionIssue, context);
        checkDestination(action, addActionIssue, context);
        checkTaxFunding(action, addActionIssue, plan, context);
    }
  }
}

function checkCharitableDistribution(
  { donorPersonId, allocation }: QualifiedCharitableDistributionRequest,
  addIssue: AddIssue,
  context: PlanCheckContext,
): void {
  refuseUnknownPerson(donorPersonId, ['donorPersonId'], context.personIds, addIssue);
  const path = ['allocation', 'sourceAccountId'];
  checkOwnedAccount(allocation.sourceAccountId, donorPersonId, path, addIssue, context);
}

function checkSources(
  { personId, allocations }: OrdinaryWithdrawalRequest | RothConversionRequest,
  addIssue: AddIssue,
  context: PlanCheckContext,
): void {
  refuseUnknownPerson(personId, ['personId'], context.personIds, addIssue);
  for (const [index, { sourceAccountId }] of allocations.entries()) {
    const path = ['allocations', index, 'sourceAccountId'];
    checkOwnedAccount(sourceAccountId, personId, path, addIssue, context);
  }
}

function checkDestination(
  { personId, destinationRothAccountId: id }: RothConversionRequest,
  addIssue: AddIssue,
  context: PlanCheckContext,
): void {
  const path = ['destinationRothAccountId'];
  checkOwnedAccount(id, personId, path, addIssue, context);
  // An unknown id was already reported by checkOwnedAccount, so undefined is passed over here. A
  // cash account of another person gets two issues on the same path, one for its owner and one for
  // its type.
  const destination = context.accountById.get(id);
  if (destination !== undefined && destination.type !== 'roth') {
    addIssue(path, `conversion destination "${id}" must be a Roth account`);
  }
}

/**
 * An account whose ownerPersonId is null is accepted for whichever person the action names.
 */
function checkOwnedAccount(
  id: string,
  personId: string,
  path: PlanPath,
  addIssue: AddIssue,
  { accountById }: PlanCheckContext,
): void {
  const account = accountById.get(id);
  if (account === undefined) {
    addIssue(path, `unknown account id "${id}"`);
  } else if (account.ownerPersonId !== null && account.ownerPersonId !== personId) {
    addIssue(path, `account "${id}" is owned by a different person`);
  }
}

/**
 * Checks the withdrawal that is to pay a conversion's tax. It must itself refer to the conversion.
 */
function checkTaxFunding(
  { actionId, personId, year, taxFunding }: RothConversionRequest,
  addIssue: AddIssue,
  { strategies }: Plan,
  { actionIndexesById }: PlanCheckContext,
): void {
  if (taxFunding.kind !== 'linkedWithdrawal') return;
  // If no action has the id, the index becomes -1, the lookup gives undefined and the kind test
  // below refuses it. A second index in others means that the id does not lead to a single row.
  const [index = -1, ...others] = actionIndexesById.get(taxFunding.withdrawalActionId) ?? [];
  const withdrawal = strategies.retirementActions[index];
  // The link must hold from both ends, and a withdrawal in 2031 cannot pay for a conversion in
  // 2030. The kind test has to come before the later ones, as it rules out undefined and narrows
  // the type to one with a purpose.
  if (
    others.length > 0 ||
    withdrawal?.kind !== 'ordinaryWithdrawal' ||
    withdrawal.personId !== personId ||
    withdrawal.year !== year ||
    withdrawal.purpose.kind !== 'taxPayment' ||
    withdrawal.purpose.referenceId !== actionId
  ) {
    addIssue(
      ['taxFunding', 'withdrawalActionId'],
      'linked withdrawal must resolve to exactly one same-person/year ordinary withdrawal whose taxPayment purpose references this conversion',
    );
  }
}
