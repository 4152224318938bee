import { rmdStartAgeForBirthYear } from '../params/lookups.ts';
import type { YearResult } from './yearResult.ts';

/** Whether somebody in the household is too young yet to have to take money out of an IRA. */
export function isBeforeRmds({ year, people }: YearResult): boolean {
  return people.some(
    ({ alive, ageAttained }) => alive && ageAttained < rmdStartAgeForBirthYear(year - ageAttained),
  );
}
