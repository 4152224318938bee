/*
 * Finds the highest yearly base spending that a plan can keep up by projecting the whole plan at
 * trial levels. The search starts at the present spending, doubles it while levels pass or drops
 * to the required floor if the first one fails, and then halves the gap between a passing and a
 * failing level. One search object gathers the verdicts, notes and projection count from which the
 * result is built at the end. Plans without a fixed level to solve for, or without a year to
 * project, are refused before any trial.
 */
import { groupedNumber } from '../foundation/groupedNumber.ts';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { wholeDollars } from '../foundation/wholeDollars.ts';
import { isLogicalBalanceAccount } from '../model/accountIdentity.ts';
import { householdPlanningHorizonYear } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import { type DecisionCandidate, planForCandidate } from './candidate.ts';
import {
  type CandidateEvaluation,
  type CandidateEvaluationOptions,
  type DecisionContext,
  evaluateCandidate,
} from './evaluateCandidate.ts';
import { nominalDollarsAtPlanEnd } from './objectivePolicies.ts';
import { type UnpricedCredit, unpricedCreditOf } from './unpricedCredit.ts';

export interface SpendingSolveOptions {
  /** How many projections the search may run. Rounding its result may take one more. */
  readonly maxSimulations?: number;
  /**
   * The search ends once the highest passing and the lowest failing level are no further apart
   * than this. The default is 500.
   */
  readonly resolutionDollars?: number;
  /**
   * Converted to dollars of the plan's end before it is compared. At the default of 0, the estate
   * must still not be negative.
   */
  readonly estateFloorTodayDollars?: number;
  readonly evaluation?: Omit<CandidateEvaluationOptions, 'nonActionableAca' | 'candidateResult'>;
  /** A change to the plan that is made before its highest spending is searched for. */
  readonly basePatch?: JsonRecord;
}

/** The highest spending that a household can keep up, in today's dollars per year. */
export interface SpendingSolveResult extends UnpricedCredit {
  readonly maxBaseAnnual: number | null;
  /** The highest spending that passed, before rounding. */
  readonly feasibleBaseAnnual: number | null;
  /**
   * Also `down-to-hundred` when the level found was a whole hundred already and nothing was taken
   * off.
   */
  readonly maxBaseAnnualRounding: 'down-to-hundred' | 'none' | null;
  /** `maxBaseAnnual` less the plan's present spending. */
  readonly spendingSlackDollars: number | null;
  /**
   * Judged at the first level tried, which is the required spending where that exceeds the present
   * one. Null if that level could not be evaluated.
   */
  readonly sustainsCurrentBase: boolean | null;
  readonly initialWithdrawalRatePct: number | null;
  readonly bestEvaluation: CandidateEvaluation | null;
  readonly converged: boolean;
  /**
   * What made the lowest failing level fail. Null as long as no level has failed for either
   * reason.
   */
  readonly limitingConstraint: 'depletion' | 'estate-floor' | null;
  readonly simulationCount: number;
  /**
   * True only if zero was itself tried and ran out of money. False does not show that zero would
   * last.
   */
  readonly zeroSpendingDepletes: boolean;
  readonly diagnostics: readonly string[];
}

export const DEFAULT_MAX_SIMULATIONS = 24;
export const SPENDING_SOLVER_UI_BUDGET = 25;
export const DEFAULT_RESOLUTION_DOLLARS = 500;
const MINIMUM_BRACKET_PROBE_DOLLARS = 20_000;
const UNBOUNDED_SPENDING_DOLLARS = 100_000_000;
export const SOLVED_SPENDING_STEP_DOLLARS = 100;

const ABW_REFUSAL =
  'This plan uses amortized spending (ABW), which recomputes annual spending from the portfolio each year, so there is no fixed base-spending level to solve for. Switch the spending policy to fixed target or guardrails to use this solver.';
const NO_YEARS = 'There is no year to project: all planning ages are past.';
const UNBOUNDED =
  'Spending appears unbounded at the probed range: guaranteed income outruns spending at every tested level.';
