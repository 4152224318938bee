/*
 * Screens the stated facts about an inherited account for contradictions before anything is
 * concluded from them. Four checks run in a fixed order, each returning a message or undefined,
 * and the first message becomes the refusal. Only facts that pass them all reach the test for an
 * unverified age gap, which yields a disclosure instead. Birth facts are mostly known by year
 * alone, so the checks refuse what the years prove and leave the rest open, except for a child who
 * may have come of age in the year of death.
 */
import type { InheritedBeneficiary } from '../../model/inheritedAccount.ts';
import { birthYearGap } from '../required/lifeExpectancyDivisors.ts';
import {
  type InheritedRegimeInput,
  type InheritedRegimeRefusal,
  needsReview,
  type RegimeDisclosure,
} from './inheritedRegimeMatrix.ts';

/** Treas. Reg. § 1.401(a)(9)-4(e)(3): a child is of age from the 21st birthday. */
export const AGE_OF_MAJORITY = 21;

/**
 * Refuses facts that contradict each other, or that may do so because a child came of age in the
 * year of the death. Returns a disclosure for an age gap that could not be checked.
 */
export function factConsistencyScreen({
  accountType,
  inherited: { beneficiary, ownerDeathYear },
}: Pick<InheritedRegimeInput, 'accountType' | 'inherited'>):
  | { readonly disclosures: readonly RegimeDisclosure[] }
  | InheritedRegimeRefusal {
  // Without beneficiary facts there is nothing to compare, so the account passes with no
  // disclosure.
  if (beneficiary === undefined) return { disclosures: [] };
  // `??` stops at the first message, so a plan with several contradictions reports one at a time.
  // The null for a traditional account switches off only the comparison with the year of death;
  // the one with the owner's birth still applies.
  const contradiction =
    firstRothYearContradiction(beneficiary, accountType === 'roth' ? ownerDeathYear : null) ??
    electionContradiction(beneficiary) ??
    minorChildContradiction(beneficiary, ownerDeathYear) ??
    ageGapContradiction(beneficiary);
  if (contradiction !== undefined) return needsReview(contradiction);
  return {
    disclosures: isAgeGapUnverified(beneficiary) ? ['edb-category-year-precision-unverified'] : [],
  };
}

function firstRothYearContradiction(
  { roth5YearStartYear, ownerBirthYear }: InheritedBeneficiary,
  rothOwnerDeathYear: number | null,
): string | undefined {
  if (roth5YearStartYear === undefined) return undefined;
  // Strictly later: a first contribution in the year of death, such as 2022 for a death in 2022,
  // may have been made before it.
  if (rothOwnerDeathYear !== null && roth5YearStartYear > rothOwnerDeathYear) {
    return `roth5YearStartYear ${roth5YearStartYear} is after ownerDeathYear ${rothOwnerDeathYear}; an owner cannot make their first Roth contribution after death — correct roth5YearStartYear or ownerDeathYear`;
  }
  if (ownerBirthYear !== undefined && roth5YearStartYear < ownerBirthYear) {
    return `roth5YearStartYear ${roth5YearStartYear} is before ownerBirthYear ${ownerBirthYear}; a first Roth contribution cannot precede the owner's birth — correct roth5YearStartYear or ownerBirthYear`;
  }
  return undefined;
}

function electionContradiction({
  election,
  edbCategory,
}: InheritedBeneficiary): string | undefined {
  // Both elections belong to a surviving spouse alone. Any other election, or none, passes
  // whatever the category.
  const isSpouseElection = election === 'remain-beneficiary' || election === 'treat-as-own';
  if (!isSpouseElection || edbCategory === 'surviving-spouse') return undefined;
  return `election '${election}' requires edbCategory 'surviving-spouse'; set edbCategory to 'surviving-spouse' or clear/change the election`;
}

function minorChildContradiction(
  { edbCategory, beneficiaryBirthYear }: InheritedBeneficiary,
  ownerDeathYear: number,
): string | undefined {
  if (edbCategory !== 'minor-child' || beneficiaryBirthYear === undefined) return undefined;
  // For a death in 2022, a child born in 2002 comes of age in 2023 and passes. One born in 2000
  // was of age in 2021 and is refused.
  const majorityYear = beneficiaryBirthYear + AGE_OF_MAJORITY;
  if (ownerDeathYear > majorityYear) {
    return `edbCategory 'minor-child' is contradicted by the death year (owner died in ${ownerDeathYear} after the beneficiary's majority year ${majorityYear}; majority is the 21st birthday under Treas. Reg. §1.401(a)(9)-4(e)(3)) — correct beneficiaryBirthYear, ownerDeathYear, or edbCategory`;
  }
  // A child born in 2001 turns 21 during 2022, before or after the death. The years cannot tell
  // which, so this is refused as ambiguous.
  if (ownerDeathYear === majorityYear) {
    return `edbCategory 'minor-child' is ambiguous at year precision (death year ${ownerDeathYear} equals the majority year ${majorityYear}; the beneficiary may still have been 20 on the date of death under Treas. Reg. §1.401(a)(9)-4(e)(3)) — confirm the beneficiary was under 21 on the date of death or correct the facts`;
  }
  return undefined;
}

