import type { ObjectivePolicy, ObjectivePolicyId } from '../../decisions/objectivePolicies.ts';
import type { ClaimAge, IncomeStream } from '../../model/incomes.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { SimulateOptions } from '../../projection/simulate/simulateOptions.ts';
import type { OptimizerInput, SolverOptions } from './input.ts';
import type { OptimizerSchedule, PostProcessedSchedule } from './schedule.ts';
import type { SearchBudget, TournamentResult } from './tournament.ts';
import type { RetirementActionReadinessVeto } from './vetoes.ts';

export interface OptimizeRequest {
  readonly plan: Plan;
  readonly startYear: number;
  /** Absent: the after-tax estate. */
  readonly objectivePolicyId?: ObjectivePolicyId;
  /** Whether Social Security may begin at another age. */
  readonly coOptimizeClaimAge?: boolean;
  /** What heirs pay on pre-tax money in the solver's model, in percent. Absent: the plan's rate. */
  readonly liquidationRatePct?: number;
  readonly timeLimitSec?: number;
  /** 0: no search. */
  readonly searchSimulationBudget?: number;
  /** How often the model is solved at most for the same claim ages. */
  readonly convergenceIterations?: number;
}

/** Contains no projections, which would be slow to pass from one thread to another. */
export interface OptimizeResult {
  readonly schedule: OptimizerSchedule;
  /** Null where the solver converts nothing. */
  readonly postProcessed: PostProcessingSummary | null;
  readonly tournament: TrimmedTournament;
  readonly convergence: ConvergenceDiagnostics;
  /** Null if the request did not ask for `coOptimizeClaimAge`. */
  readonly claimAge: ClaimAgeSearch | null;
}

export interface PostProcessingSummary
  extends Omit<PostProcessedSchedule, 'rawResult' | 'cleanedResult'> {
  readonly cleanedExecutionByYear: readonly {
    readonly year: number;
    readonly rothConversion: number;
  }[];
}

export type TrimmedTournament = Omit<TournamentResult, 'retirementActionReadinessVeto'> & {
  readonly retirementActionReadinessVeto: Omit<
    RetirementActionReadinessVeto,
    'vetoedResult'
  > | null;
};

export interface OptimizePlanOptions
  extends Pick<SimulateOptions, 'startYear' | 'taxCalculator'>,
    OptimizerInputOptions {
  readonly search: SearchBudget | false;
  readonly convergence: ConvergenceSettings | false;
  readonly policy?: ObjectivePolicy | undefined;
}

export interface OptimizerInputOptions
  extends Pick<SimulateOptions, 'startYear' | 'taxCalculator'> {
  readonly liquidationRatePct?: number | undefined;
  readonly solver?: SolverOptions;
}

/**
 * When to stop solving the model again, and how far each step may go. `maxIterations` includes the
 * first time.
 */
export interface ConvergenceSettings {
  readonly maxIterations: number;
  readonly scheduleToleranceDollars?: number;
  readonly objectiveToleranceDollars?: number;
  /** Which part of each step is taken, from 0 to 1. */
  readonly dampingFactor?: number;
  readonly maxYearStepDollars?: number;
}

export type ConvergenceDiagnostics =
  | { readonly enabled: false }
  | {
      readonly enabled: true;
      readonly iterations: number;
      readonly converged: boolean;
      readonly estateGainOverFirstSolveDollars: number;
      readonly finalMaxYearMoveDollars: number;
      /**
       * Which schedule was kept. Absent if solving again brought none that is as good as the first.
       */
      readonly keptSchedule?: 'first-solve' | 'converged';
    };

export interface PlanOptimization {
  readonly schedule: OptimizerSchedule;
  readonly input: OptimizerInput;
  readonly postProcessed: PostProcessedSchedule | null;
  readonly tournament: TournamentResult;
  readonly convergence: ConvergenceDiagnostics;
}

/**
 * The outcome of a search for better claim ages. The estates are those after the best conversions.
 */
export interface ClaimAgeSearch {
  /** Years that could not be fully calculated with the current claim ages. Absent if none. */
  readonly incompleteComputationYears?: readonly number[];
  readonly enabled: true;
  readonly outcome: 'no-claims' | 'already-claimed' | 'aca-unpriced' | 'no-age-left' | 'searched';
  readonly unpricedAca: readonly { readonly year: number; readonly reasons: readonly string[] }[];
  readonly alreadyClaimed: readonly {
    readonly personId: string;
    readonly streamId: string;
    readonly claimAge: ClaimAge;
    readonly claimYear: number;
  }[];
  /** Includes the current claim ages. */
  readonly combinationsEvaluated: number;
  readonly winningClaimLabel: string | null;
  readonly winningClaimPatch: { readonly incomes: readonly IncomeStream[] } | null;
  readonly jointExactEstate: number;
  readonly currentClaimExactEstate: number;
  readonly claimChangeEstateGain: number;
  readonly estateYear: number;
}
