import type { Person } from '../model/household.ts';
import { possessiveOf } from '../model/possessiveOf.ts';
import {
  householdRetirementClause,
  whoWorksThrough,
} from '../projection/householdRetirementClause.ts';
import type { RetirementStart } from './fundedRatio.ts';

/** Says why `fromYear` is the first year that counts for the funded ratio. */
export function countedFromPhrase(
  { fromYear, personId, retirementYear, rule, notRetiring }: RetirementStart,
  people: readonly Person[],
): string {
  const nameOf = namesOf(people);
  const name = nameOf({ personId });
  const everybodyRetires = notRetiring.length === 0;
  const retirement = { year: retirementYear, rule };
  const clause = householdRetirementClause(retirement, name, fromYear, everybodyRetires);
  if (name === null || everybodyRetires) return clause;
  return `${clause}; ${whoWorksThrough(notRetiring, nameOf)}, so the count starts at ${possessiveOf(name)} retirement`;
}

/** Says why there is no funded ratio, as the first part of a sentence that continues with "and". */
export function nobodyRetiresPhrase(
  { notRetiring }: Pick<RetirementStart, 'notRetiring'>,
  people: readonly Person[],
): string {
  return whoWorksThrough(notRetiring, namesOf(people), true);
}

/** Returns no names in a household of one, which texts address as "you". */
function namesOf(people: readonly Person[]) {
  return ({ personId }: { readonly personId: string }): string | null =>
    people.length > 1 ? (people.find(({ id }) => id === personId)?.name ?? null) : null;
}
