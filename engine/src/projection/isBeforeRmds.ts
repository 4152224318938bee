import { rmdStartAgeForBirthYear } from '../params/lookups.ts';
import type { YearResult } from './yearResult.ts';

/**
 * Whether somebody in the household is still too young for required distributions from an IRA of
 * their own.
 */
export function isBeforeRmds({ year, people }: YearResult): boolean {
  return people.some(
    ({ alive, ageAttained }) => alive && ageAttained < rmdStartAgeForBirthYear(year - ageAttained),
  );
}
