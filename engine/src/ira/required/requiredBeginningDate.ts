import { rmdStartAgeForBirthYear } from '../../params/lookups.ts';

/** Whether the owner died before the required beginning date (RBD) of their own distributions. */
export type RbdComparison = 'before-rbd' | 'on-or-after-rbd';

export interface OwnerLifeFacts {
  readonly ownerDeathYear: number;
  readonly decedentHadStartedRmds: boolean;
  readonly ownerBirthYear?: number | undefined;
  readonly ownerBirthMonth?: number | undefined;
  readonly ownerBirthDay?: number | undefined;
}

export type RbdDerivation =
  | { readonly kind: 'resolved'; readonly comparison: RbdComparison }
  | {
      readonly kind: 'needs-review';
      readonly reason:
        | 'owner-birth-year-unknown'
        | 'birth-date-precision-insufficient'
        | 'assertion-contradicts-derivation'
        | 'born-1959-applicable-age-contested';
      /** Names the fact to supply or to correct. */
      readonly detail: string;
    };

/**
 * Determines from the owner's date of birth whether the death was before the RBD. If the death was
 * in the year of the RBD, `decedentHadStartedRmds` decides. Without a year of birth, the death
 * counts as before the RBD if `decedentHadStartedRmds` is false. Needs review if facts are missing
 * or contradict each other.
 */
export function deriveRbdComparison(facts: OwnerLifeFacts): RbdDerivation {
  const { ownerDeathYear, decedentHadStartedRmds, ownerBirthYear } = facts;
  if (ownerBirthYear === undefined) {
    if (!decedentHadStartedRmds) return { kind: 'resolved', comparison: 'before-rbd' };
    return {
      kind: 'needs-review',
      reason: 'owner-birth-year-unknown',
      detail:
        "ownerBirthYear is required when decedentHadStartedRmds is true (post-RBD regimes need the owner's age for the greater-of arm and the year-of-death RMD under Treas. Reg. §1.401(a)(9)-5(d)(1)(ii) and §1.408-8(e)(4)(i)); supply ownerBirthYear or set decedentHadStartedRmds to false",
    };
  }
  const attainYears = applicableAgeAttainYears(
    ownerBirthYear,
    facts.ownerBirthMonth,
    facts.ownerBirthDay,
  );
  const comparisons = new Set(
    attainYears.map((year) => compareDeathToRbd(facts, rbdYearFromAttain(year))),
  );
  const [comparison] = comparisons;
  if (comparison !== undefined && comparisons.size === 1) {
    if (comparison === comparisonStated(facts)) return { kind: 'resolved', comparison };
    const position = comparison === 'before-rbd' ? 'before' : 'on or after';
    return {
      kind: 'needs-review',
      reason: 'assertion-contradicts-derivation',
      detail: `decedentHadStartedRmds is ${decedentHadStartedRmds} but every feasible birth-date candidate derives death ${position} the RBD (owner birth ${ownerBirthYear}, death year ${ownerDeathYear}); correct decedentHadStartedRmds or the owner birth date`,
    };
  }
  if (ownerBirthYear === 1959) {
    return {
      kind: 'needs-review',
      reason: 'born-1959-applicable-age-contested',
      detail:
        'owner born 1959 has a contested applicable age (73 vs 75 under SECURE 2.0 §107; Prop. Reg. §1.401(a)(9)-2 would resolve to 73 but the final paragraph remains reserved, and Announcement 2026-7 does not address it), and the feasible RBD years straddle the death year so death-vs-RBD cannot be settled; supply a settled applicable-age resolution or a death year outside both candidate RBD years',
    };
  }
  const day = ownerBirthYear === 1949 ? ' and ownerBirthDay (the July 1, 1949 70½ boundary)' : '';
  return {
    kind: 'needs-review',
    reason: 'birth-date-precision-insufficient',
    detail: `owner birth date precision is insufficient to place death year ${ownerDeathYear} before or on/after the RBD (feasible candidates disagree); supply ownerBirthMonth${day} or correct ownerBirthYear`,
  };
}

/**
 * The years, ascending, in which the owner may have reached the age at which distributions begin.
 */
export function applicableAgeAttainYears(
  ownerBirthYear: number,
  ownerBirthMonth?: number,
  ownerBirthDay?: number,
): readonly number[] {
  const years = new Set<number>();
  for (const { month, day } of enumerateBirthDates(ownerBirthMonth, ownerBirthDay)) {
    for (const age of applicableAgesForDate(ownerBirthYear, month, day)) {
      years.add(attainYearFor(ownerBirthYear, month, age));
    }
  }
  return [...years];
}

interface DayOfYear {
  readonly month: number;
  readonly day: number;
}

/**
 * These two dates represent all birth dates of a year, because the law draws its lines at
 * half-years.
 */
const FIRSTS_OF_HALF_YEARS: readonly DayOfYear[] = [
  { month: 1, day: 1 },
  { month: 7, day: 1 },
];

function enumerateBirthDates(ownerBirthMonth?: number, ownerBirthDay = 1): readonly DayOfYear[] {
  if (ownerBirthMonth === undefined) return FIRSTS_OF_HALF_YEARS;
  return [{ month: ownerBirthMonth, day: ownerBirthDay }];
}

/**
 * The ages at which distributions may have to begin: from `RMD_START_AGES`, except for births
 * before July 1949 and in 1959.
 */
function applicableAgesForDate(
  birthYear: number,
  birthMonth: number,
  birthDay: number,
): readonly number[] {
  // The SECURE Act (§ 114) raised 70½ for those who reach it after 2019.
  if (birthYear * 10_000 + birthMonth * 100 + birthDay < 19490701) return [70.5];
  // SECURE 2.0 (§ 107) gives two ages to people born in 1959.
  if (birthYear === 1959) return [73, 75];
  return [rmdStartAgeForBirthYear(birthYear)];
}

function attainYearFor(birthYear: number, birthMonth: number, age: number): number {
  return birthYear + Math.floor(age + (birthMonth - 1) / 12);
}

/** The RBD is April 1 of the year after the one in which the owner reaches the applicable age. */
function rbdYearFromAttain(attainYear: number): number {
  return attainYear + 1;
}

function compareDeathToRbd(facts: OwnerLifeFacts, rbdYear: number): RbdComparison {
  if (facts.ownerDeathYear === rbdYear) return comparisonStated(facts);
  return facts.ownerDeathYear < rbdYear ? 'before-rbd' : 'on-or-after-rbd';
}

function comparisonStated({ decedentHadStartedRmds }: OwnerLifeFacts): RbdComparison {
  return decedentHadStartedRmds ? 'on-or-after-rbd' : 'before-rbd';
}

/**
 * The first year of a surviving spouse's distributions after a death before the RBD: the year in
 * which the owner would have reached the applicable age (Treas. Reg. § 1.401(a)(9)-3(d)), but no
 * earlier than the year after the death. If the owner's year of birth is unknown, it is the year
 * after the death.
 */
export function spouseDeferralStartYear(
  ownerDeathYear: number,
  ownerBirthYear?: number,
  ownerBirthMonth?: number,
): number {
  if (ownerBirthYear === undefined) return ownerDeathYear + 1;
  return Math.max(ownerDeathYear + 1, ...applicableAgeAttainYears(ownerBirthYear, ownerBirthMonth));
}
