/*
 * Describes what is known of an inherited account and refuses facts that contradict each other.
 * Two plain records give the shape of the beneficiary and of the account, and `withRules` adds the
 * checks that compare several members. Rules that need only the beneficiary sit on its own schema,
 * which the account's schema contains; those that also need the facts of the death sit on the
 * account. A check returns nothing: it reports through `addIssue` with a path and a message, and
 * the checks after it still run, so one parse can report several contradictions.
 */
import * as z from 'zod';
import { formatCivilDate, isoYear, parseCivilIsoDate } from '../params/civilDates.ts';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  idSchema,
  isoDate,
  wholeNumber,
  withRules,
} from './fieldKinds.ts';
import {
  completedInheritedDeadlineObservationSchema,
  inheritedAnnualDistributionHistoryRowSchema,
  verifiedNonDesignatedRegimeSchema,
} from './inheritedHistory.ts';
import type { AddIssue } from './planIssue.ts';
import { spousalElectionFactsSchema } from './spousalElection.ts';

/**
 * Checks each member by itself. Nearly everything is optional here because what is required
 * depends on the class; `checkDesignation` demands the rest.
 */
const beneficiaryRecord = z.object({
  beneficiaryClass: z.enum([
    'designated-individual',
    'estate',
    'trust',
    'entity',
    'successor-beneficiary',
  ]),
  /** The category of an eligible designated beneficiary (EDB), fixed at the owner's death. */
  edbCategory: z.exactOptional(
    z.enum([
      'none',
      'surviving-spouse',
      'minor-child',
      'disabled',
      'chronically-ill',
      'not-more-than-10-years-younger',
    ]),
  ),
  beneficiaryBirthYear: z.exactOptional(calendarYear),
  soleBeneficiary: z.exactOptional(z.boolean()),
  election: z.exactOptional(
    z.enum(['none', 'remain-beneficiary', 'treat-as-own', 'ten-year-election']),
  ),
  /**
   * The year from which the spouse is said to treat the account as their own. When that takes
   * effect is determined from `spousalElectionFacts` and other facts.
   */
  treatAsOwnElectionYear: z.exactOptional(calendarYear),
  spouseUnlimitedWithdrawalRight: z.exactOptional(z.boolean()),
  ownerBirthYear: z.exactOptional(calendarYear),
  ownerBirthMonth: z.exactOptional(wholeNumber(1, 12)),
  ownerBirthDay: z.exactOptional(wholeNumber(1, 31)),
  /**
   * Whether the owner's required distribution for the year of death was taken. Otherwise the
   * beneficiary must take it.
   */
  ownerYearOfDeathRmdSatisfied: z.exactOptional(z.boolean()),
  /** The year of the owner's first Roth contribution. */
  roth5YearStartYear: z.exactOptional(calendarYear),
  provenance: assertedFactProvenanceSchema,
  spousalElectionFacts: z.exactOptional(spousalElectionFactsSchema),
});

/**
 * Derived from the bare record, so that the checks below can take this type without depending on
 * the schema that calls them.
 */
export type InheritedBeneficiary = z.output<typeof beneficiaryRecord>;

/**
 * The order of the calls is the order of the issues, which the tests compare. The checks do not
 * rely on each other's results, so each must cope with members that an earlier one has already
 * reported as missing.
 */
export const inheritedBeneficiarySchema = withRules(beneficiaryRecord, (beneficiary, addIssue) => {
  checkDesignation(beneficiary, addIssue);
  checkOwnerBirthDate(beneficiary, addIssue);
  checkElection(beneficiary, addIssue);
  checkSpousalElectionFacts(beneficiary, addIssue);
  checkAgeGap(beneficiary, addIssue);
});

/**
 * The beneficiary is embedded with its rules, so parsing an account applies both sets. Two facts
 * suffice: the year of death and whether required distributions had started.
 */
const inheritedRecord = z.object({
  /** Only accounts that name the same decedent can be distributed as one. */
  decedentId: z.exactOptional(idSchema),
  ownerDeathYear: calendarYear,
  decedentHadStartedRmds: z.boolean(),
  /** Absent: the account is distributed by an approximation that is labelled as one. */
  beneficiary: z.exactOptional(inheritedBeneficiarySchema),
  ownerDeathDate: z.exactOptional(isoDate),
  annualDistributionHistory: z.exactOptional(z.array(inheritedAnnualDistributionHistoryRowSchema)),
  completedDeadlineObservation: z.exactOptional(completedInheritedDeadlineObservationSchema),
  verifiedNonDesignatedRegime: z.exactOptional(verifiedNonDesignatedRegimeSchema),
});

