import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { createActionReason } from '../../model/actionReasons.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { QualifiedCharitableDistributionRequest } from '../../model/retirementActions.ts';
import { type ActionRecord, NO_CENTS, recordOfRequest } from '../publication/actionRecord.ts';
import { applyIrc408d8AContributionOffset } from './contributionOffset.ts';
import { exactPersonalLimit, type QcdPersonalLimit } from './qcdPersonalLimit.ts';
import type { QcdPrerequisite, QcdPrerequisites } from './qcdPrerequisites.ts';

/** What a donor's own traditional IRAs contain and have to distribute in a year, in total. */
export interface QcdDonorYear {
  /** Before the year's distributions, after-tax money included. */
  readonly poolBalance: UsdCents;
  readonly basis: UsdCents;
  readonly rmdRequired: UsdCents;
  /** The part of `rmdRequired` that is still to be taken when gifts begin. */
  readonly rmdRemaining: UsdCents;
}

export interface QcdBatch {
  readonly prerequisites: QcdPrerequisites;
  /** Whether `prerequisites` has all planned gifts of the year. */
  readonly isWholeYear: boolean;
  /** The accounts' balances before the planned gifts, by account id. */
  readonly openingBalances: ReadonlyMap<string, UsdCents>;
  readonly donors: ReadonlyMap<string, QcdDonorYear>;
}

/** How one gift is taxed. */
interface QcdCharacter {
  readonly otherwiseTaxableAmountUsed: UsdCents;
  readonly nonQcdCharitableRemainder: UsdCents;
  readonly personalLimitUsed: UsdCents;
  readonly deductibleContributionOffsetApplied: UsdCents;
  readonly excludableQcdAmount: UsdCents;
  readonly taxableQcdAmount: UsdCents;
  readonly evidenceId: string;
}

interface QcdRmdCoordination {
  readonly rmdRequiredAmount: UsdCents;
  readonly rmdRemainingBefore: UsdCents;
  readonly rmdSatisfiedAmount: UsdCents;
  readonly rmdRemainingAfter: UsdCents;
  readonly coordination:
    | 'satisfiedFromTheRemainingRequirement'
    | 'noRequiredDistributionForTheYear'
    | 'requirementAlreadyDistributedBeforeTheGift';
}

export interface QcdEvidence extends ActionRecord {
  readonly donorPersonId: string;
  readonly sourceAccountId: string;
  /** Absent, like `rmdCoordination`, if the year's gifts are not made. */
  readonly derivedFacts?: QcdCharacter;
  readonly rmdCoordination?: QcdRmdCoordination;
}

interface QcdExecutionIssue {
  readonly kind: 'prerequisiteInvalid' | 'postPassBlocked' | 'charitableDeductionUnsupported';
  readonly actionId: string | null;
  readonly detail: string;
}

export interface QcdExecution {
  readonly committed: boolean;
  readonly taxYear: number;
  readonly requests: readonly QualifiedCharitableDistributionRequest[];
  readonly evidence: readonly QcdEvidence[];
  readonly personalLimitEvidence: QcdPersonalLimit | null;
  /** Why the year's gifts were refused together. Empty if `committed`. */
  readonly issues: readonly QcdExecutionIssue[];
}

/**
 * Makes a year's planned gifts, each as far as its IRA can pay. If there is a reason in `issues`,
 * it makes none of them. One such reason is a gift that would not be excluded from income in full:
 * the rest of it would be a charitable deduction, for which there is no evidence.
 */
