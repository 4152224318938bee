import {
  type ActionExecutionDisposition,
  actionExecutionDispositionSchema,
} from '../../model/actionDisposition.ts';
import { type ActionReason, createActionReason } from '../../model/actionReasons.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import { blockingReasons } from '../eligibility/decision.ts';

/** The disposition of an action that moved nothing, with the reasons for it. */
export function nonActionableDisposition(
  requestedAmount: UsdCents,
  reasons: readonly ActionReason[],
): ActionExecutionDisposition {
  const blocking = blockingReasons(reasons);
  const [first] = blocking;
  if (first === undefined) {
    throw new Error('Non-actionable execution evidence requires a blocking reason');
  }
  return actionExecutionDispositionSchema.parse({
    outcome: first.outcome,
    readiness: 'nonActionable',
    requestedAmount,
    executedAmount: 0,
    unexecutedAmount: requestedAmount,
    reasons: blocking,
  });
}

/** The disposition of a withdrawal that was carried out as far as its sources could pay. */
export function actionableDisposition(
  requestedAmount: UsdCents,
  executedAmount: UsdCents,
): ActionExecutionDisposition {
  if (executedAmount === 0) {
    const reason = createActionReason('source-balance-unavailable');
    return nonActionableDisposition(requestedAmount, [reason]);
  }
  const isWhole = executedAmount === requestedAmount;
  return actionExecutionDispositionSchema.parse({
    outcome: isWhole ? 'executed' : 'partial',
    readiness: 'actionable',
    requestedAmount,
    executedAmount,
    unexecutedAmount: requestedAmount - executedAmount,
    reasons: isWhole ? [] : [createActionReason('source-balance-trimmed')],
  });
}
