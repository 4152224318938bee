import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import type {
  QualifiedCharitableDistributionRequest,
  RetirementActionRequest,
} from '../../model/retirementActions.ts';
import { addCalendarMonths, isoYear } from '../../params/civilDates.ts';
import {
  evidenceOfAction,
  isNonnegativeCentAmount,
  type PersonAliveEvidence,
  type RetirementActionRuntimeEvidence,
} from './runtimeEvidence.ts';
import { uniqueIndex } from './uniqueIndex.ts';

/** The facts that one action is judged by, besides the people and accounts of the plan. */
export interface RetirementActionEligibilityContext {
  readonly personAliveEvidence?: readonly PersonAliveEvidence[];
  readonly iraFacts?: readonly IraFact[];
  readonly qcdContributionHistories?: readonly QcdContributionHistory[];
}

/** What kind of IRA an account is, and whether an employer still pays into it. */
export type IraFact =
  | {
      readonly sourceAccountId: string;
      readonly subtype: 'traditional';
      readonly qcdActivity: { readonly kind: 'notApplicable' };
    }
  | {
      readonly sourceAccountId: string;
      readonly subtype: 'sep' | 'simple';
      readonly simpleParticipationStartDate?: string;
      readonly qcdActivity?: EmployerContributionActivity;
    };

interface EmployerContributionActivity {
  readonly kind: 'employerContribution';
  readonly actionTaxYear: number;
  readonly planYearEndDate: string;
  readonly employerContributionMadeForPlanYear: boolean;
  readonly evidenceId: string;
}

/**
 * The IRA contributions that a donor has deducted from the year of turning 70½ on, and how much of
 * them gifts have used up.
 */
export interface QcdContributionHistory {
  readonly donorPersonId: string;
  readonly taxYears: readonly {
    readonly taxYear: number;
    readonly deductibleContributionAmount: UsdCents;
  }[];
  readonly priorOffsetApplied: UsdCents;
}

type PlanFacts = Pick<Plan, 'household' | 'retirementActionEligibilityFacts'>;

export function buildRetirementActionEligibilityContextFromPlan(
  plan: PlanFacts,
  request: RetirementActionRequest,
  runtimeEvidence: RetirementActionRuntimeEvidence = {},
): RetirementActionEligibilityContext {
  const { personAliveEvidence = [] } = runtimeEvidence;
  const alive = uniqueIndex(personAliveEvidence, ({ actionId }) => actionId).get(request.actionId);
  const iraFacts = iraFactsOf(plan, request);
  const history = request.kind === 'qcd' ? historyOf(plan, request, runtimeEvidence) : null;
  return {
    ...(alive && { personAliveEvidence: [alive] }),
    ...(iraFacts.length > 0 && { iraFacts }),
    ...(history && { qcdContributionHistories: [history] }),
  };
}

/**
 * The day on which somebody turns 70½: six months after the 70th birthday, on the same day of the
 * month or, if that month is shorter, on its last day.
 */
export function age70HalfDate(dob: string): string | null {
  return addCalendarMonths(dob, 70 * 12 + 6);
}

/**
 * The ids of the accounts that a gift or conversion draws on. Empty for other actions, for which
 * the kind of IRA does not matter.
 */
export function referencedIraSourceAccountIds(request: RetirementActionRequest): string[] {
  const allocations =
    request.kind === 'qcd'
      ? [request.allocation]
      : request.kind === 'rothConversion'
        ? request.allocations
        : [];
  return [...new Set(allocations.map(({ sourceAccountId }) => sourceAccountId))].sort(
    compareCodeUnits,
  );
}

function iraFactsOf(
  { retirementActionEligibilityFacts: facts }: PlanFacts,
  request: RetirementActionRequest,
): IraFact[] {
  if (facts === undefined) return [];
  const classifications = uniqueIndex(facts.iraClassifications, (row) => row.sourceAccountId);
  const activities = uniqueIndex(
    facts.sepSimpleActivities.filter(({ actionTaxYear }) => actionTaxYear === request.year),
    (row) => row.sourceAccountId,
  );
  return referencedIraSourceAccountIds(request).flatMap((sourceAccountId): IraFact[] => {
    const classification = classifications.get(sourceAccountId);
    if (classification === undefined) return [];
    const { subtype } = classification;
    if (subtype === 'traditional') {
      return [{ sourceAccountId, subtype, qcdActivity: { kind: 'notApplicable' } }];
    }
    const startDate =
      subtype === 'simple' ? classification.simpleParticipationStartDate : undefined;
    const activity = activities.get(sourceAccountId);
    return [
      {
        sourceAccountId,
        subtype,
        ...(startDate !== undefined && { simpleParticipationStartDate: startDate }),
        ...(activity && {
          qcdActivity: {
            kind: 'employerContribution',
            actionTaxYear: activity.actionTaxYear,
            planYearEndDate: activity.planYearEndDate,
            employerContributionMadeForPlanYear: activity.employerContributionMadeForPlanYear,
            evidenceId: activity.evidenceId,
          },
        }),
      },
    ];
  });
}

/**
 * The donor's contribution history. Null before the year in which the donor turns 70½, and if a
 * part of it is missing.
 */
function historyOf(
  { household, retirementActionEligibilityFacts: facts }: PlanFacts,
  request: QualifiedCharitableDistributionRequest,
  { priorQcdOffsetEvidence }: RetirementActionRuntimeEvidence,
): QcdContributionHistory | null {
  const { donorPersonId, year } = request;
  const donor = uniqueIndex(household.people, ({ id }) => id).get(donorPersonId);
  const halfBirthday = donor && age70HalfDate(donor.dob);
  const offset = evidenceOfAction(request, priorQcdOffsetEvidence);
  if (
    !halfBirthday ||
    offset?.donorPersonId !== donorPersonId ||
    !isNonnegativeCentAmount(offset.priorOffsetApplied)
  ) {
    return null;
  }
  const contributions = uniqueIndex(
    (facts?.deductibleIraContributions ?? []).filter((row) => row.donorPersonId === donorPersonId),
    ({ taxYear }) => String(taxYear),
  );
  const taxYears: QcdContributionHistory['taxYears'][number][] = [];
  for (let taxYear = isoYear(halfBirthday); taxYear <= year; taxYear += 1) {
    const contribution = contributions.get(String(taxYear));
    if (contribution === undefined) return null;
    taxYears.push({ taxYear, deductibleContributionAmount: contribution.amountCents });
  }
  if (taxYears.length === 0) return null;
  return { donorPersonId, taxYears, priorOffsetApplied: offset.priorOffsetApplied };
}
