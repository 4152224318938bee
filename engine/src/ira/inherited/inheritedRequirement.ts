/*
 * Works out how much must leave an inherited account in one year, under a regime that has already
 * been classified. `inheritedRequirementForYear` places the year against the death year and the
 * final deadline, and hands over to a year-of-death or a life-expectancy calculation where the
 * amount depends on a divisor. Results share one evidence shape, which gives the amount together
 * with its legal sources and, where they apply, the divisor and a limitation. No state is kept
 * between calls, so years can be asked for in any order, each with its own parameter pack and
 * prior year-end balance.
 */
import type { InheritedAccount, InheritedBeneficiary } from '../../model/inheritedAccount.ts';
import type { ParameterPack } from '../../params/lawPack.ts';
import { uniformLifetimeDivisor } from '../../params/lookups.ts';
import { jointLifeTableDivisor } from '../required/jointLifeTable.ts';
import {
  amountFromDivisor,
  beneficiaryFixedDivisor,
  birthYearGap,
  ownerFixedDivisor,
  spouseRedeterminedDivisor,
} from '../required/lifeExpectancyDivisors.ts';
import { spouseDeferralStartYear } from '../required/requiredBeginningDate.ts';
import { SPOUSE_AGE_GAP_YEARS } from '../required/requiredMinimumDistribution.ts';
import type { InheritedRegime, InheritedRegimeClassification } from './inheritedRegimeMatrix.ts';
import { isBornOnDecember31 } from './regimeFactScreen.ts';

export type DivisorArm =
  'uniform-lifetime' | 'joint-life' | 'beneficiary-fixed' | 'owner-fixed' | 'spouse-redetermined';

/**
 * Each value names something that the calculation leaves open, so evidence that carries one must
 * not be read as a complete answer.
 */
export type RequirementLimitation =
  | 'pre-2022-tables-not-carried'
  | 'joint-life-gap-unresolved-at-year-precision'
  | 'treat-as-own-election-year-not-carried';

/** What must leave an inherited account in a year, and why. */
export interface InheritedRequirementEvidence {
  readonly year: number;
  readonly kind: 'none' | 'year-of-death-rmd' | 'annual-rmd' | 'final-sweep';
  readonly requiredAmount: number;
  /**
   * Absent where no divisor decided the amount: for `none`, for a final sweep and for years before
   * the life tables.
   */
  readonly divisor?: number;
  readonly divisorArm?: DivisorArm;
  readonly limitation?: RequirementLimitation;
  /** Whether an IRS notice excuses the beneficiary from taking the year's amount. */
  readonly noticeWaived?: boolean;
  readonly citations: readonly string[];
}

export interface InheritedRequirementInput {
  readonly pack: ParameterPack;
  readonly classification: InheritedRegimeClassification;
  readonly inherited: Readonly<InheritedAccount>;
  readonly year: number;
  readonly priorYearEndBalance: number;
}

/** Treas. Reg. § 1.401(a)(9)-9(f)(1): other life tables applied to earlier years. */
const FIRST_YEAR_OF_LIFE_TABLES = 2022;

/** IRC § 401(a)(9)(I): nothing had to be distributed in this year. */
const CARES_ACT_YEAR = 2020;

/** Notices 2022-53, 2023-54 and 2024-35, for annual amounts within the ten-year rule. */
const NOTICE_RELIEF = {
  citation: 'Notices 2022-53/2023-54/2024-35',
  deathYears: { first: 2020, last: 2023 },
  years: { first: 2021, last: 2024 },
};

/** Under these regimes, an account only has to be empty by the deadline. */
const REGIMES_WITHOUT_ANNUAL_AMOUNTS: ReadonlySet<InheritedRegime> = new Set([
  'non-designated-five-year',
  'ten-year-no-annual',
  'roth-ten-year-no-annual',
  'edb-ten-year-elected',
  'spouse-ten-year-elected',
]);

/**
 * The order of the checks carries the rules. The year of death is split off early because it
 * concerns the owner's own distribution. The deadline is tested before the regimes without annual
 * amounts, which would otherwise report `none` even in their last year: with a deadline of 2032,
 * such a regime gives `none` in 2031 and a sweep in 2032.
 */
export function inheritedRequirementForYear(
  input: InheritedRequirementInput,
): InheritedRequirementEvidence {
  const { classification, inherited, year, priorYearEndBalance } = input;
  const { regime, citations, finalDeadlineYear } = classification;
  if (year < inherited.ownerDeathYear) return noneEvidence(year, citations);
  if (year === inherited.ownerDeathYear) return yearOfDeathRequirement(input);
  // `>=` keeps demanding the full balance in the years after the deadline. A classification
  // without a deadline goes on to the checks by regime.
  if (finalDeadlineYear !== undefined && year >= finalDeadlineYear) {
    return finalSweepEvidence(year, priorYearEndBalance, citations);
  }
  if (REGIMES_WITHOUT_ANNUAL_AMOUNTS.has(regime)) return noneEvidence(year, citations);
  // The limitation sets this result apart from a plain `none`, because the election year is not
  // taken into account here.
  if (regime === 'spouse-treat-as-own-transition') {
    return {
      ...noneEvidence(year, citations),
      limitation: 'treat-as-own-election-year-not-carried',
    };
  }
  return lifeExpectancyRequirement(input);
}

