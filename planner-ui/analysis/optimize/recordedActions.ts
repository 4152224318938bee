import { type ActionReason, createActionReason } from '#engine/model/actionReasons.ts';
import type { Plan, RetirementActionRequest } from '#engine/model/plan.ts';

/** The reasons why the optimizer recommends nothing, one for each recorded retirement action. */
export const optimizerUnsupportedRetirementActions = ({
  strategies,
}: Plan): readonly ActionReason[] =>
  strategies.retirementActions.map((action) =>
    createActionReason('optimizer-retirement-action-unsupported', personOf(action)),
  );

function personOf(action: RetirementActionRequest): { readonly personId?: string } {
  if ('personId' in action) return { personId: action.personId };
  return action.kind === 'qcd' ? { personId: action.donorPersonId } : {};
}
