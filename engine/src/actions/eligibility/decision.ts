import type { ActionReason } from '../../model/actionReasons.ts';

/** Whether an action may run. Balances are not considered. */
export interface EligibilityDecision {
  readonly status: 'accepted' | 'refused' | 'unsupported';
  readonly reasons: readonly ActionReason[];
}

/**
 * Decides by the reasons whether an action may run. If it may, only the reasons with the outcome
 * `adjusted` are kept.
 */
export function canonicalDecision(reasons: readonly ActionReason[]): EligibilityDecision {
  const blocking = blockingReasons(reasons);
  const [first] = blocking;
  if (first === undefined) {
    const adjusted = distinctReasons(reasons).filter(({ outcome }) => outcome === 'adjusted');
    return { status: 'accepted', reasons: adjusted };
  }
  return {
    status: first.outcome === 'unsupported' ? 'unsupported' : 'refused',
    reasons: blocking,
  };
}

/**
 * Why an action cannot run: first the reasons with the outcome `unsupported`, then the refusals.
 */
export function blockingReasons(reasons: readonly ActionReason[]): ActionReason[] {
  const distinct = distinctReasons(reasons);
  return [
    ...distinct.filter(({ outcome }) => outcome === 'unsupported'),
    ...distinct.filter(({ outcome }) => outcome === 'refused'),
  ];
}

/** Drops reasons that repeat an earlier one about the same person, account and allocation. */
function distinctReasons(reasons: readonly ActionReason[]): ActionReason[] {
  const distinct = new Map<string, ActionReason>();
  for (const reason of reasons) {
    const { code, personId = null, accountId = null, allocationId = null } = reason;
    const key = JSON.stringify([code, personId, accountId, allocationId]);
    distinct.getOrInsert(key, reason);
  }
  return [...distinct.values()];
}
