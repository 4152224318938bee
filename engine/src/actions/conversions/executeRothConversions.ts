/*
 * Decides which of a year's planned Roth conversions happen and describes each outcome as a
 * record, without changing the plan or the opening balances. The schedule is checked first, and
 * then the conversions are judged one after the other. They share a map of remaining balances,
 * from which eligible conversions reserve their amounts, so the order of processing affects the
 * results. Each conversion gathers its reasons for refusal from funding, basis, required
 * distributions, eligibility and balances. A single reason is enough to turn the whole conversion
 * into an unmoved record.
 */
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { Account } from '../../model/accounts.ts';
import { type ActionReason, createActionReason } from '../../model/actionReasons.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { RothConversionRequest } from '../../model/retirementActions.ts';
import { placeOf } from '../eligibility/commonRules.ts';
import { evaluateRetirementActionEligibilityFromPlan } from '../eligibility/eligibility.ts';
import {
  type OwnerAggregatedIraBasis,
  resolveOwnerAggregatedIraBasis,
  resolveOwnerIraRmdSatisfactionEvidenceId,
} from '../eligibility/ownerIraEvidence.ts';
import type { RetirementActionRuntimeEvidence } from '../eligibility/runtimeEvidence.ts';
import {
  type GroupFunding,
  isReleasedGroup,
  type LinkedWithdrawalGroup,
} from '../linkedWithdrawals/linkedGroups.ts';
import {
  type ActionRecord,
  type AllocationRecord,
  NO_CENTS,
  recordOfRequest,
  unmovedRecord,
} from '../publication/actionRecord.ts';
import { evaluateRetirementActionSchedule, type ScheduleIssue } from '../schedule/schedule.ts';

export interface RothConversionBatch {
  readonly year: number;
  readonly plan: Plan;
  readonly requests: readonly RothConversionRequest[];
  /** The accounts' balances before the planned conversions, by account id. */
  readonly openingBalances: ReadonlyMap<string, UsdCents>;
  readonly runtimeEvidence: RetirementActionRuntimeEvidence;
  /**
   * A conversion finds its group by `conversionActionId`. Only conversions that are funded by a
   * linked withdrawal are refused for want of a released group.
   */
  readonly linkedGroups: readonly LinkedWithdrawalGroup[];
}

export interface RothConversionExecution {
  /** Whether anything moved. */
  readonly committed: boolean;
  readonly requests: readonly RothConversionRequest[];
  readonly scheduleIssues: readonly ScheduleIssue[];
  /**
   * One entry per request and in the same order, unless there are schedule issues.
   */
  readonly evidence: readonly RothConversionEvidence[];
}

/** The outcome of a planned conversion, which moves whole or not at all. */
export interface RothConversionEvidence extends ActionRecord {
  readonly request: RothConversionRequest;
  readonly kind: 'rothConversion';
  readonly destinationRothAccountId: string;
  /**
   * Equal to the requested amount or 0, since nothing is converted in part.
   */
  readonly destinationCreditAmount: UsdCents;
  /**
   * 0 if the conversion was refused. Null, like `nontaxableConvertedAmount`, if the owner's
   * traditional IRAs have after-tax money, because its share is known only at the end of the year.
   */
  readonly taxableConvertedAmount: UsdCents | null;
  readonly nontaxableConvertedAmount: UsdCents | null;
  readonly allocations: readonly ConvertedAllocation[];
  readonly taxFunding: CommittedTaxFunding;
}

interface ConvertedAllocation extends AllocationRecord {
  readonly basisEvidenceId: string | null;
  readonly rmdReserveEvidenceId: string | null;
}

interface CommittedTaxFunding {
  readonly kind: RothConversionRequest['taxFunding']['kind'];
  /**
   * A refused conversion has `unsupported`, whatever the reason for the refusal was.
   */
  readonly status: 'funded' | 'externallyAttested' | 'notExpected' | 'unsupported';
  readonly requiredFundingAmount: UsdCents | null;
  readonly fundedAmount: UsdCents | null;
  readonly evidenceId: string | null;
}

/**
 * Carries out a year's planned conversions where possible, and gives the reasons where not. If
 * their order has a conflict, none is carried out, and `evidence` is empty.
 */
export function executeRothConversions(batch: RothConversionBatch): RothConversionExecution {
  const schedule = evaluateRetirementActionSchedule(batch.year, batch.requests);
  const { scheduleIssues } = schedule;
  // Taken from the schedule's result rather than from the batch, so the conversions are processed
  // in the order that the schedule returns.
  const requests = schedule.requests.filter((request) => request.kind === 'rothConversion');
  if (scheduleIssues.length > 0)
    return { committed: false, requests, scheduleIssues, evidence: [] };
  const accounts = new Map(batch.plan.accounts.map((account) => [account.id, account]));
  // A copy, because reservations are written to it. If an account holds 10,000 cents and a first
  // conversion reserves 8,000, a second one that asks for 5,000 finds 2,000 and is refused.
  const remaining = new Map(batch.openingBalances);
  // Each call may lower `remaining` for the calls after it, so these must run one by one in
  // schedule order.
  const evidence = requests.map((request) => convert(batch, request, accounts, remaining));
  const committed = evidence.some(({ outcome }) => outcome === 'executed');
  return { committed, requests, scheduleIssues, evidence };
}

