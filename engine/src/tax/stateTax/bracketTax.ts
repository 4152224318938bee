import { taxParameterFilingStatus } from '../filingStatus.ts';
import type { StateBracketRow, StateRecord } from './records/stateRecord.ts';
import type { StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';

/**
 * The tax of a schedule of brackets, each of which reaches to the start of the next. A printed base
 * tax takes the place of what the brackets below add up to.
 */
export function bracketTax(brackets: readonly StateBracketRow[], taxable: number): number {
  let tax = 0;
  for (let index = 0; index < brackets.length; index += 1) {
    const bracket = brackets[index];
    if (bracket === undefined || bracket.lowerBound >= taxable) break;
    const upperBound = brackets[index + 1]?.lowerBound ?? Number.POSITIVE_INFINITY;
    const marginal = ((Math.min(taxable, upperBound) - bracket.lowerBound) * bracket.ratePct) / 100;
    tax = (bracket.baseTax ?? tax) + marginal;
  }
  return tax;
}

/**
 * The rate schedule of a return. The filing status of the state return only matters in states with
 * more than two schedules. If such a state has no schedule for married people who file separately,
 * that for single filers applies.
 */
export function scheduleOf(
  { brackets, bracketsHeadOfHousehold, bracketsMarriedFilingSeparately }: StateRecord,
  { filingStatus }: StateTaxInput,
  { householdFacts }: StateTaxOptions,
): readonly StateBracketRow[] {
  const stated = bracketsHeadOfHousehold && householdFacts?.stateFilingStatus;
  if (stated === 'headOfHousehold') return bracketsHeadOfHousehold ?? brackets.single;
  if (stated === 'marriedFilingSeparately') {
    return bracketsMarriedFilingSeparately ?? brackets.single;
  }
  return brackets[taxParameterFilingStatus(stated ?? filingStatus)];
}
