import type { ParameterPack } from '../../params/lawPack.ts';
import { rmdStartAgeForBirthYear, uniformLifetimeDivisor } from '../../params/lookups.ts';
import { jointLifeTableDivisor } from './jointLifeTable.ts';

/**
 * Only a spouse who is younger than the owner by more than this lowers the required distribution:
 * Treas. Reg. § 1.401(a)(9)-5(c)(2).
 */
export const SPOUSE_AGE_GAP_YEARS = 10;

/**
 * What an owner must take from an account in a year, in plan dollars. Ages are those attained in
 * the year. `spouse` is given only if they are the account's sole beneficiary.
 */
export function requiredMinimumDistribution(
  pack: ParameterPack,
  birthYear: number,
  ageAttained: number,
  priorYearEndBalance: number,
  { spouse }: { readonly spouse?: { readonly ageAttained: number } | undefined } = {},
): number {
  if (priorYearEndBalance <= 0 || ageAttained < rmdStartAgeForBirthYear(birthYear)) return 0;
  const uniform = uniformLifetimeDivisor(pack, ageAttained) ?? 0;
  if (uniform <= 0) return 0;
  if (spouse === undefined || ageAttained - spouse.ageAttained <= SPOUSE_AGE_GAP_YEARS) {
    return priorYearEndBalance / uniform;
  }
  const joint = jointLifeTableDivisor(ageAttained, spouse.ageAttained) ?? uniform;
  return priorYearEndBalance / Math.max(uniform, joint);
}
