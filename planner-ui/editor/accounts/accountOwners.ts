import { type Account, individuallyOwnedAccountTypes, type Plan } from '#engine/model/plan.ts';
import { type Option, optionsByName } from '../../kit/option.ts';

/** The owner field's value for an account without a single owner. The plan stores null instead. */
export const JOINT = 'joint';

export function ownerOptions(
  { household: { people } }: Plan,
  type: Account['type'],
): readonly Option<string>[] {
  const persons = optionsByName(people);
  if (individuallyOwnedAccountTypes.has(type)) return persons;
  return [{ value: JOINT, label: people.length > 1 ? 'Joint' : 'Household' }, ...persons];
}

export function ownerHelp({ type }: Account, peopleCount: number): string {
  if (type === 'annuity') {
    return 'The person whose age starts the payments, and for whose life they are paid.';
  }
  if (type === 'pension') return 'The person who earned it. Payments start at their age.';
  if (individuallyOwnedAccountTypes.has(type)) {
    return 'The law gives such an account one owner. Their age decides when money can be taken out without a penalty.';
  }
  return peopleCount > 1
    ? 'Choose “Joint” for what belongs to both of you.'
    : 'With one person in the plan, either choice gives the same results.';
}
