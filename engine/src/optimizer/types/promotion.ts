import type { AllocationEvidence } from '../../actions/identity/allocatedRequest.ts';
import type { DecisionCandidate, YearConversion } from '../../decisions/candidate.ts';
import type {
  CandidateEvaluation,
  RecommendationState,
} from '../../decisions/evaluateCandidate.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import type { AccountId, PersonId, PositiveUsdCents, UsdCents } from '../../model/fieldKinds.ts';
import type { RothConversionStrategy } from '../../model/strategies.ts';
import type {
  AccountBalance,
  ConversionAllocation,
  ConversionTrim,
} from '../../projection/annualPass/conversions/conversionAllocation.ts';
import type { LedgerRecommendationState } from './schedule.ts';

/** Why a household's schedule is not turned into conversions that name their accounts. */
export interface PromotionIssue {
  readonly kind: string;
  /** The path of the faulty value, or `$` for the whole record. */
  readonly field: string;
  /** The sentence that a person reads. */
  readonly detail: string;
}

/** One person's conversion in one year. */
export interface ConversionIntent {
  readonly kind: 'rothConversion';
  readonly year: number;
  readonly executionDate: string;
  /** Counts from 1 in each year. */
  readonly executionSequence: number;
  readonly requestedAmount: PositiveUsdCents;
  readonly personId: PersonId;
  readonly provenance: { readonly source: 'generator'; readonly sourceId: string };
  readonly sourceAllocations: readonly {
    readonly sourceAccountId: AccountId;
    readonly requestedAmount: PositiveUsdCents;
  }[];
  readonly destinationRothAccountId: AccountId;
  readonly taxFunding: { readonly kind: 'noneExpected' };
}

export interface PromotionYear {
  readonly year: number;
  readonly winnerCents: PositiveUsdCents;
  /**
   * Less than `winnerCents` if a share was dropped or rounded down, or if the accounts hold less.
   */
  readonly allocatedCents: UsdCents;
  readonly trims: readonly ConversionTrim[];
  readonly refusal: ConversionRefusal | null;
  readonly intents: readonly ConversionIntent[];
}

type ConversionRefusal = Extract<
  ConversionAllocation<AccountBalance>,
  { status: 'refused' }
>['reason'];

export type PromotionChoice =
  | {
      readonly status: 'chosen';
      readonly intents: readonly ConversionIntent[];
      readonly years: readonly PromotionYear[];
    }
  | UnallocatableChoice;

export interface UnallocatableChoice {
  readonly status: 'unallocatable';
  readonly years: readonly PromotionYear[];
  readonly issues: readonly PromotionIssue[];
}

/**
 * The outcome of turning a candidate that fills up to a tax target into one that names each
 * conversion.
 */
export type FillTargetAdaptation = AdaptedFillTarget | BlockedFillTarget;

interface AdaptedFillTarget {
  readonly status: 'adapted';
  readonly candidate: DecisionCandidate;
  readonly exploratorySourceProvenance: {
    readonly generatorId: 'roth-fill-to-target';
    readonly exploratoryCandidateId: string;
    readonly source: 'heuristic';
    readonly category: string;
    readonly relationship: 'callerSuppliedExplicitScheduleAfterExploration';
    readonly strategyContext: Extract<RothConversionStrategy, { mode: 'fillToTarget' }>;
    readonly metadataContext: unknown;
  };
  readonly identityEvidence: readonly AllocationEvidence[];
}

export interface BlockedFillTarget {
  readonly status: 'blocked';
  readonly candidate: null;
  readonly issues: readonly PromotionIssue[];
}

export type PromotionAttempt =
  | {
      readonly status: 'promoted';
      readonly candidate: DecisionCandidate;
      readonly choice: PromotionChoice;
      readonly adaptation: AdaptedFillTarget;
    }
  | {
      readonly status: 'blocked';
      readonly choice: PromotionChoice;
      readonly adaptation: BlockedFillTarget;
    }
  | { readonly status: 'unallocatable'; readonly choice: UnallocatableChoice };

