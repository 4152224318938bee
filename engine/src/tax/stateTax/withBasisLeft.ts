import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { basisPoolKey } from './distributionRows.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

type Row = RetirementDistributionFact;

/**
 * Adjusts each payment. `basisLeft` is what earlier payments of the same plan have left of the
 * contributions that were taxed already, or undefined if that is unknown.
 */
export function withBasisLeft(
  rows: readonly Row[],
  adjustmentOf: (row: Row, basisLeft: number | undefined) => StateAdjustment,
): StateAdjustment[] {
  const leftByPool = new Map<string, number>();
  return rows.map((row) => {
    const pool = basisPoolKey(row);
    const basis = leftByPool.get(pool) ?? row.knownPreviouslyTaxedBasis;
    const adjustment = adjustmentOf(row, basis);
    if (basis !== undefined) {
      leftByPool.set(pool, Math.max(0, basis + adjustment.taxableIncomeDelta));
    }
    return adjustment;
  });
}
