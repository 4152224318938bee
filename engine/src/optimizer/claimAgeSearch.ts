/*
 * Optimizes the conversions under the plan's own claim ages first, then repeats this for the plan
 * under other claim ages and keeps the best estate. A decision context of the unchanged plan is
 * shared by all steps: it supplies the living standard to be kept, the years with an unpriced
 * credit and the year of the estate. At the end, `againstCurrentPlan` restates the chosen
 * tournament against that same plan, and a report on the claim ages is added to the answer.
 */
import { compareScalars } from '../compare/figures.ts';
import { createDecisionContext } from '../decisions/evaluateCandidate.ts';
import { unpricedAcaYears } from '../decisions/unpricedCredit.ts';
import type { SocialSecurityIncome } from '../model/incomes.ts';
import type { Plan } from '../model/planSchema.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { summarizeProjection } from '../projection/summary.ts';
import { applyScenarioPatch } from '../scenarios/applyScenario.ts';
import { claimYearOf, isClaimAlreadyMade } from '../socialSecurity/openClaimAges.ts';
import { againstCurrentPlan } from './againstCurrentPlan.ts';
import { MAX_CLAIMS, socialSecurityClaimGenerator } from './claimAgeCandidates.ts';
import { DEFAULT_CLAIM_SEARCH_BUDGET, DEFAULT_CLAIM_SWITCH_MARGIN_DOLLARS } from './constants.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import { keepsLivingStandard, livingStandardOf } from './livingStandard.ts';
import { optimizePlan } from './optimizePlan.ts';
import type { ClaimAgeSearch, OptimizePlanOptions, PlanOptimization } from './types/answer.ts';
import type { TournamentResult } from './types/tournament.ts';

export interface ClaimAgeOptimization extends PlanOptimization {
  /** The plan with the best claim ages, for which the conversions were found. */
  readonly optimizedPlan: Plan;
  readonly claimAge: ClaimAgeSearch;
}

/**
 * Finds the best conversions of a plan. Unless there is a `searchRefusal`, also tries the claim
 * ages of `socialSecurityClaimGenerator`. They win only if they raise the estate by more than
 * `DEFAULT_CLAIM_SWITCH_MARGIN_DOLLARS`.
 */
export async function optimizePlanCoOptimizingClaimAge(
  plan: Plan,
  options: OptimizePlanOptions,
): Promise<ClaimAgeOptimization> {
  const { startYear, taxCalculator } = options;
  const simulateOptions = { startYear, taxCalculator };
  // This runs even if the search is refused, because its result is the answer when no other claim
  // age wins, and its estate is the mark that others must beat.
  const optimization = await optimizePlan(plan, options);
  const current = winnerExactEstate(plan, optimization.tournament, simulateOptions);
  const context = createDecisionContext(plan, simulateOptions);

  // The filter and limit match those of `socialSecurityClaimGenerator`, so the refusal is decided
  // on the same claims that would be tried.
  const claims = plan.incomes
    .filter((income) => income.type === 'socialSecurity')
    .slice(0, MAX_CLAIMS);
  const alreadyClaimed = claims.flatMap((claim) => claimAlreadyMade(plan, claim, startYear));
  const unpricedAca = unpricedAcaYears(context.baselineResult);
  const refusal = searchRefusal(claims.length, alreadyClaimed.length, unpricedAca.length);
  const candidates = refusal === null ? socialSecurityClaimGenerator.generate(context) : [];

  const standard = livingStandardOf(context.baselineResult);
  let best: OptimizedClaims = { optimization, plan, estate: current.estate, label: null };
  // The plan's own claim ages count as the first combination. Candidates skipped below do not
  // count.
  let combinationsEvaluated = 1;
  for (const { label, planPatch } of candidates) {
    const changed = planPatch && applyScenarioPatch(plan, planPatch);
    if (!changed?.ok) continue;
    // Checked on a plain simulation, before the whole optimizer run that a candidate costs. A
    // claim age that lowers the living standard is dropped, however large an estate it might
    // leave.
    if (!keepsLivingStandard(simulatePlan(changed.plan, simulateOptions), standard)) continue;
    const optimized = await optimizePlan(changed.plan, shorterSearch(options));
    const { estate, ...winner } = winnerExactEstate(
      changed.plan,
      optimized.tournament,
      simulateOptions,
    );
    combinationsEvaluated += 1;
    // An estate from a result with incomplete computation years is not compared, nor is one whose
    // tournament has a readiness veto. If the plan's own result is incomplete, no candidate can
    // win.
    const isComparable =
      current.incompleteComputationYears.length === 0 &&
      winner.incompleteComputationYears.length === 0 &&
      optimized.tournament.retirementActionReadinessVeto === null;
    // The margin is measured from the plan's own estate, not from the best so far. With a margin
    // of, say, 1,000 and an own estate of 500,000, an estate of 500,900 is passed over, 501,500
    // wins, and a later 501,600 replaces it by a lead of just 100. On a tie the earlier candidate
    // stays.
    const isWorthChanging = estate > current.estate + DEFAULT_CLAIM_SWITCH_MARGIN_DOLLARS;
    if (isComparable && isWorthChanging && estate > best.estate) {
      best = { optimization: optimized, plan: changed.plan, estate, label };
    }
  }
  // `tournament` has to follow the spread, so that the restated figures replace the original ones.
  // An allowed search for which the generator finds nothing is reported as 'no-age-left'.
  return {
    ...best.optimization,
    tournament: againstCurrentPlan(best.optimization.tournament, context),
    optimizedPlan: best.plan,
    claimAge: {
      ...(current.incompleteComputationYears.length > 0 && {
        incompleteComputationYears: current.incompleteComputationYears,
      }),
      enabled: true,
      outcome: refusal ?? (candidates.length === 0 ? 'no-age-left' : 'searched'),
      unpricedAca: refusal === 'aca-unpriced' ? unpricedAca : [],
      alreadyClaimed,
      combinationsEvaluated,
      winningClaimLabel: best.label,
      winningClaimPatch: best.label === null ? null : { incomes: best.plan.incomes },
      jointExactEstate: best.estate,
      currentClaimExactEstate: current.estate,
      claimChangeEstateGain: compareScalars(current.estate, best.estate).delta,
      estateYear: context.baselineResult.endYear,
    },
  };
}