const EXHAUSTED = 'Simulation budget exhausted before any feasible spending level was found.';

/** Searches for the highest spending under which the money lasts and the estate keeps its floor. */
export function solveMaxSustainableSpending(
  ctx: DecisionContext,
  options: SpendingSolveOptions = {},
): SpendingSolveResult {
  const { basePatch = {} } = options;
  const based = planForCandidate(ctx.plan, { planPatch: basePatch });
  // If the patch cannot be applied, the context's own plan sets the starting level, the floor and
  // the policy. The search still gets the unpatched context, because each trial applies
  // `basePatch` again together with its spending level.
  const plan = based.ok ? based.plan : ctx.plan;
  const search = new SpendingSearch(ctx, plan, options);
  if (plan.expenses.spendingPolicy?.mode === 'abw') return search.refused(ABW_REFUSAL);
  // Without a year to project, every amount would seem to last.
  if (householdPlanningHorizonYear(plan) < ctx.simulateOptions.startYear) {
    return search.refused(NO_YEARS);
  }
  const bounds = search.bracket();
  // `bisect` narrows `bounds` in place, and `result` then reads the narrowed values. With one end
  // missing there is no gap to halve.
  if (bounds.lower !== null && bounds.upper !== null) search.bisect(bounds);
  return search.result(bounds);
}

interface Bounds {
  /** The highest spending that passed so far. */
  lower: number | null;
  /** The lowest spending that failed so far. */
  upper: number | null;
}

/**
 * `feasible` already takes in the other two flags and the estate floor. `diagnostic` means that
 * the level could not be judged, which is not the same as a failure of the plan.
 */
interface Verdict {
  readonly feasible: boolean;
  readonly depleted: boolean;
  readonly diagnostic: boolean;
  readonly evaluation: CandidateEvaluation;
}

/**
 * Holds the state of a single search. Its count and notes only grow, so another search needs a new
 * object.
 */
class SpendingSearch {
  readonly #ctx: DecisionContext;
  readonly #plan: Plan;
  readonly #options: SpendingSolveOptions;
  /**
   * Keyed by the exact level. `result` looks up the seed, the floor, zero and the answer here, and
   * rounding can reuse a verdict instead of projecting again.
   */
  readonly #verdicts = new Map<number, Verdict>();
  readonly #diagnostics: string[] = [];
  readonly #required: number;
  readonly #seed: number;
  #simulationCount = 0;
  #limitingConstraint: SpendingSolveResult['limitingConstraint'] = null;

  constructor(ctx: DecisionContext, plan: Plan, options: SpendingSolveOptions) {
    this.#ctx = ctx;
    this.#plan = plan;
    this.#options = options;
    const { baseAnnual, requiredAnnual = 0 } = plan.expenses;
    this.#required = requiredAnnual;
    // Required spending is rounded up so that the seed never falls below it: 30,000.4 planned and
    // 30,000.6 required start at 30,001.
    this.#seed = Math.max(0, Math.round(baseAnnual), Math.ceil(requiredAnnual));
  }

  /** Looks for spending that passes, and for higher spending that fails. */
  bracket(): Bounds {
    const seed = this.#seed;
    // Runs without asking for budget, so even a budget of 0 yields one verdict.
    const { feasible, diagnostic, evaluation } = this.#probe(seed);
    if (diagnostic) {
      this.#diagnostics.push(...evaluation.diagnostics);
      return { lower: null, upper: null };
    }
    return feasible ? this.#searchUpwards(seed) : this.#searchFloor(seed);
  }

