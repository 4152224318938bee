import type { RetirementStart } from '#engine/insights/fundedRatio.ts';
import type { Person } from '#engine/model/plan.ts';
import {
  householdRetirementClause,
  notRetiringClause,
} from '#engine/projection/householdRetirementClause.ts';

/** Says why the count starts in its year. */
export function countedFromPhrase(
  { fromYear, personId, retirementYear, rule, notRetiring }: RetirementStart,
  people: readonly Person[],
): string {
  const name = nameInCouple(personId, people);
  const everybodyRetires = notRetiring.length === 0;
  const retirement = { year: retirementYear, rule };
  const clause = householdRetirementClause(retirement, name, fromYear, everybodyRetires);
  if (everybodyRetires) return clause;
  return `${clause}; ${whoWorksThrough(notRetiring, people)}, so the count starts at ${name}'s retirement`;
}

/** Names those who do not retire within the plan, each with the reason. */
export function whoWorksThrough(
  notRetiring: RetirementStart['notRetiring'],
  people: readonly Person[],
): string {
  return notRetiring
    .map((person) => notRetiringClause(person, nameInCouple(person.personId, people)))
    .join(' and ');
}

/** Null in a household of one, who is spoken to as "you". */
function nameInCouple(personId: string, people: readonly Person[]): string | null {
  return people.length > 1 ? (people.find(({ id }) => id === personId)?.name ?? null) : null;
}
