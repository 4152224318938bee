import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { isRailroadSource } from './distributionRows.ts';
import type { RetirementRule } from './records/stateRecord.ts';

/*
 * To show what a state's relief is worth, the comparison of residences prices the record again with
 * a rule of kind `none`. A state whose own steps replace that rule must not give the relief then.
 */

export function capPerPerson({ kind, capPerPerson: cap = 0 }: RetirementRule): number {
  if (kind === 'full') return Number.POSITIVE_INFINITY;
  return kind === 'none' ? 0 : cap;
}

/**
 * The rows that get relief. Under a rule of kind `none`, these are railroad benefits only, which no
 * state may tax.
 */
export function relievedRows(
  { kind }: RetirementRule,
  rows: readonly RetirementDistributionFact[],
): readonly RetirementDistributionFact[] {
  return kind === 'none' ? rows.filter(isRailroadSource) : rows;
}
