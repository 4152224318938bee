import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { isRailroadSource } from './distributionRows.ts';
import type { RetirementRule } from './records/stateRecord.ts';

/*
 * To show what a state's relief is worth, the comparison of residences prices the record again with
 * a rule of kind `none`. A state whose own law takes the rule's place has to heed that too.
 */

export function capPerPerson({ kind, capPerPerson: cap = 0 }: RetirementRule): number {
  if (kind === 'full') return Number.POSITIVE_INFINITY;
  return kind === 'none' ? 0 : cap;
}

/** No state may tax railroad benefits, whatever its rule. */
export function relievedRows(
  { kind }: RetirementRule,
  rows: readonly RetirementDistributionFact[],
): readonly RetirementDistributionFact[] {
  return kind === 'none' ? rows.filter(isRailroadSource) : rows;
}
