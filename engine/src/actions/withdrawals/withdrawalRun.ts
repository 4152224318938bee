/*
 * Carries out planned withdrawals against a private copy of the year's balances and costs, and
 * records for each what moved, how it is taxed and why anything was refused. A request is first
 * checked for reasons against it; with any reason it is refused whole, otherwise each allocation
 * takes what its account can pay. Requests must be executed in schedule order, since each one
 * lowers the balances and costs that later ones see. A run cannot be rewound, so a second attempt
 * needs a new `WithdrawalRun` from the same batch. The closing amounts are read from its public
 * maps afterwards.
 */
import type { Account } from '../../model/accounts.ts';
import {
  type ActionReason,
  type ActionReasonCode,
  createActionReason,
} from '../../model/actionReasons.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import type {
  OrdinaryWithdrawalRequest,
  RetirementActionRequest,
  SourceAllocationRequest,
} from '../../model/retirementActions.ts';
import { formatCivilDate } from '../../params/civilDates.ts';
import { canonicalAllocations } from '../allocations.ts';
import { placeOf } from '../eligibility/commonRules.ts';
import { evaluateRetirementActionEligibilityFromPlan } from '../eligibility/eligibility.ts';
import type { RetirementActionRuntimeEvidence } from '../eligibility/runtimeEvidence.ts';
import { isReleasedGroup, type LinkedWithdrawalGroup } from '../linkedWithdrawals/linkedGroups.ts';
import { personOfRequest, recordOfRequest, unmovedRecord } from '../publication/actionRecord.ts';
import { actionableDisposition, nonActionableDisposition } from '../schedule/dispositions.ts';
import {
  classifyIndividuallyOwnedTaxableWithdrawal,
  type TaxableAccountSnapshot,
} from './taxableWithdrawalBasis.ts';
import {
  equityCompensationEvidenceId,
  nonRetirementCoverageEvidenceId,
  type OrdinaryWithdrawalEvidence,
  type PenaltyCoverage,
  type WithdrawalCharacter,
  type WithdrawnAllocation,
} from './withdrawalEvidence.ts';

/**
 * The maps are the starting point of a run and are not changed by it, so that one batch can serve
 * several runs.
 */
export interface OrdinaryWithdrawalBatch {
  readonly year: number;
  readonly plan: Plan;
  readonly requests: readonly RetirementActionRequest[];
  /** The accounts' balances before the planned withdrawals, by account id. */
  readonly openingBalances: ReadonlyMap<string, UsdCents>;
  /**
   * A taxable account that is missing here cannot be drawn on, because its gain could not be
   * determined.
   */
  readonly taxableAccountSnapshots: ReadonlyMap<string, TaxableAccountSnapshot>;
  readonly runtimeEvidence: RetirementActionRuntimeEvidence;
  /**
   * Holds released and unreleased groups alike. Both kinds affect the withdrawal that they name,
   * but in different ways.
   */
  readonly linkedGroups: readonly LinkedWithdrawalGroup[];
}

/**
 * Why the program does not support planned withdrawals from a retirement or health savings account.
 * Null for accounts of other types.
 */
function sourceRefusal(account: Account): ActionReasonCode | null {
  switch (account.type) {
    case 'traditional':
      // An inherited employer account gets the general refusal, like an IRA. Only the owner's own
      // employer plan raises the question of availability.
      return account.kind === 'employer' && account.inherited === undefined
        ? 'withdrawal-plan-availability-unknown'
        : 'withdrawal-source-type-unsupported';
    case 'roth':
      // Tested before the kind, so that inherited Roth accounts get the same reason whether they
      // are employer plans or not.
      if (account.inherited !== undefined) return 'withdrawal-source-type-unsupported';
      return account.kind === 'employer'
        ? 'withdrawal-designated-roth-character-unsupported'
        : 'withdrawal-roth-ira-character-unsupported';
    case 'hsa':
      return 'withdrawal-hsa-qualification-unknown';
    default:
      return null;
  }
}

const SCOPE_REASONS = {
  legacyAggregateWithdrawal: 'withdrawal-aggregate-unallocated',
  legacyAggregateRothConversion: 'conversion-aggregate-unallocated',
  legacyAggregateQcd: 'qcd-aggregate-unallocated',
} as const;

