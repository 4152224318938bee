/*
 * Decides through a fixed chain of checks which distribution regime an inherited account falls
 * under, or returns a refusal as an ordinary value. Employer accounts drop out first, then
 * accounts with five-year facts branch off, and only after that are the death year and the
 * beneficiary looked at. An individual beneficiary passes a consistency screen and a comparison of
 * the death with the required beginning date (RBD) before `individualRegime` picks the regime. The
 * order matters, because the first check that fails determines the refusal key, row and reason
 * that the caller sees.
 */
import type { InheritedBeneficiary } from '../../model/inheritedAccount.ts';
import { deriveRbdComparison, type RbdComparison } from '../required/requiredBeginningDate.ts';
import {
  type FiveYearFacts,
  fiveYearEmptyingRequirement,
  inheritedFiveYearFacts,
} from './fiveYearRule.ts';
import { individualRegime } from './individualRegime.ts';
import {
  type InheritedRegimeClassification,
  type InheritedRegimeInput,
  type InheritedRegimeRefusal,
  needsReview,
  refusal,
} from './inheritedRegimeMatrix.ts';
import { factConsistencyScreen } from './regimeFactScreen.ts';

/**
 * SECURE Act § 401(b)(1): the rules modeled here apply to owners who died in this year or later.
 */
const FIRST_SECURE_ACT_DEATH_YEAR = 2020;

/**
 * Determines by which rules an inherited account must be emptied. Refuses if a necessary fact is
 * missing or contradicts another one, and if the case is not modeled.
 */
export function classifyInheritedRegime(
  input: InheritedRegimeInput,
): InheritedRegimeClassification | InheritedRegimeRefusal {
  const { accountType, accountKind, inherited } = input;
  if (accountKind === 'employer') {
    return refusal(
      'unsupported',
      'X5',
      'this matrix scopes inherited support to IRAs; employer-plan beneficiary rules — plan-permitted elections, still-working RBD, §402(c)(11) transfers — are not modeled — supply an IRA account or leave the employer account on the legacy path',
    );
  }
  // Must come before the beneficiary checks: `unsupportedBeneficiary` turns down every estate,
  // trust or entity, while one that comes with five-year facts can still be classified.
  const fiveYearFacts = inheritedFiveYearFacts(inherited);
  if (fiveYearFacts !== undefined) return classifyFiveYear(input, fiveYearFacts);
  const { ownerDeathYear, beneficiary } = inherited;
  // A death in 2019 ends here for traditional and Roth accounts alike; a death in 2020 goes on.
  if (ownerDeathYear < FIRST_SECURE_ACT_DEATH_YEAR) {
    return refusal(
      'legacy-planning-approximation',
      'X1',
      `ownerDeathYear ${ownerDeathYear} is before 2020 (engine SECURE-date approximation per Pub. L. 116-94 section 401(b)(1); pre-SECURE beneficiary regimes are not modeled — use the labeled legacy-planning-approximation path`,
    );
  }
  if (beneficiary !== undefined) {
    // `unsupportedBeneficiary` returns undefined when it has no objection, and only then does `??`
    // go on to the rules for individuals.
    return unsupportedBeneficiary(beneficiary) ?? classifyIndividual(input, beneficiary);
  }
  if (accountType === 'roth') {
    return needsReview(
      'beneficiary block is required on inherited Roth accounts (no legacy approximation covers Roth); supply beneficiaryClass, edbCategory, beneficiaryBirthYear, soleBeneficiary, and provenance',
    );
  }
  return refusal(
    'legacy-planning-approximation',
    'X1',
    'beneficiary block is missing on this traditional inherited account; supply beneficiaryClass, edbCategory, beneficiaryBirthYear, soleBeneficiary, and provenance, or keep the labeled legacy-planning-approximation path',
  );
}

/**
 * Settles the five-year case without the RBD derivation that individuals go through. Its refusals
 * all carry row X3, which is also the row of the regime it returns.
 */
function classifyFiveYear(
  { accountType, inherited }: InheritedRegimeInput,
  facts: FiveYearFacts,
): InheritedRegimeClassification | InheritedRegimeRefusal {
  const { ownerDeathYear, decedentHadStartedRmds, beneficiary } = inherited;
  const refuse = (reason: string) => refusal('needs-review', 'X3', reason);
  if (ownerDeathYear < FIRST_SECURE_ACT_DEATH_YEAR) {
    return refuse('Historical five-year suspension facts before 2020 are not modeled');
  }
  // A missing beneficiary fails here too, since `isEntity(undefined)` is false. Distributions
  // begun in the owner's lifetime count against the five-year facts only on a traditional account.
  if (!isEntity(beneficiary) || (accountType === 'traditional' && decedentHadStartedRmds)) {
    return refuse('Five-year facts contradict inherited beneficiary, death year, or RBD facts');
  }
  // Only the status, its reason and the deadline are read from the result. The death year and a
  // remaining interest of 0 merely fill the inputs that concern a single year.
  const requirement = fiveYearEmptyingRequirement({
    facts,
    taxYear: ownerDeathYear,
    remainingInterest: 0,
  });
  if (requirement.status !== 'supported') return refuse(requirement.reason);
  // `before-rbd` keeps the yearly requirement from asking for an owner's distribution in the year
  // of death, and `finalDeadlineYear` is the year from which it demands the whole balance.
  return {
    kind: 'regime',
    regime: 'non-designated-five-year',
    row: 'X3',
    classification: 'settled',
    rbdComparison: 'before-rbd',
    citations: ['IRC §401(a)(9)(B)(ii)', 'Treas. Reg. §54.4974-1(e)'],
    disclosures: [],
    finalDeadlineYear: requirement.deadlineYear,
  };
}