/** Two projections whose taxes and balances agree to the cent. */
export interface ExactLedgerComparison {
  readonly currencyMinorUnit: 0.01;
  readonly quantization: 'nearestCentHalfUp';
  readonly equality: 'exactMinorUnitByRequiredKey';
  readonly aggregateHorizon: LedgerHorizon;
  readonly allocatedHorizon: LedgerHorizon;
  readonly evaluatedTaxYears: readonly number[];
  readonly evaluatedAccountIds: readonly string[];
  readonly entries: readonly {
    readonly key: LedgerKey;
    readonly aggregateMinorUnits: number;
    readonly allocatedMinorUnits: number;
  }[];
}

export interface LedgerHorizon {
  readonly startYear: number;
  readonly endYear: number;
  readonly taxYears: readonly number[];
}

export type LedgerKey = { readonly taxYear: number } & (
  | { readonly kind: 'annualTaxTotal'; readonly field: 'tax' | 'penalties' }
  | { readonly kind: 'annualBalanceTotal'; readonly field: 'investableTotal' | 'netWorth' }
  | { readonly kind: 'accountEndingBalance'; readonly accountId: string }
  | {
      readonly kind: 'projectionEndingTotal';
      readonly field: 'endingInvestable' | 'endingNetWorth' | 'endingNondeductibleIraBasis';
    }
);

/** Proves that the named conversions are the winner's, to the cent. */
export interface AllocatedCandidateBinding {
  readonly winnerSource: 'candidate' | 'milp';
  readonly winnerCandidateId: string | null;
  readonly winnerCandidateLabel: string | null;
  readonly winnerConversions: readonly YearConversion[];
  readonly allocatedCandidateId: string;
  readonly allocatedActionIds: readonly string[];
  readonly exactLedgerComparison: ExactLedgerComparison;
}

/**
 * The result of rewriting a winner as conversions that name their accounts, before deciding whether
 * to publish them.
 */
export type PromotionRun =
  | {
      readonly status: 'notPromoted';
      readonly promotion: Exclude<PromotionAttempt, { status: 'promoted' }>;
    }
  | (PricedPromotion & { readonly status: 'notComparable'; readonly reason: ComparisonRefusal })
  | (PricedPromotion & { readonly status: 'repriced' })
  | (PricedPromotion & {
      readonly status: 'equivalent';
      readonly exactLedgerComparison: ExactLedgerComparison;
      readonly binding: AllocatedCandidateBinding | null;
    });

export interface PricedPromotion {
  readonly candidate: DecisionCandidate;
  readonly choice: PromotionChoice;
  readonly allocatedEvaluation: CandidateEvaluation;
}

export type ComparisonRefusal =
  | 'allocatedRankingNotComparable'
  | 'acaEvidenceNonActionable'
  | 'horizonMismatch'
  | 'aggregateProjectionNotComparable'
  | 'allocatedProjectionNotComparable';

/**
 * The outcome of rewriting a winner as conversions that name their accounts. Only `equivalent` and
 * `repriced` contain a schedule that can be applied.
 */
export type RetirementActionPromotion =
  | (PublishedSchedule & {
      readonly outcome: 'equivalent';
      readonly evidence: ExactLedgerComparison;
      readonly binding: AllocatedCandidateBinding | null;
    })
  | (PublishedSchedule & {
      readonly outcome: 'repriced';
      readonly aggregateConversions: readonly YearConversion[];
    })
  | {
      readonly outcome: 'repricedNotRecommended';
      readonly candidateId: string;
      readonly label: string;
      readonly allocatedRecommendationState: LedgerRecommendationState;
      readonly years: readonly PublishedPromotionYear[];
    }
  | {
      readonly outcome: 'notComparable';
      readonly reason: ComparisonRefusal;
      readonly allocatedRecommendationState: RecommendationState;
      readonly diagnostics: readonly string[];
    }
  | { readonly outcome: 'notPromoted'; readonly issues: readonly PromotionIssue[] };

interface PublishedSchedule {
  readonly candidateId: string;
  readonly label: string;
  readonly actionRequestIds: readonly string[];
  readonly planPatch: JsonRecord;
  readonly years: readonly PublishedPromotionYear[];
}

export type PublishedPromotionYear = Omit<PromotionYear, 'intents'>;
