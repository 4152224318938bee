import type { UsdCents } from '#engine/model/fieldKinds.ts';
import type { Plan } from '#engine/model/plan.ts';
import { projectionOf } from '../../workspace/useProjection.ts';

/**
 * By conversion, what the withdrawal that is to pay its tax would have to be. Only those are in it that
 * do not take place because the withdrawal is another.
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