export function executeAnnualQcds(batch: QcdBatch): QcdExecution {
  const { prerequisites } = batch;
  const refusal = batchRefusal(batch);
  if (refusal !== null) return notExecuted(prerequisites, refusal);
  const limit = exactPersonalLimit(prerequisites.taxYear);
  if (limit === null) {
    return notExecuted(prerequisites, {
      kind: 'postPassBlocked',
      actionId: null,
      detail: `QCD tax-character post pass refused the annual batch: Tax year ${prerequisites.taxYear} lacks an exact sourced QCD limit.`,
    });
  }
  const run = new GiftRun(batch, limit);
  const evidence = prerequisites.evidence.map((prerequisite) => run.give(prerequisite));
  const partlyTaxed = evidence.find(
    ({ derivedFacts, executedAmount }) => derivedFacts?.excludableQcdAmount !== executedAmount,
  );
  if (partlyTaxed !== undefined) {
    const { actionId } = partlyTaxed;
    return notExecuted(prerequisites, {
      kind: 'charitableDeductionUnsupported',
      actionId,
      detail: `QCD action "${actionId}" leaves a charitable amount eligible for section 170 treatment, which this annual chain cannot evidence.`,
    });
  }
  const { taxYear, requests } = prerequisites;
  return {
    committed: true,
    taxYear,
    requests,
    evidence,
    personalLimitEvidence: limit,
    issues: [],
  };
}

/**
 * Refuses the year's gifts if one of them is not allowed, if their order has a conflict, or if the
 * batch lacks some of them. Null otherwise.
 */
function batchRefusal({ prerequisites, isWholeYear }: QcdBatch): QcdExecutionIssue | null {
  const { scheduleIssues, evidence } = prerequisites;
  const refuse = (
    kind: QcdExecutionIssue['kind'],
    stage: string,
    detail: string,
  ): QcdExecutionIssue => ({
    kind,
    actionId: null,
    detail: `QCD ${stage} refused the annual batch: ${detail}`,
  });
  if (scheduleIssues.length > 0) {
    return refuse(
      'prerequisiteInvalid',
      'physical staging',
      'QCD physical staging requires a conflict-free canonical annual schedule.',
    );
  }
  if (evidence.some(({ eligibility }) => eligibility.decision.status !== 'accepted')) {
    return refuse(
      'prerequisiteInvalid',
      'physical staging',
      'QCD physical staging requires accepted physical and legal eligibility for every action.',
    );
  }
  if (isWholeYear) return null;
  return refuse(
    'postPassBlocked',
    'tax-character post pass',
    'QCD post-pass requires the complete canonical Plan batch for its year.',
  );
}

function notExecuted(
  { taxYear, requests, evidence }: QcdPrerequisites,
  issue: QcdExecutionIssue,
): QcdExecution {
  return {
    committed: false,
    taxYear,
    requests,
    evidence: evidence.map(({ request, publicationRecord }) => ({
      ...publicationRecord,
      donorPersonId: request.donorPersonId,
      sourceAccountId: request.allocation.sourceAccountId,
    })),
    personalLimitEvidence: null,
    issues: [issue],
  };
}

/** Makes gifts one after another and keeps track of what their donors have left. */
class GiftRun {
  readonly #batch: QcdBatch;
  readonly #limit: QcdPersonalLimit;
  readonly #balances: Map<string, number>;
  readonly #rmdRemaining = new Map<string, number>();
  readonly #taxableLeft = new Map<string, number>();
  readonly #limitLeft = new Map<string, number>();

  constructor(batch: QcdBatch, limit: QcdPersonalLimit) {
    this.#batch = batch;
    this.#limit = limit;
    this.#balances = new Map(batch.openingBalances);
    for (const [donorId, { poolBalance, basis, rmdRemaining }] of batch.donors) {
      this.#rmdRemaining.set(donorId, rmdRemaining);
      this.#taxableLeft.set(donorId, Math.max(0, poolBalance - basis));
      this.#limitLeft.set(donorId, limit.personalLimitAmount);
    }
  }