/**
 * Taken from the bare record for the same reason as the type of the beneficiary.
 */
export type InheritedAccount = z.output<typeof inheritedRecord>;

/** What is known of an account that was inherited from its owner. */
export const inheritedAccountSchema = withRules(inheritedRecord, (inherited, addIssue) => {
  // These three run even without a beneficiary. The third has to, because it reports a regime that
  // is given for an account with no beneficiary.
  checkDeathDate(inherited, addIssue);
  checkDistributionHistory(inherited, addIssue);
  checkNonDesignatedRegime(inherited, addIssue);
  const { beneficiary } = inherited;
  // The remaining rules compare the beneficiary with the death and have nothing to compare here.
  if (beneficiary === undefined) return;
  // The account is passed along with the beneficiary because these rules need its year of death or
  // whether distributions had started.
  checkElectionYear(beneficiary, inherited, addIssue);
  checkBirthYears(beneficiary, inherited, addIssue);
  checkRequiredBeginning(beneficiary, inherited, addIssue);
});

/**
 * Splits by class: a designated individual must state three facts, while the other classes may not
 * claim a category.
 */
function checkDesignation(
  { beneficiaryClass, beneficiaryBirthYear, edbCategory, soleBeneficiary }: InheritedBeneficiary,
  addIssue: AddIssue,
): void {
  // This covers a successor beneficiary as well as an estate, a trust and an entity. An explicit
  // 'none' is tolerated, as it claims nothing.
  if (beneficiaryClass !== 'designated-individual') {
    if (edbCategory !== undefined && edbCategory !== 'none') {
      addIssue(
        ['edbCategory'],
        "edbCategory other than 'none' applies only when beneficiaryClass is 'designated-individual'; set beneficiaryClass to 'designated-individual' or set edbCategory to 'none'",
      );
    }
    // Without this return, an estate would be asked for a birth year.
    return;
  }
  // The three tests are separate and not chained, so an individual with none of the facts gets
  // three issues at once: birth year, category, sole beneficiary.
  if (beneficiaryBirthYear === undefined) {
    addIssue(
      ['beneficiaryBirthYear'],
      "beneficiaryBirthYear is required when beneficiaryClass is 'designated-individual'; provide the beneficiary's birth year for the life-expectancy regime and consistency checks",
    );
  }
  if (edbCategory === undefined) {
    addIssue(
      ['edbCategory'],
      "edbCategory is required when beneficiaryClass is 'designated-individual'; set an EDB category (or 'none' for a non-EDB designated beneficiary)",
    );
  }
  // Only absence is refused; `false` is a valid answer.
  if (soleBeneficiary === undefined) {
    addIssue(
      ['soleBeneficiary'],
      "soleBeneficiary is required when beneficiaryClass is 'designated-individual'; set it to true or false",
    );
  }
}

/**
 * Accepts a birth date that is known in part: a year alone, a month alone, or both. A day is
 * accepted only as part of a full date.
 */
function checkOwnerBirthDate(
  { ownerBirthYear: year, ownerBirthMonth: month, ownerBirthDay: day }: InheritedBeneficiary,
  addIssue: AddIssue,
): void {
  // Without a day there is no date to verify, and the ranges of the record already limit the
  // month.
  if (day === undefined) return;
  // The branches are chained, so at most one issue arises. If both month and year are missing, the
  // month is reported first, and the year only once the month is given.
  if (month === undefined) {
    addIssue(
      ['ownerBirthMonth'],
      'ownerBirthMonth is required when ownerBirthDay is provided; supply the birth month or remove the birth day',
    );
  } else if (year === undefined) {
    addIssue(
      ['ownerBirthYear'],
      'ownerBirthYear is required when ownerBirthMonth and ownerBirthDay are both provided; supply the birth year or remove the date components',
    );
  } else if (parseCivilIsoDate(formatCivilDate({ year, month, day })) === null) {
    // Writes the date out and reads it back to find days that their month lacks, which the range
    // of 1 to 31 lets through: February 29 is accepted for 1948 and refused for 1950.
    addIssue(
      ['ownerBirthDay'],
      'ownerBirthYear, ownerBirthMonth, and ownerBirthDay must form a real calendar date; correct the owner birth date components',
    );
  }
}

