import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { bucketExclusion } from './bucketExclusion.ts';
import { isRailroadSource, totalIncluded } from './distributionRows.ts';
import { militaryRetirementSubtraction } from './militarySubtraction.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { mergeLeafAdjustments, subtraction } from './stateAdjustment.ts';
import { stateLawOf } from './stateLaws.ts';
import type { RetirementDeltaContext, StateAdjustment, StateTaxOptions } from './stateTaxTypes.ts';

/** Subtracts retirement income in `rows` that a state leaves untaxed. */
export function characterizedRetirementDelta(
  record: StateRecord,
  rows: readonly RetirementDistributionFact[],
  agesAlive: readonly number[],
  { householdFacts }: StateTaxOptions,
  context: RetirementDeltaContext,
): StateAdjustment {
  const { retirement, subtractsRailroad = [] } = stateLawOf(record.code);
  // No state may tax a benefit of the Railroad Retirement Act: 45 U.S.C. § 231m.
  const railroad = totalIncluded(
    rows.filter((row) => isRailroadSource(row) && !subtractsRailroad.includes(row.sourceKind)),
  );
  const military =
    record.militaryRetirementExclusion &&
    militaryRetirementSubtraction(
      record.militaryRetirementExclusion,
      rows,
      context.year,
      householdFacts?.ownerStateTaxFacts,
    );
  const remainingRows = military?.rows ?? rows;
  const byRecord = (some: readonly RetirementDistributionFact[]) =>
    bucketExclusion(record, some, agesAlive, military?.subtracted ?? 0);
  return mergeLeafAdjustments([
    subtraction(railroad),
    ...(military ? [subtraction(military.subtracted, military.warnings)] : []),
    retirement?.({ ...context, record, rows, remainingRows, householdFacts, byRecord }) ??
      byRecord(remainingRows),
  ]);
}
