import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { ADJUSTED_REASON_CANONICAL_ORDER } from '../../model/actionDisposition.ts';
import type { ActionReason, ActionReasonOutcome } from '../../model/actionReasons.ts';

/**
 * Reasons are published in this order of their outcomes, so that the first one explains the
 * action's own outcome.
 */
const OUTCOMES: readonly ActionReasonOutcome[] = ['partial', 'unsupported', 'refused', 'adjusted'];

/** Lists each reason once, in the order in which reasons are published. */
export function canonicalReasons(reasons: readonly ActionReason[]): ActionReason[] {
  const distinct = new Map<string, ActionReason>();
  for (const reason of reasons) {
    const key = JSON.stringify([reason.code, ...identifiersOf(reason)]);
    if (!distinct.has(key)) distinct.set(key, reason);
  }
  return [...distinct.values()].sort(reasonOrder);
}

function reasonOrder(a: ActionReason, b: ActionReason): number {
  const rank = ({ outcome }: ActionReason) => OUTCOMES.indexOf(outcome);
  const step = ({ code }: ActionReason) => ADJUSTED_REASON_CANONICAL_ORDER.indexOf(code);
  const others = identifiersOf(b);
  return (
    rank(a) - rank(b) ||
    step(a) - step(b) ||
    compareCodeUnits(a.code, b.code) ||
    identifiersOf(a).reduce(
      (order, id, place) => order || compareCodeUnits(id, others[place] ?? ''),
      0,
    )
  );
}

const identifiersOf = ({ personId, accountId, allocationId }: ActionReason): string[] => [
  personId ?? '',
  accountId ?? '',
  allocationId ?? '',
];