/**
 * Tests whether the election is open to this beneficiary, as far as the beneficiary's own facts
 * tell. Whether it fits the death is left to `checkElectionYear` and `checkRequiredBeginning`.
 */
function checkElection(
  { election, edbCategory, soleBeneficiary, spouseUnlimitedWithdrawalRight }: InheritedBeneficiary,
  addIssue: AddIssue,
): void {
  const isSpouseElection = election === 'remain-beneficiary' || election === 'treat-as-own';
  // A missing category is refused, too. An estate that elects 'treat-as-own' therefore gets this
  // issue and the one for `soleBeneficiary`.
  if (isSpouseElection && edbCategory !== 'surviving-spouse') {
    addIssue(
      ['election'],
      `election '${election}' requires edbCategory 'surviving-spouse'; set edbCategory to 'surviving-spouse' or clear/change the election`,
    );
  }
  // Only an explicit 'none' is refused. An estate without a category may carry this election as
  // far as this rule goes.
  if (election === 'ten-year-election' && edbCategory === 'none') {
    addIssue(
      ['election'],
      "election 'ten-year-election' requires an EDB category other than 'none'; set edbCategory to an eligible designated beneficiary class or clear the election",
    );
  }
  // Must be stated as true: absence counts like `false`. The next rule is looser.
  if (election === 'treat-as-own' && soleBeneficiary !== true) {
    addIssue(
      ['soleBeneficiary'],
      "election 'treat-as-own' requires soleBeneficiary true (§1.408-8(c)(1)); set soleBeneficiary to true or choose a different election",
    );
  }
  // Only an explicit `false` contradicts the election. Absence passes, so existing data without
  // this fact stays valid.
  if (election === 'treat-as-own' && spouseUnlimitedWithdrawalRight === false) {
    addIssue(
      ['spouseUnlimitedWithdrawalRight'],
      "election 'treat-as-own' requires spouseUnlimitedWithdrawalRight true (§1.408-8(c)(1)); set spouseUnlimitedWithdrawalRight to true or choose a different election",
    );
  }
}

/**
 * Restricts these facts to a surviving spouse and checks the one list in them that needs a rule
 * across its entries.
 */
function checkSpousalElectionFacts(
  { beneficiaryClass, edbCategory, spousalElectionFacts }: InheritedBeneficiary,
  addIssue: AddIssue,
): void {
  if (spousalElectionFacts === undefined) return;
  // Tests both members, since the category alone does not prove the class.
  if (beneficiaryClass !== 'designated-individual' || edbCategory !== 'surviving-spouse') {
    addIssue(
      ['spousalElectionFacts'],
      "spousalElectionFacts applies only when beneficiaryClass is 'designated-individual' and edbCategory is 'surviving-spouse'",
    );
  }
  // Runs even if the facts do not apply, so a child with the years 2023 and 2023 gets both issues.
  // An absent list has no repeats.
  if (hasRepeats(spousalElectionFacts.nonRolloverContributionYears ?? [])) {
    addIssue(
      ['spousalElectionFacts', 'nonRolloverContributionYears'],
      'nonRolloverContributionYears must be unique',
    );
  }
}

/**
 * Refuses the category only if the birth years alone disprove it.
 */
function checkAgeGap(
  { beneficiaryClass, edbCategory, beneficiaryBirthYear, ownerBirthYear }: InheritedBeneficiary,
  addIssue: AddIssue,
): void {
  if (beneficiaryClass !== 'designated-individual') return;
  if (edbCategory !== 'not-more-than-10-years-younger') return;
  // Without both years nothing can be contradicted. A missing birth year of the beneficiary is
  // already reported by `checkDesignation`.
  if (beneficiaryBirthYear === undefined || ownerBirthYear === undefined) return;
  // Exactly 10 years pass: for an owner born in 1970, a beneficiary born in 1980 is accepted and
  // one born in 1981 is not. An older beneficiary passes whatever the gap.
  if (beneficiaryBirthYear > ownerBirthYear + 10) {
    addIssue(
      ['edbCategory'],
      "edbCategory 'not-more-than-10-years-younger' is contradicted by birth years (beneficiary more than 10 years younger than the owner by year arithmetic; §1.401(a)(9)-4(e)(6) measures birth-date to birth-date, so only a clear >10-year gap is a parse error) — correct ownerBirthYear, beneficiaryBirthYear, or edbCategory",
    );
  }
}

