import type { ParameterPack } from '../../params/lawPack.ts';
import { singleLifeExpectancyYears } from '../../params/lookups.ts';

/**
 * The year's distribution: the balance divided by `divisor`, or all of it once no life expectancy
 * is left.
 */
export function amountFromDivisor(priorYearEndBalance: number, divisor: number): number {
  if (priorYearEndBalance <= 0) return 0;
  return divisor <= 0 ? priorYearEndBalance : priorYearEndBalance / divisor;
}

/** The owner's expectancy in the year of death, less one for each year since. */
export function ownerFixedDivisor(
  pack: ParameterPack,
  ownerBirthYear: number,
  ownerDeathYear: number,
  year: number,
): number {
  const ageAtDeath = ownerDeathYear - ownerBirthYear;
  return singleLifeExpectancyYears(pack, ageAtDeath) - (year - ownerDeathYear);
}

export function beneficiaryFixedDivisor(
  pack: ParameterPack,
  beneficiaryBirthYear: number,
  ownerDeathYear: number,
  year: number,
): number {
  const beneficiaryAge = year - beneficiaryBirthYear;
  return beneficiaryRemainingLifeExpectancy(pack, { year, ownerDeathYear, beneficiaryAge });
}

/**
 * The beneficiary's expectancy in the year after the owner's death, less one for each year since:
 * Treas. Reg. § 1.401(a)(9)-5(d)(3)(iii).
 */
export function beneficiaryRemainingLifeExpectancy(
  pack: ParameterPack,
  {
    year,
    ownerDeathYear,
    beneficiaryAge,
  }: {
    readonly year: number;
    readonly ownerDeathYear: number;
    readonly beneficiaryAge: number;
  },
): number {
  const yearsSinceFirst = year - (ownerDeathYear + 1);
  return singleLifeExpectancyYears(pack, beneficiaryAge - yearsSinceFirst) - yearsSinceFirst;
}

/** A spouse's life expectancy, which is looked up afresh for each year. */
export function spouseRedeterminedDivisor(
  pack: ParameterPack,
  spouseBirthYear: number,
  year: number,
): number {
  return singleLifeExpectancyYears(pack, year - spouseBirthYear);
}

export function birthYearGap(ownerBirthYear: number, beneficiaryBirthYear: number): number {
  return beneficiaryBirthYear - ownerBirthYear;
}