type Accounts = ReadonlyMap<string, Account>;

function convert(
  batch: RothConversionBatch,
  request: RothConversionRequest,
  accounts: Accounts,
  remaining: Map<string, UsdCents>,
): RothConversionEvidence {
  const { runtimeEvidence } = batch;
  // One source that is unknown or not an aggregated IRA makes the basis unproven for the whole
  // request, and the evidence is not even consulted.
  const isFromOwnedIras = request.allocations.every(({ sourceAccountId }) => {
    const account = accounts.get(sourceAccountId);
    return account !== undefined && isAggregatedIra(account);
  });
  const basis: OwnerAggregatedIraBasis = isFromOwnedIras
    ? resolveOwnerAggregatedIraBasis(request, runtimeEvidence)
    : { status: 'unproven' };
  const rmdEvidenceId = resolveOwnerIraRmdSatisfactionEvidenceId(request, runtimeEvidence);
  const group = batch.linkedGroups.find(
    ({ conversionActionId }) => conversionActionId === request.actionId,
  );
  const { personId, destinationRothAccountId } = request;
  // Reasons are collected from all checks instead of stopping at the first, so that the record
  // names everything that stands in the way.
  const reasons: ActionReason[] = [...fundingReasons(request, group)];
  if (basis.status === 'unproven') {
    reasons.push(createActionReason('conversion-basis-evidence-missing', { personId }));
  }
  if (rmdEvidenceId === null) {
    reasons.push(createActionReason('conversion-rmd-reserve-unavailable', { personId }));
  }
  const eligibility = evaluateRetirementActionEligibilityFromPlan(
    request,
    batch.plan,
    runtimeEvidence,
  );
  const isEligible = eligibility.status === 'accepted';
  if (!isEligible) reasons.push(...eligibility.reasons);
  // The opening balances tell whether the destination can be credited. An account that the plan
  // has but that lacks a balance is reported below. An id that the plan does not have gets no
  // reason from this step.
  const hasDestination = batch.openingBalances.has(destinationRothAccountId);
  if (accounts.has(destinationRothAccountId) && !hasDestination) {
    const accountId = destinationRothAccountId;
    reasons.push(createActionReason('required-facts-missing', { personId, accountId }));
  }
  // Must come before `reserveSources`. Otherwise a conversion would be judged by what its own
  // reservation leaves: with 5,000 in the account and 5,000 requested, it would find 0 and be
  // refused.
  reasons.push(
    ...sourceReasons(request, accounts, remaining, isEligible ? [] : eligibility.reasons),
  );
  if (isEligible && hasDestination) reserveSources(request, accounts, remaining);
  // An unproven basis and a missing `rmdEvidenceId` have each added a reason already. They are
  // tested again so that the compiler knows their narrower types in the call to `converted`.
  if (reasons.length > 0 || basis.status === 'unproven' || rmdEvidenceId === null) {
    return unconverted(request, reasons, accounts);
  }
  return converted(request, basis, rmdEvidenceId, group?.fundingAuthority ?? null);
}

/**
 * Other kinds of funding need no group. A group that is not released passes on its own reason
 * code, and the general code stands in if there is no group or it has no code.
 */
function fundingReasons(
  { personId, taxFunding }: RothConversionRequest,
  group: LinkedWithdrawalGroup | undefined,
): ActionReason[] {
  if (taxFunding.kind !== 'linkedWithdrawal') return [];
  if (group !== undefined && isReleasedGroup(group)) return [];
  const code = group?.reasonCode ?? 'conversion-tax-funding-evidence-unsupported';
  return [createActionReason(code, { personId })];
}

/**
 * Returns reasons about the sources' balances. If a source is already refused, a balance that is
 * too low is not reported as well.
 */
function sourceReasons(
  request: RothConversionRequest,
  accounts: Accounts,
  remaining: ReadonlyMap<string, UsdCents>,
  eligibilityReasons: readonly ActionReason[],
): ActionReason[] {
  const { personId } = request;
  // Reasons that concern the whole request carry no allocation id, so they do not keep a source's
  // balance from being judged.
  const refused = new Set(eligibilityReasons.map(({ allocationId }) => allocationId));
  return request.allocations.flatMap((allocation) => {
    const place = placeOf(allocation);
    if (!accounts.has(allocation.sourceAccountId)) return [];
    const left = remaining.get(allocation.sourceAccountId);
    if (left === undefined) {
      return [createActionReason('required-facts-missing', { personId, ...place })];
    }
    const isJudged = !refused.has(allocation.allocationId);
    if (!isJudged || left >= allocation.requestedAmount) return [];
    // Either code refuses the whole conversion. With 3,000 left of 5,000 requested, the reason is
    // `conversion-balance-trimmed`, but the 3,000 are not converted.
    return [
      createActionReason(
        left === 0 ? 'conversion-balance-unavailable' : 'conversion-balance-trimmed',
        place,
      ),
    ];
  });
}

