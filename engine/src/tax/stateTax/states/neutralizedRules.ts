import type { RetirementRule } from '../../../params/state/stateRecord.ts';
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import { isRailroadSource } from '../distributionRows.ts';

/*
 * To show what a state's relief is worth, the comparison of residences prices the record again with
 * a rule of kind `none`. A state whose own law takes the rule's place has to heed that too.
 */

export function capPerPerson(rule: RetirementRule): number | undefined {
  return rule.kind === 'none' ? 0 : rule.capPerPerson;
}

/** No state may tax railroad benefits, whatever its rule. */
export function relievedRows(
  { kind }: RetirementRule,
  rows: readonly RetirementDistributionFact[],
): readonly RetirementDistributionFact[] {
  return kind === 'none' ? rows.filter(isRailroadSource) : rows;
}