  /**
   * Needs a lower level that passes and an upper one that fails, and keeps it so at each step.
   * From 20,000 and 40,000 with a limit near 30,898, it tries 30,000, 35,000, 32,500, 31,250,
   * 30,625 and 30,938. It then stops, as the last two are only 313 apart.
   */
  bisect(bounds: Bounds): void {
    const { resolutionDollars = DEFAULT_RESOLUTION_DOLLARS } = this.#options;
    while (this.#hasBudget()) {
      const { lower, upper } = bounds;
      if (lower === null || upper === null || upper - lower <= resolutionDollars) return;
      const middle = Math.round((lower + upper) / 2);
      // Matters for a resolution below 1. Between 100 and 101 the middle rounds to 101, and the
      // loop would try it again until the budget ran out.
      if (middle === lower || middle === upper) return;
      if (this.#probe(middle).feasible) bounds.lower = middle;
      else bounds.upper = middle;
    }
  }

  refused(diagnostic: string): SpendingSolveResult {
    return {
      maxBaseAnnual: null,
      feasibleBaseAnnual: null,
      maxBaseAnnualRounding: null,
      spendingSlackDollars: null,
      sustainsCurrentBase: null,
      initialWithdrawalRatePct: null,
      bestEvaluation: null,
      converged: false,
      limitingConstraint: null,
      simulationCount: 0,
      zeroSpendingDepletes: false,
      acaGrossPremiumYears: [],
      acaGrossPremiumReasons: [],
      acaGrossPremiumDirection: null,
      diagnostics: [diagnostic],
    };
  }

  result({ lower, upper }: Bounds): SpendingSolveResult {
    const { resolutionDollars = DEFAULT_RESOLUTION_DOLLARS } = this.#options;
    const converged = lower !== null && upper !== null && upper - lower <= resolutionDollars;
    const seedVerdict = this.#verdicts.get(this.#seed);
    const zeroVerdict = this.#verdicts.get(0);
    // Belongs to the level before rounding, which can be a little higher than `maxBaseAnnual`.
    const best = lower === null ? null : (this.#verdicts.get(lower)?.evaluation ?? null);
    // Without an answer, the credit is described from the run at the floor, or from the one at the
    // seed if the floor was not tried.
    const { credit, disclosure } = unpricedCreditOf(
      best ?? this.#verdicts.get(this.#floor)?.evaluation ?? seedVerdict?.evaluation,
      this.#plan,
      lower !== null,
    );
    if (lower !== null && !converged) {
      this.#diagnostics.push(
        `Stopped before converging to $${groupedNumber(resolutionDollars)}; the result is a feasible lower bound.`,
      );
    }
    // Must come before the result is put together, since rounding may add a note to `#diagnostics`
    // and a run to `#simulationCount`.
    const answer = lower === null ? null : this.#rounded(lower);
    const notes = [guardrailCutNote(this.#plan, best), disclosure].filter((note) => note !== null);
    return {
      maxBaseAnnual: answer,
      feasibleBaseAnnual: lower,
      maxBaseAnnualRounding:
        answer === null
          ? null
          : answer === roundSolvedSpending(answer)
            ? 'down-to-hundred'
            : 'none',
      spendingSlackDollars: answer === null ? null : answer - this.#plan.expenses.baseAnnual,
      sustainsCurrentBase: seedVerdict?.diagnostic ? null : (seedVerdict?.feasible ?? null),
      initialWithdrawalRatePct:
        answer === null ? null : initialWithdrawalRatePct(answer, startingInvestableOf(this.#plan)),
      bestEvaluation: best,
      converged,
      limitingConstraint: this.#limitingConstraint,
      simulationCount: this.#simulationCount,
      zeroSpendingDepletes: zeroVerdict?.depleted === true && !zeroVerdict.diagnostic,
      ...credit,
      diagnostics: [...this.#diagnostics, ...notes],
    };
  }

  /**
   * The lowest level worth trying, which is 0 if nothing is required. With 90,000 planned and
   * 80,000 required it is 80,000. With 60,000 planned and 80,000 required, the seed and the floor
   * are both 80,000.
   */
  get #floor(): number {
    return Math.min(this.#seed, Math.ceil(this.#required));
  }

  #hasBudget(): boolean {
    return this.#simulationCount < (this.#options.maxSimulations ?? DEFAULT_MAX_SIMULATIONS);
  }

  #searchUpwards(seed: number): Bounds {
    const bounds: Bounds = { lower: seed, upper: null };
    // Doubling would leave a seed of 0 at 0, so the first step goes to 20,000 at least.
    let next = Math.max(2 * seed, MINIMUM_BRACKET_PROBE_DOLLARS);
    while (this.#hasBudget()) {
      // Checked before the run. From 20,000, the last level tried is 81,920,000, because the next
      // doubling exceeds the limit of 100,000,000.
      if (next > UNBOUNDED_SPENDING_DOLLARS) {
        this.#diagnostics.push(UNBOUNDED);
        return bounds;
      }
      if (!this.#probe(next).feasible) return { ...bounds, upper: next };
      bounds.lower = next;
      next *= 2;
    }
    // The budget ended before any level failed. The missing upper end makes `result` report the
    // last passing level as a lower bound.
    return bounds;
  }

  #searchFloor(seed: number): Bounds {
    const floor = this.#floor;
    // The level that just failed is already the lowest acceptable one, so no further run can help.
    if (seed === floor) {
      this.#diagnostics.push(this.#floorFailure());
      return { lower: null, upper: seed };
    }
    if (!this.#hasBudget()) {
      this.#diagnostics.push(EXHAUSTED);
      return { lower: null, upper: seed };
    }
    const { feasible, diagnostic, evaluation } = this.#probe(floor);
    if (feasible) return { lower: floor, upper: seed };
    this.#diagnostics.push(...(diagnostic ? evaluation.diagnostics : [this.#floorFailure()]));
    return { lower: null, upper: floor };
  }

  /**
   * Reads `#limitingConstraint`, so it must be called after the probe whose failure it describes.
   */
  #floorFailure(): string {
    const { estateFloorTodayDollars = 0 } = this.#options;
    const who =
      this.#floor === 0
        ? 'Even zero base spending'
        : `Even the required spending floor (${wholeDollars(this.#floor)}/yr)`;
    if (this.#limitingConstraint !== 'estate-floor') {
      return `${who} depletes the portfolio before the plan ends.`;
    }
    return estateFloorTodayDollars > 0
      ? `${who} leaves an ending after-tax estate below the ${wholeDollars(estateFloorTodayDollars)} target (today's dollars).`
      : `${who} leaves a negative ending after-tax estate.`;
  }

  /**
   * Keeps the verdict and the reason for a failure, which `#judge` does not. The extra run for
   * rounding calls `#judge` directly and so leaves the reported constraint as it was.
   */
  #probe(level: number): Verdict {
    const verdict = this.#judge(level);
    this.#verdicts.set(level, verdict);
    // A level that runs out of money counts as depletion even if it misses the estate floor too.
    if (!verdict.feasible && !verdict.diagnostic) {
      this.#limitingConstraint = verdict.depleted ? 'depletion' : 'estate-floor';
    }
    return verdict;
  }

  #judge(level: number): Verdict {
    // Counted here and not in `#probe`, so that the run for rounding is included.
    this.#simulationCount += 1;
    const { basePatch = {}, evaluation: options, estateFloorTodayDollars = 0 } = this.#options;
    const candidate = spendingCandidate(basePatch, level);
    const evaluation = evaluateCandidate(this.#ctx, candidate, {
      ...options,
      nonActionableAca: 'disclose',
    });
    const { candidateResult, candidateSummary } = evaluation;
    const diagnostic = evaluation.recommendationState === 'diagnostic';
    const depleted = candidateResult.depletionYear !== null;
    // The ending estate is in dollars of its own year, so the floor is brought to the same dollars
    // first.
    const floor = nominalDollarsAtPlanEnd(estateFloorTodayDollars, this.#plan, candidateResult);
    const keepsEstate = candidateSummary.endingAfterTaxEstate >= floor;
    return { evaluation, diagnostic, depleted, feasible: !diagnostic && !depleted && keepsEstate };
  }

  /**
   * Rounds down to a whole hundred, unless that amount is below the required spending or does not
   * pass.
   */
  #rounded(feasible: number): number {
    const rounded = roundSolvedSpending(feasible);
    if (rounded === feasible) return feasible;
    const exact = `The answer is the exact amount that passed (${wholeDollars(feasible)}/yr)`;
    // With 30,868 required and found, rounding would answer 30,800, which is too little.
    if (rounded < this.#required) {
      this.#diagnostics.push(
        `${exact}: rounded down to the nearest $100 it would fall below the required spending floor (${wholeDollars(this.#required)}/yr).`,
      );
      return feasible;
    }
    // With guardrails, a lower amount may fail although a higher one passes.
    const mode = this.#plan.expenses.spendingPolicy?.mode ?? 'fixedTarget';
    if (mode === 'fixedTarget') return rounded;
    // Runs even if the budget is used up, unless this level was tried before.
    const verdict = this.#verdicts.get(rounded) ?? this.#judge(rounded);
    if (verdict.feasible) return rounded;
    this.#diagnostics.push(
      `${exact}, not rounded down to ${wholeDollars(rounded)}/yr: under this plan's guardrail spending that lower level was run and ${outcomeOf(verdict)}.`,
    );
    return feasible;
  }
}

