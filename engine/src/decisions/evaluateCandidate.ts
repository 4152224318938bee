import { wholeDollars } from '../foundation/wholeDollars.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  DECISION_MATERIAL_SHORTFALL_DOLLARS,
  DECISION_MATERIAL_SHORTFALL_PCT,
  DECISION_MINIMUM_REQUESTED_CONVERSION_DOLLARS,
  DECISION_NEUTRAL_TOLERANCE_DOLLARS,
} from '../projection/constants.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { type ProjectionSummary, summarizeProjection } from '../projection/summary.ts';
import type { TaxCalculator } from '../tax/taxCalculator.ts';
import { type DecisionCandidate, planForCandidate } from './candidate.ts';
import { buildConversionExecution, type ConversionExecution } from './conversionExecution.ts';
import {
  candidateChangesRetirementActions,
  retirementActionExecutionDiagnostic,
  retirementActionReadinessDiagnostic,
} from './retirementActionChecks.ts';

/** The plan as it is and its projection, with which candidates are compared. */
export interface DecisionContext {
  readonly plan: Plan;
  readonly baselineResult: ProjectionResult;
  readonly baselineSummary: ProjectionSummary;
  readonly simulateOptions: SimulateOptions;
  /**
   * Needed if a candidate can change how the plan is taxed, such as by a move. Otherwise all
   * projections use the tax calculator of `simulateOptions`.
   */
  readonly taxCalculatorForPlan: ((plan: Plan) => TaxCalculator) | undefined;
}

export type RecommendationState = 'beneficial' | 'neutral' | 'rejected' | 'diagnostic';

/**
 * The effects of a candidate on the whole projection. Each delta is the candidate's figure less the
 * plan's.
 */
export interface CandidateEvaluation {
  readonly candidate: DecisionCandidate;
  readonly baselineSummary: ProjectionSummary;
  readonly candidateSummary: ProjectionSummary;
  readonly candidateResult: ProjectionResult;
  readonly deltas: {
    readonly endingAfterTaxEstate: number;
    readonly endingNetWorth: number;
    readonly lifetimeTax: number;
    readonly moneyLastsYears: number;
  };
  /** Null if the candidate has no `conversions`, or if they were not checked. */
  readonly conversionExecution: ConversionExecution | null;
  readonly traditionalDepletionYear: number | null;
  readonly diagnostics: readonly string[];
  readonly recommendationState: RecommendationState;
  /** Why `recommendationState` is `diagnostic`. If empty, the reason is in `diagnostics`. */
  readonly diagnosticCauses: readonly string[];
  readonly stochastic?: StochasticAttachment;
}

/** Monte Carlo results of a candidate and of the plan as it is, both on the same random markets. */
export interface StochasticAttachment {
  readonly candidate: StochasticMetrics;
  readonly baseline: StochasticMetrics;
  readonly deltas: Omit<StochasticMetrics, 'pathCount' | 'seed'>;
}

export interface StochasticMetrics {
  readonly pathCount: number;
  readonly seed: number;
  readonly successRate: number;
  readonly requiredFloorSuccessRate: number;
  readonly targetLifestyleSuccessRate: number;
  readonly p10EndingAfterTaxEstate: number;
  readonly medianEndingAfterTaxEstate: number;
  readonly expectedShortfallDollars: number;
  readonly averageTargetShortfallDollars: number;
}

export interface CandidateEvaluationOptions {
  readonly neutralToleranceDollars?: number;
  readonly minimumRequestedConversionDollars?: number;
  readonly materialConversionShortfallDollars?: number;
  readonly materialConversionShortfallPct?: number;
  /** A projection of the candidate, if one exists already. */
  readonly candidateResult?: ProjectionResult;
  /**
   * Whether a year whose ACA premium tax credit cannot be priced rules the candidate out, or is
   * only mentioned in `diagnostics`.
   */
  readonly nonActionableAca?: 'refuse' | 'disclose';
  /**
   * Skips the checks of retirement actions, which refuse changes that name no accounts. For
   * comparisons before the accounts are chosen.
   */
  readonly isAggregateCalculation?: boolean;
}

