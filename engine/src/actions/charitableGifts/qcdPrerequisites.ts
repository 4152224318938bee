/*
 * Collects what can be said of a year's planned gifts before money moves. The schedule is
 * evaluated first, since its conflicts affect the record of each gift. Each scheduled gift is then
 * judged against the plan and the runtime evidence, and gets a fallback record that shows it as
 * not carried out. Nothing is refused here: conflicts and decisions are returned as data, and the
 * code that makes the gifts acts on them.
 */
import { createActionReason } from '../../model/actionReasons.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { QualifiedCharitableDistributionRequest } from '../../model/retirementActions.ts';
import { isCivilIsoDate } from '../../params/civilDates.ts';
import type { EligibilityDecision } from '../eligibility/decision.ts';
import { evaluateRetirementActionEligibilityFromPlan } from '../eligibility/eligibility.ts';
import {
  age70HalfDate,
  buildRetirementActionEligibilityContextFromPlan,
  type QcdContributionHistory,
} from '../eligibility/eligibilityContext.ts';
import type { RetirementActionRuntimeEvidence } from '../eligibility/runtimeEvidence.ts';
import { type ActionRecord, unmovedRecord } from '../publication/actionRecord.ts';
import { evaluateRetirementActionSchedule, type ScheduleIssue } from '../schedule/schedule.ts';

/** What is known of a planned gift before any gift of its year is made. */
export interface QcdPrerequisite {
  readonly actionId: string;
  readonly request: QualifiedCharitableDistributionRequest;
  /**
   * The decision comes from the eligibility rules. The other fields are facts about the donor,
   * kept beside it.
   */
  readonly eligibility: {
    readonly decision: EligibilityDecision;
    readonly donor: {
      readonly donorPersonId: string;
      readonly birthDate: string | null;
      readonly age70HalfThresholdDate: string | null;
    };
    /** Null if the gift has no valid date, or if the donor's date of birth is unknown. */
    readonly reachedAge70HalfOnScheduledDate: boolean | null;
    /**
     * Null before the year in which the donor turns 70½, and if a part of the history is missing.
     */
    readonly contributionHistory: QcdContributionHistory | null;
  };
  /** The gift's record, to be published if the year's gifts are refused together. */
  readonly publicationRecord: ActionRecord;
}

export interface QcdPrerequisites {
  readonly taxYear: number;
  readonly requests: readonly QualifiedCharitableDistributionRequest[];
  readonly scheduleIssues: readonly ScheduleIssue[];
  /**
   * One entry for each of `requests`, in the same order. Gifts are made in this order, so it
   * settles which gift draws first on a shared balance or limit.
   */
  readonly evidence: readonly QcdPrerequisite[];
}

/**
 * Judges whether each of a year's planned gifts is allowed, apart from balances, and whether their
 * order has a conflict.
 */
export function evaluateAnnualQcdExecutionPrerequisites(
  taxYear: number,
  plan: Plan,
  gifts: readonly QualifiedCharitableDistributionRequest[],
  runtimeEvidence: RetirementActionRuntimeEvidence,
): QcdPrerequisites {
  const schedule = evaluateRetirementActionSchedule(taxYear, gifts);
  const { scheduleIssues } = schedule;
  // From here on the schedule's list replaces `gifts`, so that requests and evidence follow the
  // schedule's order.
  const requests = schedule.requests.filter((request) => request.kind === 'qcd');
  const accountIds = new Set(plan.accounts.map(({ id }) => id));
  return {
    taxYear,
    requests,
    scheduleIssues,
    evidence: requests.map((request): QcdPrerequisite => {
      const eligibility = eligibilityOf(request, plan, runtimeEvidence);
      return {
        actionId: request.actionId,
        request,
        eligibility,
        publicationRecord: recordOf(request, eligibility.decision, scheduleIssues, accountIds),
      };
    }),
  };
}

function eligibilityOf(
  request: QualifiedCharitableDistributionRequest,
  plan: Plan,
  runtimeEvidence: RetirementActionRuntimeEvidence,
): QcdPrerequisite['eligibility'] {
  const { donorPersonId, executionDate } = request;
  // A donor who is not in the plan raises no error here. The birth date and threshold become null,
  // and with them the answer on having reached the age.
  const donor = plan.household.people.find(({ id }) => id === donorPersonId);
  const threshold = donor ? age70HalfDate(donor.dob) : null;
  // The date must be valid before it is compared, because the comparison below is between strings.
  // It works for ISO dates, whose parts run from year to day: "2026-07-01" comes after
  // "2026-06-30".
  const isDated = executionDate !== undefined && isCivilIsoDate(executionDate);
  // Built for this request alone. Only its first contribution history is read, and a missing or
  // empty list gives null.
  const context = buildRetirementActionEligibilityContextFromPlan(plan, request, runtimeEvidence);
  return {
    decision: evaluateRetirementActionEligibilityFromPlan(request, plan, runtimeEvidence),
    donor: {
      donorPersonId,
      birthDate: donor?.dob ?? null,
      age70HalfThresholdDate: threshold,
    },
    reachedAge70HalfOnScheduledDate:
      isDated && threshold !== null ? executionDate >= threshold : null,
    contributionHistory: context.qcdContributionHistories?.[0] ?? null,
  };
}

function recordOf(
  request: QualifiedCharitableDistributionRequest,
  decision: EligibilityDecision,
  scheduleIssues: readonly ScheduleIssue[],
  accountIds: ReadonlySet<string>,
): ActionRecord {
  const conflicts = scheduleIssues.filter((issue) => issue.kind === 'executionSequenceConflict');
  // Finds the first conflict that involves this gift. Further ones add no reason to its record.
  const own = conflicts.find((issue) => issue.collidingActionIds.includes(request.actionId));
  // A gift outside the conflict is held back only because of the others. If A and B collide and C
  // does not, C gets just the batch reason, without its own eligibility reasons, while A and B go
  // on to the fuller list below.
  if (conflicts.length > 0 && own === undefined) {
    const reason = createActionReason('action-batch-schedule-conflict');
    return unmovedRecord(request, [reason], () => false);
  }
  // Decides the leading reason: an unknown source account means that required facts are missing.
  // Eligibility reasons follow, except those that merely adjusted something, and then the gift's
  // own conflict.
  const hasSource = accountIds.has(request.allocation.sourceAccountId);
  const reasons = [
    createActionReason(hasSource ? 'qcd-rmd-evidence-missing' : 'required-facts-missing'),
    ...decision.reasons.filter(({ outcome }) => outcome !== 'adjusted'),
    ...(own ? [own.reason] : []),
  ];
  // The callback reports whether the plan has the source account. For a gift held back by others'
  // conflict, it answers false regardless.
  return unmovedRecord(request, reasons, () => hasSource);
}