/** Notes when the plan's guardrails begin to cut the spending that was found. Null if never. */
export function guardrailCutNote(
  { expenses: { requiredAnnual } }: Plan,
  best: CandidateEvaluation | null,
): string | null {
  // Without `requiredAnnual`, all of `baseAnnual` is required, and guardrails do not cut it.
  if (requiredAnnual === undefined) return null;
  // Finds the first year in which guardrails take at least a dollar off the target. Smaller
  // differences are not reported as a cut.
  const cut = best?.candidateResult.years.find(
    ({ expenses: { guardrailFactor, targetSpending, total } }) =>
      guardrailFactor < 1 && targetSpending - total >= 1,
  );
  return cut
    ? `The answer is an amount to begin with, not one for every year: even in steady markets, this plan's guardrails begin to cut it in ${cut.year}.`
    : null;
}

function outcomeOf({ diagnostic, depleted }: Verdict): string {
  if (diagnostic) return 'could not be evaluated';
  return depleted
    ? 'runs out of money before the plan ends'
    : 'leaves the ending after-tax estate below the floor';
}

export function spendingCandidate(basePatch: JsonRecord, baseAnnual: number): DecisionCandidate {
  // Merged so that the patch's other expense changes survive. The trial's `baseAnnual` is put in
  // last and replaces one from the patch.
  const expenses = basePatch['expenses'] as JsonRecord | undefined;
  return {
    id: `sustainable-spending-${baseAnnual}`,
    source: 'search',
    category: 'spending',
    label: `Base spending ${wholeDollars(baseAnnual)}/yr`,
    explanation:
      'Sustainable-spending probe: the exact ledger runs the whole plan at this base spending level.',
    planPatch: { ...basePatch, expenses: { ...expenses, baseAnnual } },
  };
}