/**
 * Keeps the two statements of the death consistent. Other rules use `ownerDeathYear`, which is
 * required, whereas the full date is optional.
 */
function checkDeathDate(
  { ownerDeathDate, ownerDeathYear }: InheritedAccount,
  addIssue: AddIssue,
): void {
  const year = isoYear(ownerDeathDate ?? '');
  // The guard comes first because NaN differs from each number: without it, a date from which no
  // year can be read would be reported as a mismatch.
  if (Number.isFinite(year) && year !== ownerDeathYear) {
    addIssue(['ownerDeathDate'], 'ownerDeathDate year must equal ownerDeathYear');
  }
}

/**
 * The history must hold one row per year, in ascending order, from the year of death on. Gaps are
 * allowed, and an absent history counts as an empty one, which breaks no rule.
 */
function checkDistributionHistory(
  { annualDistributionHistory = [], ownerDeathYear }: InheritedAccount,
  addIssue: AddIssue,
): void {
  const years = annualDistributionHistory.map(({ taxYear }) => taxYear);
  // Reported at the list as a whole, since no single row is the wrong one.
  if (hasRepeats(years)) {
    addIssue(
      ['annualDistributionHistory'],
      'annualDistributionHistory taxYear values must be unique',
    );
  }
  // The first row has no predecessor and is compared with itself, so it is never a descent. Equal
  // neighbours are not one either; repeats are left to the rule above. In 2021, 2023, 2022, 2022
  // the descent is at index 2.
  const descent = years.findIndex((year, index) => year < (years[index - 1] ?? year));
  // `findIndex` stops at the first descent, so later ones appear only after this one is corrected.
  if (descent !== -1) {
    addIssue(
      ['annualDistributionHistory', descent, 'taxYear'],
      'annualDistributionHistory must be in ascending taxYear order',
    );
  }
  // Here each offending row is reported at its own index, not just the first.
  for (const [index, year] of years.entries()) {
    // The year of death itself may have a row.
    if (year < ownerDeathYear) {
      addIssue(
        ['annualDistributionHistory', index, 'taxYear'],
        'annualDistributionHistory taxYear cannot precede ownerDeathYear',
      );
    }
  }
}

/**
 * Typed for unknown members so that `has` can be asked about an absent class, which is simply not
 * in the set. A successor beneficiary is not in it either.
 */
const NOT_A_PERSON: ReadonlySet<unknown> = new Set(['estate', 'trust', 'entity']);

/**
 * States what the regime requires of the account around it: a beneficiary that is not a person, a
 * death before distributions started, and a full date of death.
 */
function checkNonDesignatedRegime(
  {
    verifiedNonDesignatedRegime,
    beneficiary,
    decedentHadStartedRmds,
    ownerDeathDate,
  }: InheritedAccount,
  addIssue: AddIssue,
): void {
  if (verifiedNonDesignatedRegime === undefined) return;
  // The issues share one path, so only the message tells which requirement failed. The three tests
  // are independent and can add up to three issues.
  const path = ['verifiedNonDesignatedRegime'];
  // An account without a beneficiary yields `undefined` here and is refused like one with the
  // wrong class.
  if (!NOT_A_PERSON.has(beneficiary?.beneficiaryClass)) {
    addIssue(
      path,
      "verifiedNonDesignatedRegime requires beneficiaryClass 'estate', 'trust', or 'entity'",
    );
  }
  if (decedentHadStartedRmds) {
    addIssue(
      path,
      'verifiedNonDesignatedRegime requires decedentHadStartedRmds false (pre-RBD five-year schedule)',
    );
  }
  if (ownerDeathDate === undefined) {
    addIssue(path, 'verifiedNonDesignatedRegime requires ownerDeathDate');
  }
}

/**
 * The year needs the matching election and may not precede the death. The reverse is not required:
 * a spouse may elect without giving a year.
 */
