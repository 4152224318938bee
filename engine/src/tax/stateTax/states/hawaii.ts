import type { StateBracketRow } from '../../../params/state/stateRecord.ts';
import { bracketTax } from '../bracketTax.ts';

/** The tax of a head of household: a single filer's where the law has no schedule for one. */
export function hawaiiTaxForStatus(
  taxableIncome: number,
  single: readonly StateBracketRow[],
  _marriedFilingJointly: readonly StateBracketRow[],
  headOfHousehold: readonly StateBracketRow[] | undefined,
): number {
  return bracketTax(headOfHousehold ?? single, taxableIncome);
}