/** The reason for a request that is not an ordinary withdrawal, and so is not carried out here. */
export function unsupportedScopeReason(request: RetirementActionRequest): ActionReason {
  // The aggregate kinds have reasons of their own. Any other kind falls through to missing facts,
  // with the person named if the request has one.
  if (request.kind in SCOPE_REASONS) {
    return createActionReason(SCOPE_REASONS[request.kind as keyof typeof SCOPE_REASONS]);
  }
  const personId = personOfRequest(request);
  return createActionReason('required-facts-missing', personId === null ? {} : { personId });
}

/**
 * Takes withdrawals one after another, each from what the earlier ones have left in the accounts.
 */
export class WithdrawalRun {
  /**
   * Read by the caller after the last request as the closing balances. An account without a known
   * opening balance has no entry.
   */
  readonly balances: Map<string, UsdCents>;
  /**
   * The cost not yet recovered by withdrawals, only for accounts that have a snapshot.
   */
  readonly costBases: Map<string, UsdCents>;
  readonly #batch: OrdinaryWithdrawalBatch;
  /**
   * Whether withdrawals of released groups are refused. Set for the second run, after a linked
   * withdrawal failed to execute fully in the first.
   */
  readonly #refusesLinked: boolean;
  readonly #accounts: ReadonlyMap<string, Account>;

  constructor(batch: OrdinaryWithdrawalBatch, refusesLinked: boolean) {
    this.#batch = batch;
    this.#refusesLinked = refusesLinked;
    this.#accounts = new Map(batch.plan.accounts.map((account) => [account.id, account]));
    // Copied, because `#withdraw` writes to the map while the batch must keep the opening amounts
    // for another run and for the caller's comparison.
    this.balances = new Map(batch.openingBalances);
    this.costBases = new Map(
      Array.from(batch.taxableAccountSnapshots, ([id, snapshot]) => [
        id,
        snapshot.openingCostBasis,
      ]),
    );
  }

  /**
   * Gives one record for each request, whether it moved or not. Only a request that passes every
   * check changes the balances.
   */
  execute(request: RetirementActionRequest): OrdinaryWithdrawalEvidence {
    const reasons = this.#reasonsAgainst(request);
    if (request.kind !== 'ordinaryWithdrawal' || reasons.length > 0) {
      return this.#refuse(request, reasons);
    }
    // A source that is short pays what it has: if 500 are requested and the account holds 300, 300
    // are executed and 200 stay unexecuted.
    const moved = canonicalAllocations(request).map((allocation) => ({
      allocation,
      executed: asUsdCents(Math.min(allocation.requestedAmount, this.#balanceOf(allocation))),
    }));
    const executed = moved.reduce((sum, { executed }) => sum + executed, 0);
    // One empty source does not stop the others. The request is refused only if all its sources
    // together pay nothing.
    if (executed === 0) {
      return this.#refuse(request, [createActionReason('source-balance-unavailable')]);
    }
    return this.#withdraw(request, moved, asUsdCents(executed));
  }

  /**
   * Records a request that moved nothing, with its whole amount unexecuted and the balances left
   * as they are.
   */
  #refuse(
    request: RetirementActionRequest,
    reasons: readonly ActionReason[],
  ): OrdinaryWithdrawalEvidence {
    // The disposition below takes its reasons from this record, not from the argument, so that the
    // two published lists agree.
    const record = unmovedRecord(request, reasons, (id) => this.#accounts.has(id));
    return {
      ...record,
      disposition: nonActionableDisposition(request.requestedAmount, record.reasons),
      allocations: record.allocations.map((allocation) => {
        // Both balances are the same because nothing moved. Null keeps an unknown balance apart
        // from an empty account.
        const balance = this.balances.get(allocation.sourceAccountId) ?? null;
        return { ...allocation, balanceBefore: balance, balanceAfter: balance };
      }),
      taxCharacter: [],
      penaltyCoverage: [],
    };
  }

  /**
   * Returns an empty list if the request may go ahead. The checks run from general to specific,
   * and the first stage that objects decides: eligibility, then the linked group, then the
   * sources.
   */
  #reasonsAgainst(request: RetirementActionRequest): readonly ActionReason[] {
    const { plan, runtimeEvidence } = this.#batch;
    // A function, so that eligibility is not evaluated for the aggregate kinds, which are refused
    // without it.
    const eligibility = () =>
      evaluateRetirementActionEligibilityFromPlan(request, plan, runtimeEvidence);
    if (request.kind !== 'ordinaryWithdrawal') {
      const isNamed = request.kind === 'rothConversion' || request.kind === 'qcd';
      // The scope reason is given in any case, so a conversion or charitable gift is refused here
      // even if it is eligible. Its eligibility reasons are only added to it.
      const ofKind = isNamed ? eligibility() : { status: 'accepted', reasons: [] };
      return [
        unsupportedScopeReason(request),
        ...(ofKind.status === 'accepted' ? [] : ofKind.reasons),
      ];
    }
    const { status, reasons } = eligibility();
    if (status !== 'accepted') return reasons;
    const { personId } = request;
    const group = this.#groupOf(request);
    // If an unreleased group carries a reason code, that is the only reason given, and the sources
    // are not examined.
    if (group !== undefined && !isReleasedGroup(group)) {
      return group.reasonCode ? [createActionReason(group.reasonCode, { personId })] : [];
    }
    // Withdrawals without a group pass this check, so the second run still carries them out, now
    // with the money that the linked ones no longer take.
    if (group !== undefined && this.#refusesLinked) {
      return [createActionReason('conversion-tax-funding-unallocated', { personId })];
    }
    // Collects the reasons of all allocations. One unusable source is enough to refuse the whole
    // request, even if the others could pay.
    return canonicalAllocations(request).flatMap((allocation) =>
      this.#sourceReasons(allocation, personId),
    );
  }

  #groupOf({ actionId }: OrdinaryWithdrawalRequest): LinkedWithdrawalGroup | undefined {
    return this.#batch.linkedGroups.find((group) => group.withdrawalActionId === actionId);
  }

