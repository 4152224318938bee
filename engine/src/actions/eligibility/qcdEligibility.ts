/*
 * Gathers the reasons that speak against a qualified charitable distribution and turns them into
 * one decision. Separate checks look at the date, amount, donor, source account, charity and
 * contribution history, and a failed check does not stop the others, so a refusal can carry
 * several reasons. The date on which the donor reaches 70½ is worked out once and shared by the
 * age check and the history check, which therefore cannot disagree about it. A check that has no
 * objection adds an empty list.
 */
import type { Account } from '../../model/accounts.ts';
import {
  type ActionReason,
  type ActionReasonCode,
  createActionReason,
} from '../../model/actionReasons.ts';
import type {
  QcdCharityDesignation,
  QualifiedCharitableDistributionRequest,
} from '../../model/retirementActions.ts';
import { isCivilIsoDate, isoYear } from '../../params/civilDates.ts';
import {
  actionPersonReasons,
  dateReasons,
  type NamedInPlan,
  placeOf,
  reconcileAllocations,
  usableDate,
} from './commonRules.ts';
import { canonicalDecision, type EligibilityDecision } from './decision.ts';
import {
  age70HalfDate,
  type IraFact,
  type QcdContributionHistory,
  type RetirementActionEligibilityContext,
} from './eligibilityContext.ts';
import { uniqueIndex } from './uniqueIndex.ts';

export function evaluateQcd(
  request: QualifiedCharitableDistributionRequest,
  plan: NamedInPlan,
  context: RetirementActionEligibilityContext,
): EligibilityDecision {
  const { donorPersonId: personId, executionDate, year } = request;
  const donor = plan.people.get(personId);
  // Null if the donor is not in the plan or if no date follows from the birth date. The age check
  // runs only for a donor who was found, so it sees just the second case.
  const halfBirthday = donor ? age70HalfDate(donor.dob) : null;
  return canonicalDecision([
    ...dateReasons('qcd', executionDate, year),
    ...reconcileAllocations(request.requestedAmount, [request.allocation]),
    ...actionPersonReasons(request, personId, plan, context),
    ...(donor ? ageReasons(request, halfBirthday) : []),
    ...sourceReasons(request, plan, context),
    ...charityReasons(request.charity),
    ...historyReasons(request, halfBirthday, context),
  ]);
}

function ageReasons(
  { donorPersonId: personId, executionDate }: QualifiedCharitableDistributionRequest,
  halfBirthday: string | null,
): ActionReason[] {
  if (halfBirthday === null) return [createActionReason('required-facts-missing', { personId })];
  // A missing or invalid date gives no age reason. ISO dates sort as text, so with a half birthday
  // of 2030-06-15 a gift on 2030-06-14 is too early and one on 2030-06-15 is not.
  const isDated = executionDate !== undefined && isCivilIsoDate(executionDate);
  const isTooYoung = isDated && executionDate < halfBirthday;
  return isTooYoung ? [createActionReason('qcd-before-age-70-half', { personId })] : [];
}

function sourceReasons(
  { allocation, donorPersonId: personId, year }: QualifiedCharitableDistributionRequest,
  { accounts }: NamedInPlan,
  { iraFacts = [] }: RetirementActionEligibilityContext,
): ActionReason[] {
  const place = placeOf(allocation);
  const account = accounts.get(allocation.sourceAccountId);
  // Without an account there is no owner or type to judge, so this is the only source reason.
  if (account === undefined) return [createActionReason('source-account-not-found', place)];
  const reasons: ActionReason[] = [];
  if (account.ownerPersonId !== personId) {
    reasons.push(createActionReason('qcd-source-owner-mismatch', { personId, ...place }));
  }
  // Two facts about the same account cancel each other in the index. The account then counts as
  // one without a fact.
  const fact = uniqueIndex(iraFacts, ({ sourceAccountId }) => sourceAccountId).get(account.id);
  const code = sourceRefusal(account, fact, year);
  if (code !== null) reasons.push(createActionReason(code, { accountId: account.id }));
  return reasons;
}