function isEntity(beneficiary: InheritedBeneficiary | undefined): boolean {
  // `?.` lets callers pass an absent beneficiary, which then counts as no entity.
  const kind = beneficiary?.beneficiaryClass;
  return kind === 'estate' || kind === 'trust' || kind === 'entity';
}

/**
 * The first match wins: a successor who is also one of several beneficiaries is refused under X2,
 * not X4.
 */
function unsupportedBeneficiary(
  beneficiary: InheritedBeneficiary,
): InheritedRegimeRefusal | undefined {
  const { beneficiaryClass, soleBeneficiary } = beneficiary;
  if (beneficiaryClass === 'successor-beneficiary') {
    return refusal(
      'unsupported',
      'X2',
      "beneficiaryClass 'successor-beneficiary' is unsupported (IRC §401(a)(9)(H)(iii); Treas. Reg. §1.401(a)(9)-5(e)(3)); successor 10-year schedules are out of scope",
    );
  }
  if (isEntity(beneficiary)) {
    return refusal(
      'unsupported',
      'X3',
      `beneficiaryClass '${beneficiaryClass}' is unsupported (see-through trust and non-individual rules of Treas. Reg. §1.401(a)(9)-4(f) are not modeled)`,
    );
  }
  // An undefined `soleBeneficiary` passes, so that `classifyIndividual` can ask for the fact
  // instead of refusing the case as unsupported.
  if (soleBeneficiary === false) {
    return refusal(
      'unsupported',
      'X4',
      'soleBeneficiary is false (multiple beneficiaries without separate-account facts are unsupported under Treas. Reg. §1.401(a)(9)-8(a)); set soleBeneficiary to true or supply separate-account facts outside this engine',
    );
  }
  return undefined;
}

/**
 * Expects a beneficiary that `unsupportedBeneficiary` has let through. Missing facts are asked for
 * first, then contradictions are screened, and then the RBD comparison is derived, since both the
 * election check and `individualRegime` need its result.
 */
function classifyIndividual(
  input: InheritedRegimeInput,
  beneficiary: InheritedBeneficiary,
): InheritedRegimeClassification | InheritedRegimeRefusal {
  const { soleBeneficiary, beneficiaryBirthYear, election } = beneficiary;
  if (soleBeneficiary === undefined) {
    return needsReview(
      'soleBeneficiary is required for a designated-individual beneficiary (the R/S/K rows bind only for a sole beneficiary); set it to true or false',
    );
  }
  // Also narrows the type, so that `individualRegime` below receives a birth year that is a
  // number.
  if (beneficiaryBirthYear === undefined) {
    return needsReview(
      "beneficiaryBirthYear is required for a designated-individual beneficiary (required for any regime with an annual life-expectancy amount and for consistency checks); supply the beneficiary's birth year",
    );
  }
  const screen = factConsistencyScreen(input);
  // The screen returns either a refusal, recognizable by its `kind`, or an object whose
  // disclosures are handed on to `individualRegime` at the end.
  if ('kind' in screen) return screen;
  const derivation = rbdDerivation(input, beneficiary);
  if (derivation.kind === 'needs-review') return needsReview(derivation.detail);
  // A death on or after the RBD rules out the ten-year election. Under `before-rbd` the election
  // is left to `individualRegime`.
  if (election === 'ten-year-election' && derivation.comparison === 'on-or-after-rbd') {
    return refusal(
      'needs-review',
      'S3x',
      "election 'ten-year-election' applies only when death is before the RBD (Treas. Reg. §1.401(a)(9)-3(c)(5)(iii)); the derived RBD comparison is on-or-after-rbd — set decedentHadStartedRmds/owner birth facts consistently or clear the election",
    );
  }
  return individualRegime({
    accountType: input.accountType,
    ownerDeathYear: input.inherited.ownerDeathYear,
    beneficiary,
    beneficiaryBirthYear,
    rbdComparison: derivation.comparison,
    screened: screen.disclosures,
  });
}

/**
 * Only a traditional account needs the owner's birth and death facts for this comparison. For a
 * Roth account the answer is fixed, and the flag can only agree with it or contradict it.
 */
function rbdDerivation(
  { accountType, inherited: { ownerDeathYear, decedentHadStartedRmds } }: InheritedRegimeInput,
  { ownerBirthYear, ownerBirthMonth, ownerBirthDay }: InheritedBeneficiary,
):
  | { readonly kind: 'resolved'; readonly comparison: RbdComparison }
  | { readonly kind: 'needs-review'; readonly detail: string } {
  if (accountType === 'traditional') {
    return deriveRbdComparison({
      ownerDeathYear,
      decedentHadStartedRmds,
      ownerBirthYear,
      ownerBirthMonth,
      ownerBirthDay,
    });
  }
  // A Roth owner counts as having died before the RBD at any age, so no birth date is consulted. A
  // false or absent flag agrees with that.
  if (!decedentHadStartedRmds) return { kind: 'resolved', comparison: 'before-rbd' };
  return {
    kind: 'needs-review',
    detail:
      'decedentHadStartedRmds true is contradictory for an inherited Roth account (Treas. Reg. §1.408A-6, A-14(b) treats a Roth owner as dying before the RBD; the account has no lifetime RMDs and cannot have started RMDs) — set decedentHadStartedRmds to false',
  };
}