  /**
   * Gives at most one reason for an allocation, the first that applies.
   */
  #sourceReasons(allocation: SourceAllocationRequest, personId: string): ActionReason[] {
    const account = this.#accounts.get(allocation.sourceAccountId);
    const refusal = account ? sourceRefusal(account) : 'source-account-not-found';
    const place = placeOf(allocation);
    if (refusal !== null) return [createActionReason(refusal, place)];
    // Without this check `#balanceOf` would count the unknown balance as 0, and missing facts
    // would look like an empty account.
    if (!this.balances.has(allocation.sourceAccountId)) {
      return [createActionReason('required-facts-missing', { personId, ...place })];
    }
    // Caught here because `#recoverBasis` throws if a taxable account without a snapshot is sold.
    const isWithoutBasis =
      account?.type === 'taxable' &&
      !this.#batch.taxableAccountSnapshots.has(allocation.sourceAccountId);
    return isWithoutBasis
      ? [createActionReason('withdrawal-taxable-basis-unsupported', place)]
      : [];
  }

  #balanceOf({ sourceAccountId }: SourceAllocationRequest): UsdCents {
    return this.balances.get(sourceAccountId) ?? asUsdCents(0);
  }

  /**
   * Moves the amounts that `execute` determined and builds the record from them. The caller has
   * made sure that the total is above zero.
   */
  #withdraw(
    request: OrdinaryWithdrawalRequest,
    moved: readonly { readonly allocation: SourceAllocationRequest; readonly executed: UsdCents }[],
    executedAmount: UsdCents,
  ): OrdinaryWithdrawalEvidence {
    const { executionDate, year, executionSequence, requestedAmount } = request;
    // An undated withdrawal counts as made on the last day of its year, the same day that the
    // schedule gives it.
    const date = executionDate ?? formatCivilDate({ year, month: 12, day: 31 });
    const disposition = actionableDisposition(requestedAmount, executedAmount);
    const taxCharacter: WithdrawalCharacter[] = [];
    const penaltyCoverage: PenaltyCoverage[] = [];
    const allocations = moved.map(({ allocation, executed }): WithdrawnAllocation => {
      const balanceBefore = this.#balanceOf(allocation);
      const balanceAfter = asUsdCents(balanceBefore - executed);
      // Must come before the balance is lowered, because `#recoverBasis` takes the current balance
      // as the account's value. For 400 of 1000 cents with a cost of 500, the cost share is 200;
      // measured against the remaining 600 it would be 333.
      this.#characterize(request, allocation, executed, date, taxCharacter, penaltyCoverage);
      this.balances.set(allocation.sourceAccountId, balanceAfter);
      return {
        ...allocation,
        resolution: 'resolved',
        executedAmount: executed,
        unexecutedAmount: asUsdCents(allocation.requestedAmount - executed),
        balanceBefore,
        balanceAfter,
      };
    });
    return {
      ...recordOfRequest(request),
      executedDate: date,
      executedSequence: executionSequence,
      executedAmount,
      unexecutedAmount: disposition.unexecutedAmount,
      readiness: disposition.readiness,
      outcome: disposition.outcome,
      allocations,
      reasons: disposition.reasons,
      disposition,
      taxCharacter,
      penaltyCoverage,
    };
  }

  /**
   * Appends to the two lists that are passed in: one coverage for each allocation, and a character
   * for each part of the amount that is above zero.
   */
  #characterize(
    { actionId, personId }: OrdinaryWithdrawalRequest,
    { allocationId, sourceAccountId }: SourceAllocationRequest,
    executedAmount: UsdCents,
    date: string,
    taxCharacter: WithdrawalCharacter[],
    penaltyCoverage: PenaltyCoverage[],
  ): void {
    const account = this.#accounts.get(sourceAccountId);
    const sourceClass =
      account?.type === 'cash'
        ? 'cash'
        : account?.type === 'equityComp'
          ? 'equityCompensation'
          : 'taxable';
    const of = { actionId, allocationId, sourceAccountId, sourceClass } as const;
    const add = (kind: WithdrawalCharacter['kind'], amount: number, evidenceId: string | null) => {
      // Drops zero and negative parts. That is why gain and loss can both be added below with
      // opposite signs: a gain of 200 leaves only `capitalGain`, a gain of -250 only a
      // `capitalLoss` of 250.
      if (amount > 0) taxCharacter.push({ ...of, kind, amount: asUsdCents(amount), evidenceId });
    };
    const coverage: PenaltyCoverage = {
      ...of,
      coverageEvidenceId: nonRetirementCoverageEvidenceId(actionId, allocationId, sourceClass),
      applicability: 'notApplicable',
      reason: 'nonRetirementSource',
      executedAmount,
    };
    if (account?.type === 'cash') {
      add('cashPrincipal', executedAmount, null);
    } else if (account?.type === 'equityComp') {
      const evidenceId = equityCompensationEvidenceId(account, personId, of, date, executedAmount);
      // The whole amount is income, with no part set aside as cost.
      add('ordinaryIncome', executedAmount, evidenceId);
    } else if (executedAmount > 0) {
      // Skipped for an allocation that paid nothing. An empty account would have the value 0, by
      // which no share can be computed.
      const basisEvidence = this.#recoverBasis(of, date, executedAmount);
      const { basisEvidenceId, basisRecoveredAmount } = basisEvidence;
      const gain = basisEvidence.realizedCapitalGainOrLossAmount;
      add('basisReturn', basisRecoveredAmount, basisEvidenceId);
      add('capitalGain', gain, basisEvidenceId);
      add('capitalLoss', -gain, basisEvidenceId);
      penaltyCoverage.push({ ...coverage, basisEvidence });
      // The coverage has already been added together with its basis evidence. Going on would add
      // it a second time.
      return;
    }
    penaltyCoverage.push(coverage);
  }

  /**
   * Determines the cost share of a sale and takes it off the account's remaining cost, so it must
   * run exactly once for each sale.
   */
  #recoverBasis(
    of: Pick<PenaltyCoverage, 'actionId' | 'allocationId' | 'sourceAccountId'>,
    evaluationDate: string,
    executedAmount: UsdCents,
  ) {
    const { sourceAccountId } = of;
    const snapshot = this.#batch.taxableAccountSnapshots.get(sourceAccountId);
    const balance = this.balances.get(sourceAccountId);
    const costBasis = this.costBases.get(sourceAccountId);
    if (snapshot === undefined || balance === undefined || costBasis === undefined) {
      throw new Error(`Taxable account "${sourceAccountId}" was sold without its cost`);
    }
    const basisEvidence = classifyIndividuallyOwnedTaxableWithdrawal({
      ...of,
      evaluationDate,
      executedAmount,
      preExecutionFairMarketValue: balance,
      remainingCostBasisBeforeExecution: costBasis,
      snapshot,
    });
    // Later sales share only what is left. From 1000 cents with a cost of 600, a sale of 500
    // recovers 300; a further 250 from the remaining 500 then recovers 250 × 300 / 500 = 150.
    this.costBases.set(sourceAccountId, asUsdCents(costBasis - basisEvidence.basisRecoveredAmount));
    return basisEvidence;
  }
}
