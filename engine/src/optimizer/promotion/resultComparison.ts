import { same } from '../../foundation/plainData.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import type { ExactLedgerComparison } from '../types/promotion.ts';
import { ledgerSnapshot } from './resultSnapshot.ts';

/**
 * Proves that the taxes and balances of two projections agree to the cent. Null if they do not, or
 * if one of the projections has no `ledgerSnapshot`.
 */
export function compareOptimizerExactLedgerResults(
  aggregateResult: ProjectionResult,
  allocatedResult: ProjectionResult,
  plan: Plan,
): ExactLedgerComparison | null {
  const aggregate = ledgerSnapshot(aggregateResult, plan);
  const allocated = ledgerSnapshot(allocatedResult, plan);
  if (aggregate === null || allocated === null || !same(aggregate, allocated)) return null;
  return {
    currencyMinorUnit: 0.01,
    quantization: 'nearestCentHalfUp',
    equality: 'exactMinorUnitByRequiredKey',
    aggregateHorizon: aggregate.horizon,
    allocatedHorizon: allocated.horizon,
    evaluatedTaxYears: aggregate.horizon.taxYears,
    evaluatedAccountIds: aggregate.accountIds,
    entries: aggregate.figures.map(({ key, cents }) => ({
      key,
      aggregateMinorUnits: cents,
      allocatedMinorUnits: cents,
    })),
  };
}
