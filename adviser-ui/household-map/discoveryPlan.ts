import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';

interface IntakeRow {
  readonly clientId: string;
  readonly approvedPlanId?: string;
  /** Set if the intake refreshes a saved plan. */
  readonly refresh?: { readonly targetPlanId: string };
}

/**
 * The plan whose household map an intake links to: the one that the intake created or refreshes,
 * otherwise the client's first one in `plans`. Unreadable plans do not count. Undefined if the
 * client has no readable plan.
 */
export function discoveryPlanIdForIntakeRow(
  { clientId, approvedPlanId, refresh }: IntakeRow,
  plans: readonly PlanSummary[],
): string | undefined {
  const readable = plans.filter((plan) => plan.clientId === clientId && !plan.corrupted);
  const own = [approvedPlanId, refresh?.targetPlanId].find((planId) =>
    readable.some(({ id }) => id === planId),
  );
  return own ?? readable[0]?.id;
}
