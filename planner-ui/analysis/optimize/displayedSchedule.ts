import type { YearConversion } from '#engine/decisions/candidate.ts';
import type {
  OptimizeResult,
  PostProcessingSummary,
  TrimmedTournament,
} from '#engine/optimizer/types/answer.ts';

// The functions in this file decide what the optimizer's page shows of a schedule. A `tournament`
// of null stands for no result.

type Schedule = readonly YearConversion[];

/** Returns the conversions that applying the recommendation would put into the plan. */
export function actionableTournamentConversions(tournament: TrimmedTournament | null): Schedule {
  const isApplicable =
    tournament?.winnerSource === 'candidate' || tournament?.winnerSource === 'milp';
  return isApplicable ? tournament.winnerConversions : [];
}

/**
 * Returns the conversions that can be applied, or those of the best schedule if it does not name
 * its accounts.
 */
export function displayedCleanedConversions(tournament: TrimmedTournament | null): Schedule {
  const vetoed = tournament?.retirementActionReadinessVeto?.vetoedConversions ?? [];
  return vetoed.length > 0 ? vetoed : actionableTournamentConversions(tournament);
}

export const positiveConversionCount = (conversions: Schedule): number =>
  conversions.filter(({ amount }) => amount > 0).length;

/**
 * Whether the amounts shown are those that a projection carried out, not those that were asked for.
 */
export function displayedScheduleAlreadyExecuted(tournament: TrimmedTournament | null): boolean {
  if (!tournament) return false;
  const { winnerSource, searchRefined, retirementActionReadinessVeto: veto } = tournament;
  return [winnerSource, veto?.vetoedWinnerSource].some(
    (source) => source === 'candidate' || (source === 'milp' && searchRefined),
  );
}

interface OptimizeChartRow {
  readonly year: number;
  readonly requested: number;
  readonly cleaned: number;
  readonly executed: number;
}

/** Returns a row for each year of the solver's or the displayed schedule, in whole dollars. */
export function buildOptimizeChartRows({
  schedule,
  recommendedConversions,
  postProcessed,
  displayedScheduleAlreadyExecuted: isExecuted,
}: {
  readonly schedule: Pick<OptimizeResult['schedule'], 'conversions'> | null;
  readonly recommendedConversions: Schedule;
  readonly postProcessed: Pick<PostProcessingSummary, 'cleanedExecutionByYear'> | null;
  readonly displayedScheduleAlreadyExecuted: boolean;
}): OptimizeChartRow[] {
  const requested = amountByYear(schedule?.conversions ?? []);
  const cleaned = amountByYear(recommendedConversions);
  const executed = isExecuted
    ? cleaned
    : amountByYear(
        (postProcessed?.cleanedExecutionByYear ?? []).map(({ year, rothConversion }) => ({
          year,
          amount: rothConversion,
        })),
      );
  const years = new Set([...requested.keys(), ...cleaned.keys()]);
  const wholeDollars = (amounts: ReadonlyMap<number, number>, year: number) =>
    Math.round(amounts.get(year) ?? 0);
  return [...years]
    .sort((a, b) => a - b)
    .map((year) => ({
      year,
      requested: wholeDollars(requested, year),
      cleaned: wholeDollars(cleaned, year),
      executed: wholeDollars(executed, year),
    }));
}

/** If a year occurs twice, its last amount counts. */
const amountByYear = (conversions: Schedule): ReadonlyMap<number, number> =>
  new Map(conversions.map(({ year, amount }) => [year, amount]));

export const shouldShowRecommendedScheduleBars = (
  candidateWins: boolean,
  hasExecutionMismatch: boolean,
): boolean => candidateWins || hasExecutionMismatch;

/** A `successRate` of null means that the rate is not known yet. */
export function monteCarloSuccessValue(
  hasRecommendationPlan: boolean,
  successRate: number | null,
): string {
  if (!hasRecommendationPlan) return 'Unavailable';
  return successRate === null ? '…' : `${Math.round(successRate * 100)}%`;
}
