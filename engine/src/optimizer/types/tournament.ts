import type { YearConversion } from '../../decisions/candidate.ts';
import type { CandidateEvaluation } from '../../decisions/evaluateCandidate.ts';
import type { ObjectivePolicy, ObjectivePolicyId } from '../../decisions/objectivePolicies.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import type { RetirementActionPromotion } from './promotion.ts';
import type { ExactLedgerValidation } from './schedule.ts';
import type { AcaActionabilityVeto, RetirementActionReadinessVeto } from './vetoes.ts';

export interface TournamentOptions {
  readonly search?: SearchBudget | false;
  /** Absent: the after-tax estate. */
  readonly policy?: ObjectivePolicy | undefined;
  /**
   * By how much a candidate must beat the solver's schedule. Not used if a wide search compares the
   * two.
   */
  readonly switchMarginDollars?: number;
}

export interface SearchBudget {
  readonly maxSimulations: number;
}

export interface TournamentCandidateRow {
  readonly id: string;
  readonly label: string;
  /** Absent where there are none. */
  readonly incompleteComputationYears?: readonly number[];
  readonly executedConversionTotal: number;
  readonly afterTaxEstateDelta: number;
  readonly lifetimeTaxDelta: number;
  readonly moneyLastsYearsDelta: number;
}

/** A candidate with the results of its projection. */
export interface RichCandidate {
  readonly evaluation: TournamentCandidateRow;
  readonly fullEvaluation: CandidateEvaluation;
  readonly conversions: readonly YearConversion[];
  readonly result: ProjectionResult;
}

/** Which conversions the household should make, and why no others. */
export interface TournamentResult {
  /**
   * Years that could not be fully calculated. Present only if there are any, and no new schedule
   * won.
   */
  readonly incompleteComputationYears?: readonly number[];
  readonly policyId: ObjectivePolicyId;
  readonly candidates: readonly TournamentCandidateRow[];
  /** `incumbent`: what the plan converts already. */
  readonly winnerSource: 'candidate' | 'milp' | 'incumbent' | 'none';
  readonly winnerCandidateId: string | null;
  readonly winnerLabel: string | null;
  readonly winnerConversions: readonly YearConversion[];
  /** Null for `incumbent` and `none`. */
  readonly winnerValidation: ExactLedgerValidation | null;
  readonly marginOverMilpDollars: number;
  readonly searchRefined: boolean;
  /** How many projections the search took. */
  readonly searchSimulations: number;
  readonly acaActionabilityVeto: AcaActionabilityVeto | null;
  readonly retirementActionReadinessVeto: RetirementActionReadinessVeto | null;
  readonly retirementActionPromotion: RetirementActionPromotion | null;
}
