import type { UsdCents } from '#engine/model/fieldKinds.ts';
import type { Plan } from '#engine/model/plan.ts';
import { projectionOf } from '../../workspace/useProjection.ts';

/**
 * The amounts that linked withdrawals need in order to pay the tax of their conversions, by the
 * conversion's action id. Contains only conversions that do not take place. One wrong amount stops
 * all linked conversions of its year.
 */
export function requiredTaxWithdrawals(
  plan: Plan,
  startYear: number,
): ReadonlyMap<string, UsdCents> {
  const isLinked = plan.strategies.retirementActions.some(
    (action) => action.kind === 'rothConversion' && action.taxFunding.kind === 'linkedWithdrawal',
  );
  if (!isLinked) return new Map();
  const years = projectionOf(plan, startYear)?.result.years ?? [];
  return new Map(
    years
      .flatMap((year) => year.conversionLinkedWithdrawalGroupExecution?.groups ?? [])
      .flatMap(({ disposition, conversionActionId, requiredFundingAmount }) =>
        disposition === 'executedAsAtomicGroup' || requiredFundingAmount === null
          ? []
          : [[conversionActionId, requiredFundingAmount] as const],
      ),
  );
}
