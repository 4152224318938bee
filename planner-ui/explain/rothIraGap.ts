import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Person } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { subjectOf } from './householdTexts.ts';

/**
 * The people with pre-tax savings but no Roth IRA of their own, so that nothing of theirs can be
 * converted.
 */
export const peopleWithoutRothIra = (plan: Plan): readonly Person[] =>
  preTaxSavers(plan).flatMap(({ person, hasRothIra }) => (hasRothIra ? [] : [person]));

export const nobodyHasRothIra = (plan: Plan): boolean => {
  const savers = preTaxSavers(plan);
  return savers.length > 0 && !savers.some(({ hasRothIra }) => hasRothIra);
};

interface PreTaxSaver {
  readonly person: Person;
  readonly hasRothIra: boolean;
}

function preTaxSavers({ accounts, household: { people } }: Plan): readonly PreTaxSaver[] {
  const savers = new Set<string | undefined>();
  const rothIraOwners = new Set<string | undefined>();
  for (const account of accounts) {
    if ((account.type !== 'traditional' && account.type !== 'roth') || account.inherited) continue;
    // An account that names nobody belongs to the first person.
    const owner = account.ownerPersonId ?? people[0]?.id;
    if (account.type === 'traditional' && account.balance > 0) savers.add(owner);
    if (account.type === 'roth' && account.kind === 'ira') rothIraOwners.add(owner);
  }
  return people
    .filter(({ id }) => savers.has(id))
    .map((person) => ({ person, hasRothIra: rothIraOwners.has(person.id) }));
}

export function rothIraGapSentence(people: readonly Pick<Person, 'name'>[]): string {
  const names = joinNatural(people.map(({ name }) => subjectOf(name)));
  if (people.length > 1) return `${names} have no Roth IRA, so nothing can be converted.`;
  return names === 'You'
    ? 'You have no Roth IRA, so nothing of your savings can be converted.'
    : `${names} has no Roth IRA, so nothing of ${names}'s savings can be converted.`;
}