  give({ request, eligibility }: QcdPrerequisite): QcdEvidence {
    const { allocation, donorPersonId, requestedAmount, executionSequence } = request;
    const { sourceAccountId } = allocation;
    const executedAmount = takeCents(this.#balances, sourceAccountId, requestedAmount);
    const unexecutedAmount = asUsdCents(requestedAmount - executedAmount);
    const isGiven = executedAmount > 0;
    const isShort = unexecutedAmount > 0;
    const place = { accountId: sourceAccountId, allocationId: allocation.allocationId };
    const code = isGiven ? 'qcd-balance-trimmed' : 'qcd-balance-unavailable';
    return {
      ...recordOfRequest(request),
      donorPersonId,
      sourceAccountId,
      executedDate: isGiven ? (request.executionDate ?? null) : null,
      executedSequence: isGiven ? executionSequence : null,
      executedAmount,
      unexecutedAmount,
      readiness: isGiven ? 'actionable' : 'nonActionable',
      outcome: isGiven ? (isShort ? 'partial' : 'executed') : 'refused',
      allocations: [{ ...allocation, resolution: 'resolved', executedAmount, unexecutedAmount }],
      reasons: isShort ? [createActionReason(code, place)] : [],
      derivedFacts: this.#characterOf(request, eligibility, executedAmount),
      rmdCoordination: this.#coordinate(donorPersonId, executedAmount),
    };
  }

  /**
   * Determines how a gift is taxed. It uses up the donor's pre-tax money first, because only that
   * can be excluded from income.
   */
  #characterOf(
    { actionId, donorPersonId }: QualifiedCharitableDistributionRequest,
    { contributionHistory }: QcdPrerequisite['eligibility'],
    gift: UsdCents,
  ): QcdCharacter {
    const used = takeCents(this.#taxableLeft, donorPersonId, gift);
    const candidate = takeCents(this.#limitLeft, donorPersonId, used);
    const { taxYears = [], priorOffsetApplied = NO_CENTS } = contributionHistory ?? {};
    const { offsetApplied, excludableAmount } = applyIrc408d8AContributionOffset({
      candidateExclusion: candidate,
      deductibleSection219Total: taxYears.reduce(
        (sum, year) => sum + year.deductibleContributionAmount,
        0,
      ),
      reductionsAlreadyTaken: priorOffsetApplied,
    });
    const character = {
      otherwiseTaxableAmountUsed: used,
      nonQcdCharitableRemainder: asUsdCents(gift - used),
      personalLimitUsed: candidate,
      deductibleContributionOffsetApplied: asUsdCents(offsetApplied),
      excludableQcdAmount: asUsdCents(excludableAmount),
      taxableQcdAmount: asUsdCents(used - excludableAmount),
    };
    return {
      ...character,
      evidenceId: deriveActionStructuralId('annual-qcd-tax-character-post-pass', [
        actionId,
        this.#limit.evidenceId,
        character,
      ]),
    };
  }

  #coordinate(donorPersonId: string, gift: UsdCents): QcdRmdCoordination {
    const rmdRequiredAmount = this.#batch.donors.get(donorPersonId)?.rmdRequired ?? NO_CENTS;
    const before = this.#rmdRemaining.get(donorPersonId) ?? 0;
    const satisfied = takeCents(this.#rmdRemaining, donorPersonId, gift);
    const already =
      rmdRequiredAmount === 0
        ? 'noRequiredDistributionForTheYear'
        : 'requirementAlreadyDistributedBeforeTheGift';
    return {
      rmdRequiredAmount,
      rmdRemainingBefore: asUsdCents(before),
      rmdSatisfiedAmount: satisfied,
      rmdRemainingAfter: asUsdCents(before - satisfied),
      coordination: satisfied > 0 ? 'satisfiedFromTheRemainingRequirement' : already,
    };
  }
}

/** Takes up to `amount` of what is left under `key`. Returns what it took. */
function takeCents(left: Map<string, number>, key: string, amount: number): UsdCents {
  const available = left.get(key) ?? 0;
  const taken = Math.min(available, amount);
  left.set(key, available - taken);
  return asUsdCents(taken);
}
