/*
 * Types the messages between the window and a planner worker. A question names its channel, and on
 * the `monteCarlo` channel a `kind` picks the calculation as well. Replies are told apart by
 * `type`, which also fixes the type of their result. The final replies are derived from the map in
 * `PlannerAnswers`, so a new answer is added there and the union follows.
 */
import type { Plan } from '#engine/model/planSchema.ts';
import type { MarketModelConfig } from '#engine/montecarlo/createMarketModel.ts';
import type { FrontierRequest, StochasticFrontiers } from '#engine/montecarlo/frontiers.ts';
import type { MonteCarloRunOptions } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import type {
  GuardrailRequest,
  RiskBasedGuardrailSolution,
} from '#engine/montecarlo/riskBasedGuardrails.ts';
import type {
  HistoricalStressSuitesView,
  HistoricalSuitesRequest,
} from '#engine/montecarlo/stressSuites.ts';
import type {
  ScenarioComparisonOptions,
  ScenarioPlanComparison,
  StochasticComparisonOptions,
} from '#engine/projection/compare/compareScenarioPlans.ts';
import type { EngineRefusal } from '#engine/projection/compare/engineRefusal.ts';
import type { SpendingSolveAnswer, SpendingSolveRequest } from './spendingSolve.ts';

/** What the window asks of a planner worker: one question, to which it is made. */
export type PlannerWorkerMessage =
  | { readonly channel: 'monteCarlo'; readonly request: MonteCarloWorkerRequest }
  | { readonly channel: 'spendingSolve'; readonly request: SpendingSolveRequest }
  | { readonly channel: 'scenarioComparison'; readonly request: ScenarioComparisonRequest };

/**
 * Each request is joined with a literal `kind`, so a check of `kind` narrows to the matching
 * request. The literals must stay distinct for that.
 */
export type MonteCarloWorkerRequest =
  | (PathsRequest & { readonly kind: 'monteCarlo' })
  | (FrontierRequest & { readonly kind: 'frontiers' })
  | (HistoricalSuitesRequest & { readonly kind: 'historicalSuites' })
  | (GuardrailRequest & { readonly kind: 'riskBasedGuardrails' });

/** A slice of a run that several workers share. */
export interface PathsRequest
  extends Omit<MonteCarloRunOptions, 'taxCalculator' | 'model' | 'onPathDone'> {
  readonly plan: Plan;
  /**
   * Settings take the place of the run options' own `model`.
   */
  readonly model: MarketModelConfig;
  /** After how many paths the window hears of them. */
  readonly progressEvery: number;
}

export interface ScenarioComparisonRequest
  extends Pick<ScenarioComparisonOptions, 'startYear' | 'spendingCapacity'> {
  readonly baseline: Plan;
  readonly proposal: Plan;
  /**
   * `onProgress` is left out because a function cannot be cloned into a message.
   */
  readonly stochastic?: Omit<StochasticComparisonOptions, 'onProgress'>;
}

/** Any number of times "progress", and then one of the others. */
export type PlannerWorkerReply =
  | { readonly type: 'progress'; readonly completed: number }
  | FinalReply
  | { readonly type: 'error'; readonly message: string; readonly refusal?: EngineRefusal };

/** What answers each question. */
export interface PlannerAnswers {
  readonly done: MonteCarloRun;
  readonly frontiersDone: StochasticFrontiers;
  readonly historicalSuitesDone: HistoricalStressSuitesView;
  readonly riskBasedDone: RiskBasedGuardrailSolution;
  readonly spendingSolveDone: SpendingSolveAnswer;
  readonly scenarioComparisonDone: ScenarioPlanComparison;
}

/**
 * Turns each entry of the map into a reply, then indexes by all the keys to get a union. The entry
 * `spendingSolveDone`, for example, becomes `{ type: 'spendingSolveDone', result:
 * SpendingSolveAnswer }`.
 */
export type FinalReply = {
  [Type in keyof PlannerAnswers]: { readonly type: Type; readonly result: PlannerAnswers[Type] };
}[keyof PlannerAnswers];
