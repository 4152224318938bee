import type { RetirementActionReadiness, YearConversion } from '../../decisions/candidate.ts';
import { executedConversions } from '../../decisions/conversionExecution.ts';
import { createDecisionContext } from '../../decisions/evaluateCandidate.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { SimulateOptions } from '../../projection/simulate/simulateOptions.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import { dedupeCandidates } from '../candidateEquivalence.ts';
import { evaluateIdentityCompleteLedgerSchedule } from '../ledgerValidation.ts';
import { keepsLivingStandard, livingStandardOf } from '../livingStandard.ts';
import { simpleRothConversionGenerator } from '../rothCandidates.ts';
import type {
  PromotionIssue,
  PromotionRun,
  PromotionYear,
  PublishedPromotionYear,
  RetirementActionPromotion,
} from '../types/promotion.ts';
import type { ExactLedgerValidation } from '../types/schedule.ts';
import type { RetirementActionReadinessVeto } from '../types/vetoes.ts';
import { runAggregateConversionPromotion } from './promoteSchedule.ts';
import { SOLVER_WINNER } from './promotionIntents.ts';

/** A schedule that the household can carry out, with the results of its own projection. */
export interface PublishedPromotion {
  readonly candidateId: string;
  readonly label: string;
  readonly conversions: readonly YearConversion[];
  readonly validation: ExactLedgerValidation;
  readonly result: ProjectionResult;
  readonly readiness: Extract<RetirementActionReadiness, { state: 'identityComplete' }>;
}

export interface PromotedWinner {
  readonly promotion: RetirementActionPromotion;
  /** Null where the winner stays withheld. */
  readonly published: PublishedPromotion | null;
}

/**
 * Rewrites a withheld winner as conversions that name people and accounts. They are published only
 * if all years could be calculated. In addition, their projection must equal the winner's, or they
 * must raise the estate by more than `publicationFloorDollars` and keep the living standard.
 */
export function promoteVetoedWinner(
  plan: Plan,
  baselineResult: ProjectionResult,
  simulateOptions: SimulateOptions,
  readinessVeto: RetirementActionReadinessVeto,
  publicationFloorDollars: number,
): PromotedWinner {
  const context = createDecisionContext(plan, simulateOptions, { result: baselineResult });
  const exploratoryCandidate = dedupeCandidates(
    simpleRothConversionGenerator.generate(context),
  ).find(({ id }) => id === readinessVeto.vetoedCandidateId);
  if (exploratoryCandidate === undefined) {
    const isSolvers = readinessVeto.vetoedWinnerSource === 'milp';
    return notPromoted(
      isSolvers
        ? { ...SOLVER_WINNER, field: 'readinessVeto.vetoedCandidateId' }
        : UNKNOWN_CANDIDATE,
    );
  }

  const run = runAggregateConversionPromotion({ context, readinessVeto, exploratoryCandidate });
  if (run.status === 'notPromoted') return notPromoted(...issuesOf(run));
  const { allocatedEvaluation, candidate } = run;
  if (run.status === 'notComparable') {
    const { recommendationState, diagnostics } = allocatedEvaluation;
    return withheld({
      outcome: 'notComparable',
      reason: run.reason,
      allocatedRecommendationState: recommendationState,
      diagnostics: [...diagnostics, ...blockingReasons(allocatedEvaluation.candidateResult)],
    });
  }
  const { id: candidateId, label, planPatch, retirementActionReadiness: readiness } = candidate;
  if (readiness?.state !== 'identityComplete' || planPatch === undefined) {
    return notPromoted(NAMELESS_CANDIDATE);
  }

  const result = allocatedEvaluation.candidateResult;
  const conversions = executedConversions(result);
  const validation = evaluateIdentityCompleteLedgerSchedule(
    plan,
    conversions,
    baselineResult,
    result,
  );
  if (validation.incompleteComputationYears) {
    return notPromoted(incompleteComputation(validation.incompleteComputationYears));
  }
  const years = run.choice.years.map(publishedYear);
  const schedule = {
    candidateId,
    label,
    actionRequestIds: [...readiness.actionRequestIds],
    planPatch,
    years,
  };
  const published = { candidateId, label, conversions, validation, result, readiness };
  if (run.status === 'equivalent') {
    const { exactLedgerComparison: evidence, binding } = run;
    return { promotion: { outcome: 'equivalent', ...schedule, evidence, binding }, published };
  }
  const { recommendationState, afterTaxEstateDelta } = validation;
  const isBetter =
    recommendationState === 'beneficial' &&
    afterTaxEstateDelta > publicationFloorDollars &&
    keepsLivingStandard(result, livingStandardOf(baselineResult));
  if (!isBetter) {
    return withheld({
      outcome: 'repricedNotRecommended',
      candidateId,
      label,
      allocatedRecommendationState: recommendationState,
      years,
    });
  }
  const aggregateConversions = readinessVeto.vetoedConversions.map((one) => ({ ...one }));
  return { promotion: { outcome: 'repriced', ...schedule, aggregateConversions }, published };
}

/**
 * The messages of requests that could not be carried out. The diagnostics of an evaluation contain
 * only their codes.
 */
function blockingReasons({ years }: ProjectionResult): string[] {
  const messages = years
    .flatMap(({ retirementActionPublication }) => retirementActionPublication?.records ?? [])
    .filter(({ readiness }) => readiness !== 'actionable')
    .flatMap(({ reasons }) => reasons.map(({ message }) => message));
  return [...new Set(messages)];
}

const withheld = (promotion: RetirementActionPromotion): PromotedWinner => ({
  promotion,
  published: null,
});

const notPromoted = (...issues: readonly PromotionIssue[]): PromotedWinner =>
  withheld({ outcome: 'notPromoted', issues });

function issuesOf({
  promotion,
}: Extract<PromotionRun, { status: 'notPromoted' }>): readonly PromotionIssue[] {
  const { issues } = promotion.status === 'unallocatable' ? promotion.choice : promotion.adaptation;
  return issues.map(({ kind, field, detail }) => ({ kind, field, detail }));
}

const publishedYear = ({ intents: _, ...year }: PromotionYear): PublishedPromotionYear => year;

const UNKNOWN_CANDIDATE: PromotionIssue = {
  kind: 'exploratoryCandidateMismatch',
  field: 'readinessVeto.vetoedCandidateId',
  detail:
    'The vetoed winner names no generator candidate this plan still produces, so the promoted requests have no provenance to take.',
};

const NAMELESS_CANDIDATE: PromotionIssue = {
  kind: 'promotedCandidateNotIdentityBearing',
  field: 'candidate.retirementActionReadiness',
  detail:
    'The promoted candidate reached the tournament without identity-complete readiness and an installing patch.',
};

const incompleteComputation = (years: readonly number[]): PromotionIssue => ({
  kind: 'incompleteAnnualComputation',
  field: 'allocatedEvaluation.candidateResult.years',
  detail: `Tax or HECM computation is incomplete in years ${years.join(', ')}; no exact comparison is published.`,
});
