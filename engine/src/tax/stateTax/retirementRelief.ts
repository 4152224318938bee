import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { retirementExclusion } from './bucketExclusion.ts';
import { withLikelyFacts } from './likelyFacts.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { characterizedRetirementDelta } from './retirementDelta.ts';
import { subtraction } from './stateAdjustment.ts';
import { stateLawOf } from './stateLaws.ts';
import type { StateAdjustment, StateReturn } from './stateTaxTypes.ts';

/**
 * Subtracts retirement income that a state leaves untaxed. If this relief has a cap, a part-year
 * resident gets at most the share `capShare` of the whole year's relief. `capShare` is 1 if the
 * state grants the whole cap.
 */
export function retirementRelief(stateReturn: StateReturn): StateAdjustment {
  const { record, rows, slice } = stateReturn;
  const sharesCap = slice.capShare !== 1 && isCapped(record);
  if (rows === undefined) {
    const own = reliefOfTotals(stateReturn, 1);
    if (!sharesCap) return subtraction(own);
    return subtraction(Math.min(own, reliefOfTotals(stateReturn, slice.undated) * slice.capShare));
  }
  const own = reliefOfRows(stateReturn, rows);
  if (!sharesCap || slice.yearRows === undefined) return own;
  const ofYear = reliefOfRows(stateReturn, slice.yearRows);
  return {
    ...ofYear,
    taxableIncomeDelta: Math.max(
      own.taxableIncomeDelta,
      ofYear.taxableIncomeDelta * slice.capShare,
    ),
  };
}

function isCapped({ code, retirementPrivate, retirementPublic }: StateRecord): boolean {
  return (
    retirementPrivate.kind === 'capped' ||
    retirementPublic.kind === 'capped' ||
    stateLawOf(code).capsRetirement === true
  );
}

function reliefOfRows(
  { record, input, options, agesAlive, joint, federal }: StateReturn,
  rows: readonly RetirementDistributionFact[],
): StateAdjustment {
  const context = { year: input.year, joint, married: joint, federal };
  const ofRows = { ...options, retirementDistributions: rows };
  return withLikelyFacts(record, input, ofRows, (known) =>
    characterizedRetirementDelta(
      record,
      known.retirementDistributions ?? rows,
      agesAlive,
      known,
      context,
    ),
  );
}

/**
 * The relief if only the totals of private and public retirement income are known. Dividing them by
 * `share` turns the totals of a part of the year into those of the whole.
 */
function reliefOfTotals({ record, input, agesAlive }: StateReturn, share: number): number {
  const { retirementPrivate, retirementPublic, retirementRuleShared } = record;
  const privateTotal = (input.privateRetirementIncome ?? input.retirementIncome ?? 0) / share;
  const publicTotal = (input.publicPensionIncome ?? 0) / share;
  if (retirementRuleShared) {
    const total = Math.max(0, privateTotal) + Math.max(0, publicTotal);
    return retirementExclusion(retirementPrivate, total, agesAlive);
  }
  return (
    retirementExclusion(retirementPrivate, privateTotal, agesAlive) +
    retirementExclusion(retirementPublic, publicTotal, agesAlive)
  );
}