function noneEvidence(year: number, citations: readonly string[]): InheritedRequirementEvidence {
  return { year, kind: 'none', requiredAmount: 0, citations };
}

function finalSweepEvidence(
  year: number,
  priorYearEndBalance: number,
  citations: readonly string[],
): InheritedRequirementEvidence {
  return {
    year,
    kind: 'final-sweep',
    requiredAmount: Math.max(0, priorYearEndBalance),
    citations,
  };
}

/**
 * The owner's required distribution of the year of death, which the beneficiary must take if the
 * owner did not.
 */
function yearOfDeathRequirement({
  pack,
  classification: { rbdComparison, citations },
  inherited: { ownerDeathYear, beneficiary },
  year,
  priorYearEndBalance,
}: InheritedRequirementInput): InheritedRequirementEvidence {
  if (
    rbdComparison === 'before-rbd' ||
    beneficiary?.ownerBirthYear === undefined ||
    beneficiary.ownerYearOfDeathRmdSatisfied === true
  ) {
    return noneEvidence(year, citations);
  }
  // Must precede the test for the life tables: 2020 is also before 2022 and would be reported as a
  // year without tables instead of one in which nothing was due.
  if (year === CARES_ACT_YEAR) {
    return noneEvidence(year, [...citations, 'IRC §401(a)(9)(I) (CARES Act §2203)']);
  }
  if (year < FIRST_YEAR_OF_LIFE_TABLES) {
    return amountWithoutTables(year, 'year-of-death-rmd', citations);
  }
  const { ownerBirthYear } = beneficiary;
  const ownerAge = ownerDeathYear - ownerBirthYear;
  // A missing table entry becomes 0 and throws like an unusable one, so the division below can
  // rely on a positive uniform divisor.
  const uniformDivisor = uniformLifetimeDivisor(pack, ownerAge) ?? 0;
  if (uniformDivisor <= 0) {
    throw new RangeError(
      `Uniform Lifetime Table has no usable divisor for age ${ownerAge} (year-of-death RMD, death year ${ownerDeathYear})`,
    );
  }
  const gap = gapToSoleSpouse(beneficiary, ownerBirthYear);
  // The spouse's age follows from the gap: an owner of 80 and a gap of 12 give the ages 80 and 68.
  // Without an entry in the joint table the result is 0, and the uniform divisor applies.
  const jointDivisor =
    gap > SPOUSE_AGE_GAP_YEARS ? (jointLifeTableDivisor(ownerAge, ownerAge - gap) ?? 0) : 0;
  const isJoint = jointDivisor > 0;
  // Birth years that differ by exactly the threshold can hide a true gap slightly above it. An
  // owner born on 31 December rules that out, since nobody born in the spouse's year can then be
  // further apart.
  const isGapUnresolved = gap === SPOUSE_AGE_GAP_YEARS && !isBornOnDecember31(beneficiary);
  const divisor = isJoint ? jointDivisor : uniformDivisor;
  return {
    year,
    kind: 'year-of-death-rmd',
    requiredAmount: amountFromDivisor(priorYearEndBalance, divisor),
    divisor,
    divisorArm: isJoint ? 'joint-life' : 'uniform-lifetime',
    ...(isGapUnresolved && { limitation: 'joint-life-gap-unresolved-at-year-precision' }),
    citations: [
      ...citations,
      'Treas. Reg. §1.408-8(e)(4)(i)',
      ...(isJoint || isGapUnresolved ? ['Treas. Reg. §1.401(a)(9)-5(c)(2)(i)'] : []),
    ],
  };
}

/**
 * How many years younger than the owner the spouse is, if the spouse is the sole beneficiary.
 * Otherwise 0.
 */
function gapToSoleSpouse(
  { edbCategory, soleBeneficiary, beneficiaryBirthYear }: InheritedBeneficiary,
  ownerBirthYear: number,
): number {
  // An undefined `soleBeneficiary` is not enough to open the joint table.
  const isSoleSpouse = edbCategory === 'surviving-spouse' && soleBeneficiary === true;
  if (!isSoleSpouse || beneficiaryBirthYear === undefined) return 0;
  return birthYearGap(ownerBirthYear, beneficiaryBirthYear);
}

/**
 * Keeps the `kind` that the year would have had, so that callers can tell an amount that was not
 * calculated from `none`. The 0 does not mean that nothing was due.
 */
function amountWithoutTables(
  year: number,
  kind: 'year-of-death-rmd' | 'annual-rmd',
  citations: readonly string[],
): InheritedRequirementEvidence {
  return {
    year,
    kind,
    requiredAmount: 0,
    limitation: 'pre-2022-tables-not-carried',
    citations: [...citations, 'Treas. Reg. §1.401(a)(9)-9(f)(1)'],
  };
}

