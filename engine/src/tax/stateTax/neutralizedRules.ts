import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { isRailroadSource } from './distributionRows.ts';
import type { RetirementRule } from './records/stateRecord.ts';

/*
 * Functions for states whose own steps replace a record's rule for retirement income. To find out
 * what the relief is worth, the comparison of residences gives that rule the kind `none`. The steps
 * must then grant no relief, which these functions ensure.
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