function checkElectionYear(
  { election, treatAsOwnElectionYear }: InheritedBeneficiary,
  { ownerDeathYear }: InheritedAccount,
  addIssue: AddIssue,
): void {
  if (treatAsOwnElectionYear === undefined) return;
  // Starts with `beneficiary` because this rule sits on the account, and its paths are counted
  // from there. The rules on the beneficiary's own schema leave that part out.
  const path = ['beneficiary', 'treatAsOwnElectionYear'];
  // As the branches are chained, a year without the election is reported once, even if it also
  // precedes the death. The year of death itself is accepted: for a death in 2022, 2022 passes and
  // 2021 does not.
  if (election !== 'treat-as-own') {
    addIssue(
      path,
      "treatAsOwnElectionYear applies only when election is 'treat-as-own'; remove it or set election to 'treat-as-own'",
    );
  } else if (treatAsOwnElectionYear < ownerDeathYear) {
    addIssue(
      path,
      'treatAsOwnElectionYear cannot be before ownerDeathYear (a spouse can elect only after inheriting the IRA, Treas. Reg. §1.408-8(c)(1)-(2)); set it to ownerDeathYear or later',
    );
  }
}

/**
 * Compares birth years with the year of death. By years alone, a birth in the year of death is
 * possible, so equality passes.
 */
function checkBirthYears(
  { beneficiaryClass, edbCategory, beneficiaryBirthYear, ownerBirthYear }: InheritedBeneficiary,
  { ownerDeathYear }: InheritedAccount,
  addIssue: AddIssue,
): void {
  // Comes before the return below because it holds for each class of beneficiary: an estate, too,
  // had an owner who was born before dying.
  if (ownerBirthYear !== undefined && ownerBirthYear > ownerDeathYear) {
    addIssue(
      ['beneficiary', 'ownerBirthYear'],
      'ownerBirthYear cannot be after ownerDeathYear (the owner cannot be born after their own death); correct ownerBirthYear or ownerDeathYear',
    );
  }
  // A birth year given for an estate or a trust is ignored, not refused.
  if (beneficiaryClass !== 'designated-individual' || beneficiaryBirthYear === undefined) return;
  if (beneficiaryBirthYear > ownerDeathYear) {
    addIssue(
      ['beneficiary', 'beneficiaryBirthYear'],
      'beneficiaryBirthYear cannot be after ownerDeathYear (a designated beneficiary must be alive on the date of death, §1.401(a)(9)-4(c)) — correct beneficiaryBirthYear or ownerDeathYear',
    );
  }
  // A beneficiary who turned 21 in the year of death may still have been a minor on the day of
  // death.
  if (edbCategory === 'minor-child' && ownerDeathYear - beneficiaryBirthYear >= 22) {
    // For a death in 2022, a birth in 2000 gives 22 and is refused; 2001 gives 21 and passes.
    addIssue(
      ['beneficiary', 'edbCategory'],
      "edbCategory 'minor-child' is contradicted by beneficiaryBirthYear (age ≥ 22 in the owner death year; majority is the 21st birthday, §1.401(a)(9)-4(e)(3)) — correct beneficiaryBirthYear, ownerDeathYear, or edbCategory",
    );
  }
}

/**
 * Two facts that fit only one side of the same question: the first needs a death after required
 * distributions had started, the second one before.
 */
function checkRequiredBeginning(
  { election, ownerYearOfDeathRmdSatisfied }: InheritedBeneficiary,
  { decedentHadStartedRmds }: InheritedAccount,
  addIssue: AddIssue,
): void {
  // Presence is what counts, not the value: even `false` is refused if distributions had not
  // started, as there was then nothing to take.
  if (ownerYearOfDeathRmdSatisfied !== undefined && !decedentHadStartedRmds) {
    addIssue(
      ['beneficiary', 'ownerYearOfDeathRmdSatisfied'],
      'ownerYearOfDeathRmdSatisfied applies only when decedentHadStartedRmds is true (year-of-death RMD facts exist only for on/after-RBD deaths, Treas. Reg. §1.408-8(e)(4)(i)); set decedentHadStartedRmds to true or remove ownerYearOfDeathRmdSatisfied',
    );
  }
  // Complements `checkElection`, which tests the category for the same election, so both can
  // report it, each at the election.
  if (election === 'ten-year-election' && decedentHadStartedRmds) {
    addIssue(
      ['beneficiary', 'election'],
      "election 'ten-year-election' applies only when decedentHadStartedRmds is false (the §1.401(a)(9)-3(c)(5)(iii) election exists only in the death-before-RBD regime; regime matrix S3x); set decedentHadStartedRmds to false or clear the election",
    );
  }
}

/**
 * A set keeps one of each value, so a smaller size means a repeat: 2023 and 2023 give a size of 1
 * for a length of 2. An empty list has none.
 */
function hasRepeats(years: readonly number[]): boolean {
  return new Set(years).size !== years.length;
}
