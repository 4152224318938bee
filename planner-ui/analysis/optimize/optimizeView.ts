import { withOptimizedConversions, type YearConversion } from '#engine/decisions/candidate.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { OptimizeRequest, OptimizeResult } from '#engine/optimizer/types/answer.ts';
import type { RetirementActionPromotion } from '#engine/optimizer/types/promotion.ts';
import type { ExactLedgerValidation } from '#engine/optimizer/types/schedule.ts';
import { planWithWinningClaim } from './applyRecommendation.ts';
import {
  actionableTournamentConversions,
  buildOptimizeChartRows,
  displayedCleanedConversions,
  displayedScheduleAlreadyExecuted,
  positiveConversionCount,
  shouldShowRecommendedScheduleBars,
} from './displayedSchedule.ts';
import {
  type PromotedSchedule,
  type PublishedPromotion,
  readPromotedSchedule,
} from './promotedSchedule.ts';

/** An answer of the optimizer, with what it was asked. */
export interface OptimizeAnswer extends OptimizeResult {
  readonly request: OptimizeRequest;
}

export type WithheldPromotion = Exclude<RetirementActionPromotion, PublishedPromotion>;

/** An answer of the optimizer, prepared for the page. Later edits of the plan do not change it. */
export interface OptimizeView extends OptimizeAnswer {
  /** The conversions that applying the recommendation would put into the plan. */
  readonly recommendedConversions: readonly YearConversion[];
  /**
   * Like `recommendedConversions`, but also those of the best schedule if it does not name its
   * accounts.
   */
  readonly displayedConversions: readonly YearConversion[];
  readonly displayedConversionCount: number;
  readonly published: PublishedPromotion | null;
  readonly withheld: WithheldPromotion | null;
  readonly promotedPlan: PromotedSchedule | null;
  /**
   * The plan with the recommendation applied. Null if there is nothing to apply, or if
   * `promotedPlan` is unreadable.
   */
  readonly optimizedPlan: Plan | null;
  readonly incumbentHolds: boolean;
  /** The figures of the displayed schedule, or of the solver's if none is displayed. */
  readonly validation: ExactLedgerValidation | null;
  readonly scheduleApplyAvailable: boolean;
  readonly claimOnlyApplyIsAvailable: boolean;
  /**
   * Whether the solver found no feasible schedule, and there are no other conversions to show or to
   * keep.
   */
  readonly noRecommendation: boolean;
  readonly recommendationReportIsAvailable: boolean;
  readonly incompleteTaxYears: readonly number[];
  readonly chartRows: ReturnType<typeof buildOptimizeChartRows>;
  readonly showRecommendedBars: boolean;
}

export function optimizeView(answer: OptimizeAnswer): OptimizeView {
  const { request, schedule, postProcessed, tournament, claimAge } = answer;
  const { winnerSource, retirementActionReadinessVeto: veto } = tournament;
  const candidateWins = winnerSource === 'candidate';
  const incumbentHolds = winnerSource === 'incumbent' && veto === null;
  const recommendedConversions = actionableTournamentConversions(tournament);
  const displayedConversions = displayedCleanedConversions(tournament);
  const displayedConversionCount = positiveConversionCount(displayedConversions);
  const validation = presentationValidation(answer);

  const planForRecommendation = planWithWinningClaim(request.plan, claimAge);
  const promotion = tournament.retirementActionPromotion;
  const published = promotion && isPublished(promotion) ? promotion : null;
  const withheld = promotion && !isPublished(promotion) ? promotion : null;
  const promotedPlan = published && readPromotedSchedule(planForRecommendation, published);

  const hasClaimChange = Boolean(claimAge?.winningClaimPatch);
  const keepsConversions = incumbentHolds || displayedConversionCount === 0;
  const isBlocked =
    withheld !== null ||
    promotedPlan?.status === 'unreadable' ||
    (!candidateWins && isSolverBlocked(answer, validation));
  const scheduleApplyAvailable = recommendedConversions.length > 0 && !isBlocked;
  const claimOnlyApplyIsAvailable = hasClaimChange && !scheduleApplyAvailable && keepsConversions;
  const noRecommendation =
    !incumbentHolds && schedule.status === 'infeasible' && !candidateWins && veto === null;
  const hasExecutionMismatch =
    !candidateWins &&
    (validation?.recommendationState === 'identityIncomplete' ||
      (postProcessed?.adjustments.length ?? 0) > 0 ||
      (validation?.firstMateriallyUnexecutedYear ?? null) !== null);
  return {
    ...answer,
    recommendedConversions,
    displayedConversions,
    displayedConversionCount,
    published,
    withheld,
    promotedPlan,
    optimizedPlan: recommendedPlan(),
    incumbentHolds,
    validation,
    scheduleApplyAvailable,
    claimOnlyApplyIsAvailable,
    noRecommendation,
    recommendationReportIsAvailable:
      !noRecommendation && (!hasClaimChange || scheduleApplyAvailable || claimOnlyApplyIsAvailable),
    incompleteTaxYears: distinctYears([
      ...(tournament.incompleteComputationYears ?? []),
      ...(validation?.incompleteComputationYears ?? []),
    ]),
    chartRows: buildOptimizeChartRows({
      schedule,
      recommendedConversions: displayedConversions,
      postProcessed,
      displayedScheduleAlreadyExecuted: displayedScheduleAlreadyExecuted(tournament),
    }),
    showRecommendedBars:
      displayedConversionCount > 0 &&
      shouldShowRecommendedScheduleBars(candidateWins, hasExecutionMismatch),
  };

  function recommendedPlan(): Plan | null {
    if (promotedPlan) return promotedPlan.status === 'read' ? promotedPlan.plan : null;
    if (recommendedConversions.length > 0) {
      return withOptimizedConversions(planForRecommendation, recommendedConversions);
    }
    return hasClaimChange && keepsConversions ? planForRecommendation : null;
  }
}

const isPublished = (promotion: RetirementActionPromotion): promotion is PublishedPromotion =>
  promotion.outcome === 'equivalent' || promotion.outcome === 'repriced';

/**
 * Returns the figures to show. Their `recommendationState` says whether the schedule behind them
 * may be recommended.
 */
function presentationValidation({
  tournament,
  postProcessed,
}: OptimizeAnswer): ExactLedgerValidation | null {
  const { winnerSource, winnerValidation, retirementActionReadinessVeto: veto } = tournament;
  if (winnerSource === 'candidate') return winnerValidation;
  return veto
    ? { ...veto.vetoedValidation, recommendationState: veto.reason }
    : (postProcessed?.cleanedValidation ?? null);
}

function isSolverBlocked(
  { postProcessed }: OptimizeAnswer,
  validation: ExactLedgerValidation | null,
): boolean {
  const state = validation?.recommendationState ?? 'neutral';
  return (
    state === 'rejected' ||
    state === 'unexecutable' ||
    state === 'identityIncomplete' ||
    postProcessed?.recommendationSchedule === 'none'
  );
}

const distinctYears = (years: readonly number[]): readonly number[] =>
  [...new Set(years)].sort((a, b) => a - b);
