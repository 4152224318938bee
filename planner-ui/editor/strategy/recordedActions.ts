import type {
  Plan,
  QualifiedCharitableDistributionRequest,
  RetirementActionRequest,
} from '#engine/model/plan.ts';

/** Any recorded action except scheduled gifts, which have a form of their own. */
export type RecordedAction = Exclude<
  RetirementActionRequest,
  QualifiedCharitableDistributionRequest
>;

export interface PlacedAction {
  readonly action: RecordedAction;
  /** The action's path in the plan, as issues name it. */
  readonly path: string;
}

export function recordedActions({ strategies }: Plan): readonly PlacedAction[] {
  return strategies.retirementActions
    .flatMap((action, index) =>
      action.kind === 'qcd' ? [] : [{ action, path: `strategies.retirementActions.${index}` }],
    )
    .sort((a, b) => a.action.year - b.action.year);
}

/** The action, and any conversion whose tax it pays or withdrawal that pays its tax. */
export function actionsRemovedWith(
  action: RecordedAction,
  all: readonly PlacedAction[],
): readonly RecordedAction[] {
  return all
    .map((placed) => placed.action)
    .filter((other) => other === action || paysTaxOf(other, action) || paysTaxOf(action, other));
}

function paysTaxOf(withdrawal: RecordedAction, conversion: RecordedAction): boolean {
  return (
    conversion.kind === 'rothConversion' &&
    conversion.taxFunding.kind === 'linkedWithdrawal' &&
    conversion.taxFunding.withdrawalActionId === withdrawal.actionId
  );
}

/** A line with the person, the accounts and the date of an action, as far as it names them. */
export function recordedActionFacts(action: RecordedAction, plan: Plan): string {
  if (!('personId' in action)) return 'Carried in from an older plan, without its accounts';
  const nameOf = (id: string) =>
    plan.accounts.find((account) => account.id === id)?.name ?? 'an account that was removed';
  const sources = action.allocations.map(({ sourceAccountId }) => nameOf(sourceAccountId));
  const person = plan.household.people.find(({ id }) => id === action.personId);
  return [
    person?.name ?? 'Someone who was removed',
    `from ${sources.join(', ')}`,
    action.kind === 'rothConversion' && `to ${nameOf(action.destinationRothAccountId)}`,
    action.executionDate ?? 'no date',
  ]
    .filter(Boolean)
    .join(' · ');
}
