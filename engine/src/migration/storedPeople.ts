import { isPlainRecord, stringField } from '../foundation/jsonValues.ts';
import { dobYear } from '../model/household.ts';

/**
 * The people of a stored plan, as far as they can be read. If several have the same id, the first
 * counts.
 */
export interface StoredPeople {
  readonly personIds: readonly string[];
  readonly firstPersonId: string;
  readonly twoPeople: boolean;
  readonly dobById: ReadonlyMap<string, string>;
  /** Without people whose last year cannot be calculated. */
  readonly lastYearAliveById: ReadonlyMap<string, number>;
}

/** Reads the people of a stored household. Null if the first person cannot be read or has no id. */
export function storedPeople(household: unknown): StoredPeople | null {
  const people = isPlainRecord(household) ? household['people'] : undefined;
  if (!Array.isArray(people) || !isPlainRecord(people[0])) return null;
  const firstPersonId = stringField(people[0], 'id');
  if (firstPersonId === '') return null;
  const personIds: string[] = [];
  const dobById = new Map<string, string>();
  const lastYearAliveById = new Map<string, number>();
  for (const { id, dob, longevity } of people.filter(isPlainRecord)) {
    if (typeof id !== 'string') continue;
    personIds.push(id);
    if (typeof dob !== 'string' || dobById.has(id)) continue;
    dobById.set(id, dob);
    const planningAge = isPlainRecord(longevity) ? longevity['planningAge'] : undefined;
    const birthYear = dobYear(dob);
    if (typeof planningAge === 'number' && Number.isFinite(birthYear)) {
      lastYearAliveById.set(id, birthYear + planningAge);
    }
  }
  return { personIds, firstPersonId, twoPeople: people.length > 1, dobById, lastYearAliveById };
}