/**
 * The options for other claim ages, with a search budget of `DEFAULT_CLAIM_SEARCH_BUDGET` at most.
 * The plan's own claim ages are searched in full, so that no others win by chance.
 */
const shorterSearch = ({ search, ...options }: OptimizePlanOptions): OptimizePlanOptions => ({
  ...options,
  search: search && {
    maxSimulations: Math.min(search.maxSimulations, DEFAULT_CLAIM_SEARCH_BUDGET),
  },
});

/**
 * The fields belong together: `estate` is what `optimization` leaves under `plan`, so they are
 * replaced as one.
 */
interface OptimizedClaims {
  readonly optimization: PlanOptimization;
  readonly plan: Plan;
  readonly estate: number;
  /** The label of the claim ages. Null for those that the plan has. */
  readonly label: string | null;
}

interface WinnerEstate {
  readonly estate: number;
  readonly incompleteComputationYears: readonly number[];
}

/** The estate after the winner's conversions or, if nothing won, that of the plan as it is. */
export function winnerExactEstate(
  plan: Plan,
  { winnerValidation }: TournamentResult,
  simulateOptions: SimulateOptions,
): WinnerEstate {
  // The winner's validation already holds the estate, so no further simulation is needed. A
  // missing list of incomplete years counts as empty.
  if (winnerValidation) {
    const { candidate, incompleteComputationYears: years = [] } = winnerValidation;
    return { estate: candidate.endingAfterTaxEstate, incompleteComputationYears: years };
  }
  // Nothing won, so the plan is simulated without any schedule from the tournament.
  const result = simulatePlan(plan, simulateOptions);
  const { endingAfterTaxEstate } = summarizeProjection(plan, result, { conversionFreeRun: null });
  return {
    estate: endingAfterTaxEstate,
    incompleteComputationYears: incompleteComputationYears(result),
  };
}

/**
 * Returns one entry or none, which lets the caller collect the made claims with `flatMap`. A claim
 * without a matching person counts as not made.
 */
function claimAlreadyMade(
  { household }: Plan,
  { id, personId, claimAge }: SocialSecurityIncome,
  startYear: number,
): ClaimAgeSearch['alreadyClaimed'] {
  const person = household.people.find((one) => one.id === personId);
  if (!person || !isClaimAlreadyMade(person, claimAge, startYear)) return [];
  const { years, months } = claimAge;
  const claimYear = claimYearOf(person, claimAge);
  return [{ personId, streamId: id, claimAge: { years, months }, claimYear }];
}

/** Why no other claim ages are looked for. Null if they are. */
function searchRefusal(
  claimCount: number,
  madeCount: number,
  unpricedYearCount: number,
): ClaimAgeSearch['outcome'] | null {
  // This has to come first: with no claims, both counts are 0 and the next line would report
  // 'already-claimed'. If one of two claims is made, the search goes on with the other.
  if (claimCount === 0) return 'no-claims';
  if (madeCount === claimCount) return 'already-claimed';
  return unpricedYearCount > 0 ? 'aca-unpriced' : null;
}