/** Null for a household that has nothing to withdraw from. */
export function initialWithdrawalRatePct(
  annualSpend: number,
  startingInvestable: number,
): number | null {
  // Written as a negation so that NaN, for which both comparisons are false, is refused as well.
  if (!(annualSpend >= 0 && annualSpend < Infinity) || !Number.isFinite(startingInvestable)) {
    throw new RangeError(
      `A withdrawal rate needs a finite spending level at or above 0 and a finite balance; got ${annualSpend} and ${startingInvestable}.`,
    );
  }
  // In percent: 40,000 a year from 1,000,000 gives 4.
  return startingInvestable > 0 ? (annualSpend / startingInvestable) * 100 : null;
}

export function roundSolvedSpending(amount: number): number {
  if (!(amount >= 0 && amount < Infinity)) {
    throw new RangeError(
      `A solved spending amount must be a finite number of dollars at or above 0; got ${amount}.`,
    );
  }
  // 30,625 becomes 30,600, and anything below 100 becomes 0.
  return Math.floor(amount / SOLVED_SPENDING_STEP_DOLLARS) * SOLVED_SPENDING_STEP_DOLLARS;
}

export function startingInvestableOf({ accounts }: Pick<Plan, 'accounts'>): number {
  return accounts.filter(isLogicalBalanceAccount).reduce((sum, { balance }) => sum + balance, 0);
}
