import type { Plan } from '../../model/planSchema.ts';
import { yearsConvertedByName } from '../../model/strategies.ts';
import { allocationOf } from '../ownerSplit.ts';
import type {
  PromotionChoice,
  PromotionIssue,
  PromotionYear,
  UnallocatableChoice,
} from '../types/promotion.ts';
import type { RetirementActionReadinessVeto } from '../types/vetoes.ts';
import { promoteOneYear } from './promotedYear.ts';

/**
 * Divides a household's conversions among the owners: each converts from their own accounts into
 * their own Roth IRA, as much as the projection asked of them.
 */
export function chooseAggregateConversionPromotionIntents(
  plan: Plan,
  { vetoedCandidateId, vetoedConversions, vetoedResult }: RetirementActionReadinessVeto,
): PromotionChoice {
  if (vetoedCandidateId === null) return unallocatable([], SOLVER_WINNER);
  // A year for which the plan already names conversions gets no others.
  const named = yearsConvertedByName(plan.strategies);
  const years: PromotionYear[] = [];
  const issues: PromotionIssue[] = [];
  for (const { year } of vetoedConversions) {
    if (named.has(year)) continue;
    const projected = vetoedResult.years.find((row) => row.year === year);
    const allocation = projected && allocationOf(projected);
    if (!allocation) issues.push(missingAllocation(year));
    else years.push(promoteOneYear(plan, projected, allocation, vetoedCandidateId));
  }
  if (issues.length > 0) return unallocatable([], ...issues);
  if (years.length === 0) return unallocatable([], EMPTY_SCHEDULE);
  const intents = years.flatMap((year) => year.intents);
  return intents.length > 0
    ? { status: 'chosen', intents, years }
    : unallocatable(years, NO_LAWFUL_CONVERSION);
}

const unallocatable = (
  years: readonly PromotionYear[],
  ...issues: readonly PromotionIssue[]
): UnallocatableChoice => ({ status: 'unallocatable', years, issues });

export const SOLVER_WINNER: PromotionIssue = {
  kind: 'milpWinnerNotPromotable',
  field: 'winner.source',
  detail:
    'A solver winner needs optimizer provenance whose source ID is the allocated candidate’s own ID, which no adapter-minted request can carry.',
};

const EMPTY_SCHEDULE: PromotionIssue = {
  kind: 'emptyWinnerSchedule',
  field: 'winner.conversions',
  detail: 'There is no positive conversion year to promote.',
};

const NO_LAWFUL_CONVERSION: PromotionIssue = {
  kind: 'noLawfulConversion',
  field: 'winner.conversions',
  detail:
    'No scheduled year could name a lawful owner, source and destination, so there is nothing to promote.',
};

const missingAllocation = (year: number): PromotionIssue => ({
  kind: 'missingYearBalances',
  field: `readinessVeto.vetoedResult.years[year=${year}]`,
  detail: `The vetoed projection converted in ${year} but published no aggregate allocation for it at all — neither the balances its policy weighted owners by nor the household amount that policy was asked for. The executed total is not a substitute for the second: it is what survived the trim.`,
});
