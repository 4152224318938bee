import { possessiveOf, UNNAMED_PERSON } from '../model/possessiveOf.ts';
import type { PersonRetirement } from './householdRetirement.ts';

type ExplainedRetirement = Pick<PersonRetirement, 'year' | 'rule'>;
type NotRetiring = Omit<PersonRetirement, 'personId' | 'retiresInPlan'>;

/**
 * A clause that explains why `year` counts as the year of the household's retirement. `name` is the
 * person who retires last, and null in a household of one.
 */
export function householdRetirementClause(
  { year: retirementYear, rule }: ExplainedRetirement,
  name: string | null,
  year: number,
  otherRetires = true,
): string {
  const { subject, possessive, have, verbEnding } = wordsFor(name);
  const retire = `retire${verbEnding}`;
  const both = name !== null && otherRetires;
  const ending = both ? ', the later of your two retirements' : '';

  if (rule === 'startYear') {
    const neither = both ? ', and neither of you retires later' : '';
    return `the plan's first year: ${subject} ${have} no retirement age and no wages in the plan${neither}`;
  }
  if (retirementYear > year) {
    const event =
      rule === 'retirementAge'
        ? `${subject} ${retire} in ${retirementYear}`
        : `${possessive} wages do, in ${retirementYear - 1}`;
    return `the plan's first year: the plan ends before ${event}`;
  }
  if (retirementYear < year) {
    if (rule !== 'retirementAge') {
      return `the plan's first year: ${possessive} wages end in ${retirementYear - 1}${ending}`;
    }
    const later = both ? ', the later of you to retire,' : '';
    const reach = verbEnding === '' ? 'reach' : 'reaches';
    return `the plan's first year: ${subject}${later} ${reach} retirement age in ${retirementYear}`;
  }
  switch (rule) {
    case 'wagesEnd':
      return `the first year without ${possessive} wages, since ${subject} ${have} no retirement age${ending}`;
    case 'wagesPastRetirementAge':
      return `the first year without ${possessive} wages, which continue past ${possessive} retirement age${ending}`;
    default:
      return `the year ${subject} ${retire}${ending}`;
  }
}

/**
 * Names the people who do not retire within the plan, each with the reason. With `nobodyRetires`,
 * several reasons end in a comma, because the sentence then continues with "and".
 */
export function whoWorksThrough<Person extends NotRetiring>(
  people: readonly Person[],
  nameOf: (person: Person) => string | null,
  nobodyRetires = false,
): string {
  const clauses = people.map((person) => notRetiringClause(person, nameOf(person)));
  return clauses.join(' and ') + (nobodyRetires && clauses.length > 1 ? ',' : '');
}

/** Says why somebody does not retire within the plan. */
export function notRetiringClause(
  { year, rule, lastYearAlive }: NotRetiring,
  name: string | null,
): string {
  const { subject, possessive, verbEnding } = wordsFor(name);
  if (year <= lastYearAlive || rule === 'startYear') {
    return `${possessive} planning age ends before the plan starts`;
  }
  return rule === 'retirementAge'
    ? `${possessive} retirement age comes after ${possessive} planning age`
    : `${subject} work${verbEnding} through the plan`;
}

function wordsFor(name: string | null) {
  return name === null || name === UNNAMED_PERSON
    ? { subject: 'you', possessive: 'your', have: 'have', verbEnding: '' }
    : { subject: name, possessive: possessiveOf(name), have: 'has', verbEnding: 's' };
}
