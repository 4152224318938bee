import { UNNAMED_PERSON } from '#engine/model/possessiveOf.ts';

// Without a name, the first person of a plan is stored as “Me”.

/** "Ann", or "You", for the beginning of a sentence. */
export const subjectOf = (name: string): string => (name === UNNAMED_PERSON ? 'You' : name);

export const ageOfPerson = (name: string): string =>
  name === UNNAMED_PERSON ? 'my age' : `${name}'s age`;

/** What a projection does if a plan has two people and their filing status is single. */
export const SINGLE_WITH_PARTNER_NOTE =
  'Both people’s income is counted, and all of it is taxed on one Single return.';