/**
 * Reserves what an eligible conversion asked for, even if it is refused in the end, so that later
 * conversions are judged by what remains.
 */
function reserveSources(
  { allocations }: RothConversionRequest,
  accounts: Accounts,
  remaining: Map<string, UsdCents>,
): void {
  // Reserves for all sources or for none. One source that is not a traditional account or has no
  // known balance leaves every balance as it was.
  const areUsable = allocations.every(
    ({ sourceAccountId: id }) => accounts.get(id)?.type === 'traditional' && remaining.has(id),
  );
  if (!areUsable) return;
  for (const { sourceAccountId, requestedAmount } of allocations) {
    // A request can exceed what is left. With 3,000 left and 5,000 requested, the balance becomes
    // 0 rather than negative, and later conversions see an empty account.
    const left = (remaining.get(sourceAccountId) ?? 0) - requestedAmount;
    remaining.set(sourceAccountId, asUsdCents(Math.max(0, left)));
  }
}

/**
 * The taxable and nontaxable amounts are 0 here and not null, because it is certain that nothing
 * was converted. Null is kept for a conversion whose split is still open.
 */
function unconverted(
  request: RothConversionRequest,
  reasons: readonly ActionReason[],
  accounts: Accounts,
): RothConversionEvidence {
  const record = unmovedRecord(request, reasons, (id) => accounts.has(id));
  return {
    ...record,
    request,
    kind: 'rothConversion',
    destinationRothAccountId: request.destinationRothAccountId,
    destinationCreditAmount: NO_CENTS,
    taxableConvertedAmount: NO_CENTS,
    nontaxableConvertedAmount: NO_CENTS,
    allocations: record.allocations.map((allocation) => ({
      ...allocation,
      basisEvidenceId: null,
      rmdReserveEvidenceId: null,
    })),
    taxFunding: {
      kind: request.taxFunding.kind,
      status: 'unsupported',
      requiredFundingAmount: null,
      fundedAmount: null,
      evidenceId: null,
    },
  };
}

function converted(
  request: RothConversionRequest,
  basis: Exclude<OwnerAggregatedIraBasis, { status: 'unproven' }>,
  rmdReserveEvidenceId: string,
  funding: GroupFunding | null,
): RothConversionEvidence {
  const { requestedAmount, destinationRothAccountId } = request;
  const isWithoutBasis = basis.status === 'zeroBasis';
  // Spread first, so that the members below replace those of the same name.
  return {
    ...recordOfRequest(request),
    request,
    kind: 'rothConversion',
    executedDate: request.executionDate ?? null,
    executedSequence: request.executionSequence,
    executedAmount: requestedAmount,
    unexecutedAmount: NO_CENTS,
    readiness: 'actionable',
    outcome: 'executed',
    destinationRothAccountId,
    destinationCreditAmount: requestedAmount,
    taxableConvertedAmount: isWithoutBasis ? requestedAmount : null,
    nontaxableConvertedAmount: isWithoutBasis ? NO_CENTS : null,
    allocations: request.allocations.map((allocation) => ({
      ...allocation,
      resolution: 'resolved',
      executedAmount: allocation.requestedAmount,
      unexecutedAmount: NO_CENTS,
      basisEvidenceId: basis.evidenceId,
      rmdReserveEvidenceId,
    })),
    taxFunding: committedTaxFunding(request, funding),
    reasons: [],
  };
}

function committedTaxFunding(
  { actionId, year, executionDate, taxFunding }: RothConversionRequest,
  funding: GroupFunding | null,
): CommittedTaxFunding {
  const { kind } = taxFunding;
  // Amounts are not part of the id, so it identifies the funding of an action and not how much was
  // paid.
  const evidenceId = deriveActionStructuralId('retirement-action-conversion-tax-funding', [
    actionId,
    year,
    kind,
    executionDate ?? null,
  ]);
  // A group's funding takes precedence over the kind of funding requested, and it supplies both
  // amounts.
  if (funding !== null) return { kind, status: 'funded', ...funding, evidenceId };
  // For external cash only the stated amount is known, so the required amount stays null. Without
  // expected tax funding, both amounts are a definite 0.
  return taxFunding.kind === 'externalCash'
    ? {
        kind,
        status: 'externallyAttested',
        requiredFundingAmount: null,
        fundedAmount: taxFunding.amount,
        evidenceId,
      }
    : {
        kind,
        status: 'notExpected',
        requiredFundingAmount: NO_CENTS,
        fundedAmount: NO_CENTS,
        evidenceId,
      };
}
