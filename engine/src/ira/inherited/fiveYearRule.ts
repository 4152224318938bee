import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';
import { isNonNegativeNumber } from '../../tax/amounts.ts';

/** What the plan states about an account that an estate, a trust or another entity inherited. */
export interface FiveYearFacts {
  /** Empty where the plan has none. */
  readonly ownerDeathDate: string;
  readonly ownerDeathYear: number;
  readonly beneficiaryClassification: 'nonDesignatedConfirmed' | 'unknownTrustOrEntity';
  readonly deathBeforeRequiredBeginningDate: boolean | 'unknown';
  readonly classificationProvenance: string;
}

/**
 * The facts for the five-year rule. Undefined if the plan does not state that the rule applies,
 * because this is never inferred.
 */
export function inheritedFiveYearFacts(
  inherited: Readonly<InheritedAccount>,
): FiveYearFacts | undefined {
  const { verifiedNonDesignatedRegime: verified } = inherited;
  if (verified === undefined) return undefined;
  return {
    ownerDeathDate: inherited.ownerDeathDate ?? '',
    ownerDeathYear: inherited.ownerDeathYear,
    beneficiaryClassification:
      verified.classification === 'non-designated-beneficiary'
        ? 'nonDesignatedConfirmed'
        : 'unknownTrustOrEntity',
    deathBeforeRequiredBeginningDate: !inherited.decedentHadStartedRmds,
    classificationProvenance: verified.provenance.source,
  };
}

type DeathDateRefusal =
  'blankClassificationProvenance' | 'invalidOwnerDeathDate' | 'ownerDeathDateYearMismatch';

export type FiveYearRequirement =
  | {
      readonly status: 'supported';
      readonly deadlineYear: number;
      readonly requiredMinimumForTaxYear: number;
    }
  | {
      readonly status: 'refusal';
      readonly reason:
        | 'unknownTrustOrEntityClassification'
        | 'unknownDeathBeforeRbd'
        | 'invalidRemainingInterest'
        | 'taxYearBeforeOwnerDeathYear'
        | DeathDateRefusal;
    }
  | {
      readonly status: 'notThisPathway';
      readonly reason:
        | 'notConfirmedNonDesignated'
        | 'postRbdUsesSeparateRules'
        | 'postDeadlineRemainingBenefitPathway';
    };

/**
 * IRC § 401(a)(9)(B)(ii): the account must be empty by the end of the fifth year after the owner's
 * death.
 */
export const YEARS_TO_EMPTY = 5;

/**
 * What the five-year rule requires of an account in a year. `remainingInterest` is its balance at
 * the beginning of the year.
 */
export function fiveYearEmptyingRequirement({
  facts,
  taxYear,
  remainingInterest,
}: {
  readonly facts: FiveYearFacts;
  readonly taxYear: number;
  readonly remainingInterest: number;
}): FiveYearRequirement {
  const { beneficiaryClassification, deathBeforeRequiredBeginningDate, ownerDeathYear } = facts;
  if (beneficiaryClassification === 'unknownTrustOrEntity') {
    return { status: 'refusal', reason: 'unknownTrustOrEntityClassification' };
  }
  if (beneficiaryClassification !== 'nonDesignatedConfirmed') {
    return { status: 'notThisPathway', reason: 'notConfirmedNonDesignated' };
  }
  if (deathBeforeRequiredBeginningDate === 'unknown') {
    return { status: 'refusal', reason: 'unknownDeathBeforeRbd' };
  }
  if (!deathBeforeRequiredBeginningDate) {
    return { status: 'notThisPathway', reason: 'postRbdUsesSeparateRules' };
  }
  if (!isNonNegativeNumber(remainingInterest)) {
    return { status: 'refusal', reason: 'invalidRemainingInterest' };
  }
  const dateRefusal = deathDateEvidenceRefusal(facts);
  if (dateRefusal !== undefined) return { status: 'refusal', reason: dateRefusal };
  if (taxYear < ownerDeathYear) {
    return { status: 'refusal', reason: 'taxYearBeforeOwnerDeathYear' };
  }
  const deadlineYear = ownerDeathYear + YEARS_TO_EMPTY;
  if (taxYear > deadlineYear) {
    return { status: 'notThisPathway', reason: 'postDeadlineRemainingBenefitPathway' };
  }
  const requiredMinimumForTaxYear = taxYear === deadlineYear ? remainingInterest : 0;
  return { status: 'supported', deadlineYear, requiredMinimumForTaxYear };
}

export function deathDateEvidenceRefusal(facts: FiveYearFacts): DeathDateRefusal | undefined {
  if (facts.classificationProvenance.trim() === '') return 'blankClassificationProvenance';
  const date = parseCivilIsoDate(facts.ownerDeathDate);
  if (date === null) return 'invalidOwnerDeathDate';
  return date.year === facts.ownerDeathYear ? undefined : 'ownerDeathDateYearMismatch';
}

export type PostDeadlineObligation =
  | {
      readonly status: 'notApplicable' | 'obligation';
      readonly entireRemainingBenefitRequired: boolean;
      readonly requiredAmount: number;
      readonly distributedByDeadline: number;
      readonly shortfall: number;
    }
  | {
      readonly status: 'unknownHistory' | 'invalidHistory';
      readonly reason?: 'negativeOrNonfiniteHistory';
      readonly entireRemainingBenefitRequired: true;
      readonly requiredAmount: null;
      readonly distributedByDeadline: null;
      readonly shortfall: null;
    };

/** What is still due from an account that should have been empty by the end of an earlier year. */
export function postDeadlineRemainingBenefitObligation({
  deadlineYear,
  taxYear,
  remainingBenefitBeforeCurrentYearDistributions: remaining,
  qualifyingDistributionsThisYear: distributed,
}: {
  readonly deadlineYear: number;
  readonly taxYear: number;
  readonly remainingBenefitBeforeCurrentYearDistributions: number | 'unknown';
  readonly qualifyingDistributionsThisYear: number | 'unknown';
}): PostDeadlineObligation {
  if (taxYear <= deadlineYear) {
    return {
      status: 'notApplicable',
      entireRemainingBenefitRequired: false,
      requiredAmount: 0,
      distributedByDeadline: 0,
      shortfall: 0,
    };
  }
  if (remaining === 'unknown' || distributed === 'unknown') {
    return { status: 'unknownHistory', ...NO_AMOUNTS };
  }
  if (!isNonNegativeNumber(remaining) || !isNonNegativeNumber(distributed)) {
    return { status: 'invalidHistory', reason: 'negativeOrNonfiniteHistory', ...NO_AMOUNTS };
  }
  return {
    status: 'obligation',
    entireRemainingBenefitRequired: true,
    requiredAmount: remaining,
    distributedByDeadline: distributed,
    shortfall: Math.max(0, remaining - distributed),
  };
}

const NO_AMOUNTS = {
  entireRemainingBenefitRequired: true,
  requiredAmount: null,
  distributedByDeadline: null,
  shortfall: null,
} as const;
