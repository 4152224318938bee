/*
 * Turns one year of an account under the five-year rule into an obligation and the excise tax on
 * its shortfall, or into a refusal with a reason. Facts that are unknown, invalid or too old are
 * turned away first, then the rule for the deadline is asked. Once the deadline has passed, that
 * rule declines and a second one supplies the amount, so that both ways end in one obligation from
 * which the tax is computed.
 */
import { formatCivilDate } from '../../params/civilDates.ts';
import { isNonNegativeNumber } from '../../tax/amounts.ts';
import type { RmdApplicablePlan } from '../required/applicablePlan.ts';
import {
  computeRmdShortfallExcise,
  type RmdShortfallExcise,
  type RmdShortfallObligation,
} from '../required/rmdShortfallExcise.ts';
import {
  type FiveYearFacts,
  fiveYearEmptyingRequirement,
  postDeadlineRemainingBenefitObligation,
  YEARS_TO_EMPTY,
} from './fiveYearRule.ts';

/** A year of an account that an estate, a trust or another entity must empty within five years. */
export interface InheritedDeadlineYear {
  readonly facts: FiveYearFacts;
  readonly taxYear: number;
  readonly openingBenefit: number | 'unknown';
  readonly distributedByDeadline: number | 'unknown';
  readonly obligationId: string;
  readonly applicablePlan: RmdApplicablePlan;
}

export type InheritedDeadlineAssessment =
  | { readonly status: 'refusal'; readonly reason: string }
  | {
      readonly status: 'coordinated';
      readonly deadlineYear: number;
      readonly requiredAmount: number;
      readonly remainingDistribution: number;
      readonly obligation: RmdShortfallObligation;
      readonly excise: RmdShortfallExcise;
    };

/**
 * Deaths before this year are refused, because IRC § 401(a)(9)(I) extended the deadline for many of
 * them by a year, which is not modeled.
 */
const FIRST_DEATH_YEAR = 2020;

/**
 * Determines how much an account under the five-year rule had to distribute in a year, and the
 * excise tax on what it did not.
 */
export function coordinateInheritedDeadlineAnnualRuntime({
  facts,
  taxYear,
  openingBenefit,
  distributedByDeadline,
  obligationId,
  applicablePlan,
}: InheritedDeadlineYear): InheritedDeadlineAssessment {
  // Either amount may be unknown. This check narrows both to numbers, which the calls and the
  // subtraction below need, so it has to come first.
  if (openingBenefit === 'unknown' || distributedByDeadline === 'unknown') {
    return refuse('missingAnnualHistory');
  }
  if (!isNonNegativeNumber(distributedByDeadline)) return refuse('invalidAnnualDistributions');
  if (facts.ownerDeathYear < FIRST_DEATH_YEAR) {
    return refuse('historicalFiveYearSuspensionNotModeled');
  }
  const requirement = fiveYearEmptyingRequirement({
    facts,
    taxYear,
    remainingInterest: openingBenefit,
  });
  // A year after the deadline is reported as outside this rule, yet it is no refusal, because what
  // is left in the account is still due. With a death in 2021 this holds for 2027. Other reasons,
  // such as a tax year before the death, do end in a refusal.
  const isPastDeadline =
    requirement.status === 'notThisPathway' &&
    requirement.reason === 'postDeadlineRemainingBenefitPathway';
  if (requirement.status !== 'supported' && !isPastDeadline) return refuse(requirement.reason);

  const deadlineYear = facts.ownerDeathYear + YEARS_TO_EMPTY;
  const overdue = postDeadlineRemainingBenefitObligation({
    deadlineYear,
    taxYear,
    remainingBenefitBeforeCurrentYearDistributions: openingBenefit,
    qualifyingDistributionsThisYear: distributedByDeadline,
  });
  const requiredAmount =
    requirement.status === 'supported'
      ? requirement.requiredMinimumForTaxYear
      : (overdue.requiredAmount ?? 0);
  const obligation: RmdShortfallObligation = {
    obligationId,
    distributionCalendarYear: taxYear,
    taxYear,
    taxImposedOn: formatCivilDate({ year: taxYear, month: 12, day: 31 }),
    applicablePlan,
    requirementKind: isPastDeadline
      ? 'inheritedPostDeadlineRemainingBenefit'
      : 'inheritedFinalSweep',
    requiredAmount,
    distributedByDeadline,
  };
  // The floor of 0 matters when more was paid out than required: with 0 due and 4,000 distributed,
  // 0 remains and not -4,000.
  return {
    status: 'coordinated',
    deadlineYear,
    requiredAmount,
    remainingDistribution: Math.max(0, requiredAmount - distributedByDeadline),
    obligation,
    excise: computeRmdShortfallExcise(obligation),
  };
}

function refuse(reason: string): InheritedDeadlineAssessment {
  return { status: 'refusal', reason };
}