export function createDecisionContext(
  plan: Plan,
  simulateOptions: SimulateOptions,
  baseline: { readonly result?: ProjectionResult; readonly summary?: ProjectionSummary } = {},
  taxCalculatorForPlan?: (plan: Plan) => TaxCalculator,
): DecisionContext {
  const baselineResult = baseline.result ?? simulatePlan(plan, simulateOptions);
  return {
    plan,
    baselineResult,
    baselineSummary:
      baseline.summary ?? summarizeProjection(plan, baselineResult, { conversionFreeRun: null }),
    simulateOptions,
    taxCalculatorForPlan,
  };
}

/** Projects the plan with the change, and says what it is worth. */
export function evaluateCandidate(
  ctx: DecisionContext,
  candidate: DecisionCandidate,
  options: CandidateEvaluationOptions = {},
): CandidateEvaluation {
  const changed = planForCandidate(ctx.plan, candidate);
  if (!changed.ok) return invalidCandidateEvaluation(ctx, candidate, changed.error);
  const { plan } = changed;
  const { neutralToleranceDollars = DECISION_NEUTRAL_TOLERANCE_DOLLARS } = options;
  const taxCalculator = ctx.taxCalculatorForPlan?.(plan) ?? ctx.simulateOptions.taxCalculator;
  const candidateResult =
    options.candidateResult ?? simulatePlan(plan, { ...ctx.simulateOptions, taxCalculator });
  const candidateSummary = summarizeProjection(plan, candidateResult, { conversionFreeRun: null });
  const conversionExecution = candidate.conversions
    ? buildConversionExecution(candidate.conversions, candidateResult, {
        minimumRequestedConversionDollars: DECISION_MINIMUM_REQUESTED_CONVERSION_DOLLARS,
        materialConversionShortfallDollars: DECISION_MATERIAL_SHORTFALL_DOLLARS,
        materialConversionShortfallPct: DECISION_MATERIAL_SHORTFALL_PCT,
        ...options,
      })
    : null;
  const { baselineSummary, baselineResult } = ctx;
  const deltas = {
    endingAfterTaxEstate:
      candidateSummary.endingAfterTaxEstate - baselineSummary.endingAfterTaxEstate,
    endingNetWorth: candidateSummary.endingNetWorth - baselineSummary.endingNetWorth,
    lifetimeTax:
      candidateSummary.lifetimeTaxesAndPenalties - baselineSummary.lifetimeTaxesAndPenalties,
    moneyLastsYears: lastFundedYear(candidateResult) - lastFundedYear(baselineResult),
  };
  const findings = findingsOf(ctx, candidate, candidateResult, conversionExecution, options);
  const recommendationState =
    findings.causes.length > 0
      ? 'diagnostic'
      : classifyRecommendationState({
          afterTaxEstateDelta: deltas.endingAfterTaxEstate,
          conversionExecution,
          neutralToleranceDollars,
        });
  const isUnexecuted = recommendationState === 'diagnostic' && findings.causes.length === 0;
  return {
    candidate,
    baselineSummary,
    candidateSummary,
    candidateResult,
    deltas,
    conversionExecution,
    traditionalDepletionYear: findTraditionalDepletionYear(
      plan,
      candidateResult,
      neutralToleranceDollars,
    ),
    diagnostics: findings.diagnostics,
    recommendationState,
    diagnosticCauses:
      isUnexecuted && conversionExecution
        ? [unexecutedYear(conversionExecution) ?? unexecutedTotal(conversionExecution)]
        : findings.causes,
  };
}

export function classifyRecommendationState({
  afterTaxEstateDelta,
  conversionExecution,
  neutralToleranceDollars,
}: {
  readonly afterTaxEstateDelta: number;
  readonly conversionExecution: ConversionExecution | null;
  readonly neutralToleranceDollars: number;
}): RecommendationState {
  // A larger estate is a gain, even if the schedule was not carried out in full.
  if (afterTaxEstateDelta > neutralToleranceDollars) return 'beneficial';
  if (conversionExecution?.materialTotalShortfall) return 'diagnostic';
  return afterTaxEstateDelta < -neutralToleranceDollars ? 'rejected' : 'neutral';
}