function lifeExpectancyRequirement({
  pack,
  classification: { regime, rbdComparison, citations },
  inherited: { ownerDeathYear, beneficiary },
  year,
  priorYearEndBalance,
}: InheritedRequirementInput): InheritedRequirementEvidence {
  // An absent beneficiary is treated like an absent birth year and ends in the error below.
  const { beneficiaryBirthYear, ownerBirthYear, ownerBirthMonth, edbCategory } = beneficiary ?? {};
  if (beneficiaryBirthYear === undefined) {
    throw new RangeError(
      `beneficiaryBirthYear is missing on a '${regime}' classification (year ${year}); the classifier refuses this fact set, so the classification was not produced by classifyInheritedRegime`,
    );
  }
  // `roth-edb-life-expectancy` covers spouses and others, so the category has to decide there.
  const isSpouse =
    regime === 'spouse-remain-beneficiary' ||
    (regime === 'roth-edb-life-expectancy' && edbCategory === 'surviving-spouse');
  const isBeforeRbd = rbdComparison === 'before-rbd';
  // A spouse may wait only if the owner died before the RBD. For an owner born in 1955 who died in
  // 2025, 2027 gives `none` and 2028 the first amount.
  if (
    isSpouse &&
    isBeforeRbd &&
    year < spouseDeferralStartYear(ownerDeathYear, ownerBirthYear, ownerBirthMonth)
  ) {
    return noneEvidence(year, citations);
  }

  const isTenYearRule = regime === 'ten-year-with-annual-rmds';
  const noticeWaived = isTenYearRule && isWaivedByNotice(ownerDeathYear, year);
  // Under the ten-year rule with annual amounts, a death in 2020 gives for 2021 an `annual-rmd` of
  // 0 that carries both the limitation and the waiver.
  if (year < FIRST_YEAR_OF_LIFE_TABLES) {
    const evidence = amountWithoutTables(year, 'annual-rmd', citations);
    if (!noticeWaived) return evidence;
    return {
      ...evidence,
      noticeWaived,
      citations: [...evidence.citations, NOTICE_RELIEF.citation],
    };
  }
  let divisorArm: DivisorArm = isSpouse ? 'spouse-redetermined' : 'beneficiary-fixed';
  // The spouse's divisor follows the age reached in `year`: born in 1955, 16.4 in 2028 and 15.6 in
  // 2029. The beneficiary's is fixed after the death and runs down by one a year.
  let divisor = isSpouse
    ? spouseRedeterminedDivisor(pack, beneficiaryBirthYear, year)
    : beneficiaryFixedDivisor(pack, beneficiaryBirthYear, ownerDeathYear, year);
  // The longer life expectancy wins, which gives the smaller amount. An owner who died in 2022 at
  // 77 has 12.3 years in 2023 and replaces a beneficiary's 7.1. Equal divisors leave the arm
  // unchanged.
  if (!isBeforeRbd && ownerBirthYear !== undefined) {
    const ownerDivisor = ownerFixedDivisor(pack, ownerBirthYear, ownerDeathYear, year);
    if (ownerDivisor > divisor) {
      divisorArm = 'owner-fixed';
      divisor = ownerDivisor;
    }
  }
  return annualEvidence({
    year,
    divisor,
    divisorArm,
    priorYearEndBalance,
    citations,
    ...(isTenYearRule && { noticeWaived }),
  });
}

/**
 * Both ranges include their ends and must hold together. For a death in 2022, the amount of 2024
 * is excused and that of 2025 is not; a death in 2024 gets no relief.
 */
function isWaivedByNotice(ownerDeathYear: number, year: number): boolean {
  const { deathYears, years } = NOTICE_RELIEF;
  return (
    ownerDeathYear >= deathYears.first &&
    ownerDeathYear <= deathYears.last &&
    year >= years.first &&
    year <= years.last
  );
}

/**
 * The distribution that a life expectancy requires in a year. Once no more than a year of it is
 * left, everything must come out.
 */
export function annualEvidence({
  year,
  divisor,
  divisorArm,
  priorYearEndBalance,
  citations,
  noticeWaived,
}: {
  readonly year: number;
  readonly divisor: number;
  readonly divisorArm: DivisorArm;
  readonly priorYearEndBalance: number;
  readonly citations: readonly string[];
  /**
   * False means that the notices were considered and do not apply. The life-expectancy step leaves
   * it undefined outside the ten-year rule, where the question does not arise.
   */
  readonly noticeWaived?: boolean;
}): InheritedRequirementEvidence {
  // Also catches a divisor of zero or less, so none is ever divided by. With 8.1 years at a death
  // in 2022, 2030 leaves 0.1, and the whole balance is due.
  if (divisor <= 1) {
    const sweep = finalSweepEvidence(year, priorYearEndBalance, [
      ...citations,
      'Treas. Reg. §1.401(a)(9)-5(d)(1)',
    ]);
    // A false waiver is left out of a sweep, although an annual amount keeps it.
    return noticeWaived === true ? { ...sweep, noticeWaived } : sweep;
  }
  return {
    year,
    kind: 'annual-rmd',
    requiredAmount: amountFromDivisor(priorYearEndBalance, divisor),
    divisor,
    divisorArm,
    ...(noticeWaived !== undefined && { noticeWaived }),
    citations,
  };
}
