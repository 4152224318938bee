import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { planCrossFieldContext } from './context.ts';
import { repeatedRows } from './repeats.ts';

export function checkFilingStatusPersonCount({ household }: Plan, addIssue: AddIssue): void {
  if (household.filingStatus === 'marriedFilingJointly' && household.people.length !== 2) {
    addIssue(['household', 'filingStatus'], 'marriedFilingJointly requires exactly two people');
  }
}

/** Refuses people who share an id if an action refers to it. Returns whether there are any. */
export function checkAmbiguousActionPersonIds(
  plan: Plan,
  addIssue: AddIssue,
  { personIndexesById, actionReferencedPersonIds } = planCrossFieldContext(plan),
): boolean {
  const duplicates = repeatedRows(personIndexesById).filter(([id]) =>
    actionReferencedPersonIds.has(id),
  );
  for (const [id, index] of duplicates) {
    addIssue(['household', 'people', index, 'id'], `duplicate person id "${id}"`);
  }
  return duplicates.length > 0;
}

/** Adds an issue at `path` unless `id` belongs to a person of the household. */
export function refuseUnknownPerson(
  id: string,
  path: PlanPath,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  if (!personIds.has(id)) addIssue(path, `unknown person id "${id}"`);
}