export function invalidCandidateEvaluation(
  { baselineSummary, baselineResult }: DecisionContext,
  candidate: DecisionCandidate,
  error: string,
): CandidateEvaluation {
  return {
    candidate,
    baselineSummary,
    candidateSummary: baselineSummary,
    candidateResult: baselineResult,
    deltas: { endingAfterTaxEstate: 0, endingNetWorth: 0, lifetimeTax: 0, moneyLastsYears: 0 },
    conversionExecution: null,
    traditionalDepletionYear: null,
    diagnostics: [error],
    recommendationState: 'diagnostic',
    diagnosticCauses: [error],
  };
}

/** The first year that ends without money in the household's own pre-tax accounts. */
export function findTraditionalDepletionYear(
  { accounts }: Plan,
  { years }: ProjectionResult,
  toleranceDollars: number,
): number | null {
  const ids = accounts
    .filter((account) => account.type === 'traditional' && account.inherited === undefined)
    .map(({ id }) => id);
  if (ids.length === 0) return null;
  const empty = years.find(
    ({ balances }) => ids.reduce((sum, id) => sum + (balances[id] ?? 0), 0) <= toleranceDollars,
  );
  return empty?.year ?? null;
}

function findingsOf(
  { plan, baselineResult }: DecisionContext,
  candidate: DecisionCandidate,
  result: ProjectionResult,
  conversions: ConversionExecution | null,
  { nonActionableAca = 'refuse', isAggregateCalculation = false }: CandidateEvaluationOptions,
): { readonly diagnostics: string[]; readonly causes: string[] } {
  const diagnostics: string[] = [];
  const causes: string[] = [];
  const unexecuted = conversions && unexecutedYear(conversions);
  if (unexecuted) diagnostics.push(unexecuted);
  const yearsLost = lastFundedYear(baselineResult) - lastFundedYear(result);
  if (yearsLost > 0) diagnostics.push(`Money lasts ${yearsLost} year(s) less than the baseline.`);
  if (result.depletionYear !== null && baselineResult.depletionYear === null) {
    diagnostics.push(`Introduces portfolio depletion in ${result.depletionYear}.`);
  }
  const unpriced = unpricedCreditYears(result);
  if (nonActionableAca === 'disclose') {
    if (unpriced !== '') {
      diagnostics.push(
        `ACA premium tax credit is not priced in the candidate for ${unpriced}; the ledger budgets the full Marketplace premium in those years.`,
      );
    }
  } else {
    const unpricedBefore = unpricedCreditYears(baselineResult);
    if (unpricedBefore !== '') {
      causes.push(
        `ACA evidence from the full projection is non-actionable in the baseline for ${unpricedBefore}; no candidate can be applied as executable.`,
      );
    }
    if (unpriced !== '') {
      causes.push(
        `ACA evidence from the full projection is non-actionable in the candidate for ${unpriced}; this candidate cannot be applied as executable.`,
      );
    }
  }
  const action = isAggregateCalculation ? null : retirementActionFinding(plan, candidate, result);
  if (action !== null) causes.push(action);
  return { diagnostics: [...diagnostics, ...causes], causes };
}

function retirementActionFinding(
  plan: Plan,
  candidate: DecisionCandidate,
  result: ProjectionResult,
): string | null {
  const readiness = retirementActionReadinessDiagnostic(candidate, plan);
  if (readiness !== null || !candidateChangesRetirementActions(candidate, plan)) return readiness;
  return retirementActionExecutionDiagnostic(candidate, result, plan);
}

const unpricedCreditYears = ({ years }: ProjectionResult): string =>
  years
    .filter(({ aca }) => aca?.readiness === 'nonActionable')
    .map(({ year }) => year)
    .join(', ');

function unexecutedYear(conversions: ConversionExecution): string | null {
  const { firstMateriallyUnexecutedYear: year, requestedTotal, executedTotal } = conversions;
  if (year === null) return null;
  return `Your plan could not execute the requested conversion in ${year}: requested ${wholeDollars(requestedTotal)} in total, executed ${wholeDollars(executedTotal)}.`;
}

const unexecutedTotal = ({ requestedTotal, executedTotal }: ConversionExecution): string =>
  `The requested conversion schedule was materially unexecuted: requested ${wholeDollars(requestedTotal)} in total, executed ${wholeDollars(executedTotal)}.`;