/**
 * Gives the first refusal that applies, so the order matters: a Roth IRA would otherwise get the
 * general code for a source that is no IRA.
 */
function sourceRefusal(
  account: Account,
  fact: IraFact | undefined,
  year: number,
): ActionReasonCode | null {
  if (account.type === 'roth' && account.kind === 'ira') return 'qcd-roth-source-unsupported';
  if (account.type !== 'traditional' || account.kind !== 'ira') return 'qcd-source-not-ira';
  if (account.inherited !== undefined) return 'qcd-inherited-basis-unsupported';
  if (fact?.subtype === 'traditional') return null;
  const activity = fact?.qcdActivity;
  // Activity counts only if it is about the year of the gift. For a gift in 2030, activity with an
  // `actionTaxYear` of 2029 leaves the question open, and an open question refuses the gift.
  const isKnown =
    activity !== undefined &&
    activity.actionTaxYear === year &&
    usableDate(activity.planYearEndDate, year) !== null;
  if (!isKnown) return 'qcd-sep-simple-activity-unknown';
  return activity.employerContributionMadeForPlanYear ? 'qcd-ongoing-sep-simple' : null;
}

function charityReasons(charity: QcdCharityDesignation): ActionReason[] {
  const codes: ActionReasonCode[] = [];
  const { designationKind } = charity;
  if (designationKind === 'splitInterestEntity' || !charity.notSplitInterestEntityAttested) {
    codes.push('qcd-split-interest-unsupported');
  }
  // A split-interest entity fails here too, because its kind is not `eligiblePublicCharity`. It
  // therefore gets both codes.
  const goesToCharity =
    designationKind === 'eligiblePublicCharity' &&
    charity.directFromCustodianAttested &&
    charity.eligibleOrganizationAttested &&
    charity.notDonorAdvisedFundOrSupportingOrganizationAttested;
  if (!goesToCharity) codes.push('qcd-direct-charity-unconfirmed');
  if (!charity.entireDistributionOtherwiseDeductibleAttested) {
    codes.push('qcd-entire-distribution-deductibility-unconfirmed');
  }
  return codes.map((code) => createActionReason(code));
}

/** Requires a contribution history only for gifts from 70½ on. Earlier ones are refused anyway. */
function historyReasons(
  { donorPersonId: personId, executionDate, year }: QualifiedCharitableDistributionRequest,
  halfBirthday: string | null,
  { qcdContributionHistories = [] }: RetirementActionEligibilityContext,
): ActionReason[] {
  const date = usableDate(executionDate, year);
  if (date === null || halfBirthday === null || date < halfBirthday) return [];
  // A donor with two histories is treated like one with none, since neither can be preferred.
  const history = uniqueIndex(qcdContributionHistories, (row) => row.donorPersonId).get(personId);
  const isComplete = completeContributionHistory(history, isoYear(halfBirthday), year);
  return isComplete ? [] : [createActionReason('qcd-contribution-history-unknown', { personId })];
}

/** Whether a history has each year once, and gifts have used up no more than was deducted. */
export function completeContributionHistory(
  history: QcdContributionHistory | undefined,
  firstYear: number,
  actionYear: number,
): boolean {
  if (history === undefined) return false;
  const { taxYears, priorOffsetApplied } = history;
  const years = new Set(taxYears.map(({ taxYear }) => taxYear));
  for (let year = firstYear; year <= actionYear; year += 1) if (!years.has(year)) return false;
  // Every year is present by now, so an equal count rules out repeated years and years outside the
  // range. From 2028 to 2030 there must be 3 rows: 2028, 2029, 2029 and 2030 make 4 and fail.
  const isExact = taxYears.length === actionYear - firstYear + 1;
  const deducted = taxYears.reduce((sum, row) => sum + row.deductibleContributionAmount, 0);
  // Using up the whole deduction is allowed: with 5000 and 2000 deducted, an offset of 7000 passes
  // and 7001 does not.
  return isExact && priorOffsetApplied <= deducted;
}
