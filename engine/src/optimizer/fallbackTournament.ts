import type { YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import type { ObjectivePolicyId } from '../decisions/objectivePolicies.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import type { RetirementActionPromotion } from './types/promotion.ts';
import type { TournamentCandidateRow, TournamentResult } from './types/tournament.ts';
import type { AcaActionabilityVeto, RetirementActionReadinessVeto } from './types/vetoes.ts';

type SearchFigures = Pick<TournamentResult, 'searchRefined' | 'searchSimulations'>;

/** The result if nothing can be recommended: the plan's present conversions, or none. */
export function fallbackTournament(
  plan: Plan,
  baselineResult: ProjectionResult,
  candidates: readonly TournamentCandidateRow[],
  policyId: ObjectivePolicyId,
  acaActionabilityVeto: AcaActionabilityVeto | null,
  retirementActionReadinessVeto: RetirementActionReadinessVeto | null = null,
  search: SearchFigures = { searchRefined: false, searchSimulations: 0 },
  retirementActionPromotion: RetirementActionPromotion | null = null,
): TournamentResult {
  const incompleteYears = [
    ...incompleteComputationYears(baselineResult),
    ...candidates.flatMap((row) => row.incompleteComputationYears ?? []),
  ];
  const incumbent = incumbentExecutedConversions(plan, baselineResult);
  return finalizedTournament({
    ...(incompleteYears.length > 0 && {
      incompleteComputationYears: [...new Set(incompleteYears)].sort((a, b) => a - b),
    }),
    policyId,
    candidates,
    winnerSource: incumbent ? 'incumbent' : 'none',
    winnerLabel: incumbent && INCUMBENT_LABELS[plan.strategies.rothConversion.mode],
    winnerConversions: incumbent ?? [],
    ...search,
    acaActionabilityVeto,
    retirementActionReadinessVeto,
    retirementActionPromotion,
  });
}

/**
 * What the plan converts now. Null if it has no conversion strategy, converts nothing, or has a
 * year that could not be fully calculated.
 */
export function incumbentExecutedConversions(
  { strategies }: Plan,
  baselineResult: ProjectionResult,
): YearConversion[] | null {
  if (strategies.rothConversion.mode === 'none') return null;
  if (incompleteComputationYears(baselineResult).length > 0) return null;
  const conversions = executedConversions(baselineResult);
  return conversions.length > 0 ? conversions : null;
}

const INCUMBENT_LABELS = {
  none: null,
  manual: 'Your own conversion schedule',
  optimized: 'Your optimized conversion schedule',
  fillToTarget: 'Your conversions up to a target',
};

const NOTHING_WON = {
  winnerCandidateId: null,
  winnerLabel: null,
  winnerConversions: [],
  winnerValidation: null,
  marginOverMilpDollars: 0,
  searchRefined: false,
  searchSimulations: 0,
  acaActionabilityVeto: null,
  retirementActionReadinessVeto: null,
  retirementActionPromotion: null,
};

type Outcome = Pick<TournamentResult, 'policyId' | 'candidates' | 'winnerSource'> &
  Partial<TournamentResult>;

/** Adds the defaults of all members that an outcome leaves out. */
export function finalizedTournament({
  incompleteComputationYears: incompleteYears,
  policyId,
  candidates,
  winnerSource,
  ...outcome
}: Outcome): TournamentResult {
  return {
    ...(incompleteYears && { incompleteComputationYears: incompleteYears }),
    policyId,
    candidates,
    winnerSource,
    ...NOTHING_WON,
    ...outcome,
  };
}