/** Treas. Reg. § 1.401(a)(9)-4(e)(6), measured from birth date to birth date. */
const LARGEST_EDB_AGE_GAP = 10;

/**
 * Compares calendar years, which can differ from the true age gap by almost a year either way.
 * With an owner born in 1952, a beneficiary born in 1963 is certainly more than ten years younger
 * and one born in 1961 certainly is not. For 1962 it depends on the birthdays.
 */
function ageGapContradiction(beneficiary: InheritedBeneficiary): string | undefined {
  const { edbCategory, ownerBirthYear, beneficiaryBirthYear } = beneficiary;
  if (ownerBirthYear === undefined || beneficiaryBirthYear === undefined) return undefined;
  const gap = birthYearGap(ownerBirthYear, beneficiaryBirthYear);
  if (edbCategory === 'not-more-than-10-years-younger' && gap > LARGEST_EDB_AGE_GAP) {
    return `edbCategory 'not-more-than-10-years-younger' is contradicted by birth years (beneficiary birth year ${beneficiaryBirthYear} is ${gap} years after owner birth year ${ownerBirthYear}; Treas. Reg. §1.401(a)(9)-4(e)(6) measures birth-date to birth-date and a ≥11-year gap is certain) — correct ownerBirthYear, beneficiaryBirthYear, or edbCategory`;
  }
  // The remaining categories, such as 'disabled', do not rest on the age gap, so no gap
  // contradicts them.
  if (edbCategory !== 'none') return undefined;
  // Also catches a beneficiary older than the owner, whose gap is negative.
  if (gap < LARGEST_EDB_AGE_GAP) {
    return `edbCategory 'none' is contradicted by birth years (beneficiary birth year ${beneficiaryBirthYear} and owner birth year ${ownerBirthYear} place the beneficiary as not more than 10 years younger under Treas. Reg. §1.401(a)(9)-4(e)(6)); assert edbCategory 'not-more-than-10-years-younger' (or another applicable EDB class) or correct the birth years`;
  }
  if (gap === LARGEST_EDB_AGE_GAP && isBornOnDecember31(beneficiary)) {
    return `edbCategory 'none' is contradicted by birth dates (owner born December 31, ${ownerBirthYear}, beneficiary birth year ${beneficiaryBirthYear} places the beneficiary as not more than 10 years younger under Treas. Reg. §1.401(a)(9)-4(e)(6); the December 31 boundary makes the gap certain) — assert edbCategory 'not-more-than-10-years-younger' (or another applicable EDB class) or correct the birth facts`;
  }
  return undefined;
}

/**
 * Covers what `ageGapContradiction` has to let through for lack of precision. The two must agree
 * on the limit and on the December 31 exception, or a case could be neither refused nor disclosed.
 */
function isAgeGapUnverified(beneficiary: InheritedBeneficiary): boolean {
  const { edbCategory, ownerBirthYear, beneficiaryBirthYear } = beneficiary;
  if (beneficiaryBirthYear === undefined) return false;
  // Without the owner's year, only the category that asserts a small gap depends on the unchecked
  // fact; 'none' passes silently.
  if (ownerBirthYear === undefined) return edbCategory === 'not-more-than-10-years-younger';
  if (edbCategory !== 'not-more-than-10-years-younger' && edbCategory !== 'none') return false;
  return (
    birthYearGap(ownerBirthYear, beneficiaryBirthYear) === LARGEST_EDB_AGE_GAP &&
    !isBornOnDecember31(beneficiary)
  );
}

/**
 * Whether the owner was born on December 31. Anybody born ten calendar years later is then at most
 * ten years younger.
 */
export function isBornOnDecember31({
  ownerBirthMonth,
  ownerBirthDay,
}: Pick<InheritedBeneficiary, 'ownerBirthMonth' | 'ownerBirthDay'>): boolean {
  // A missing month or day gives false, so a gap of exactly ten years then stays unverified.
  return ownerBirthMonth === 12 && ownerBirthDay === 31;
}
