/*
 * Scores changes to a plan by a chosen aim and names the guardrails that a change breaks. A policy
 * pairs one number to maximize with a function that returns violation texts, where an empty list
 * means that the candidate is allowed. Policies without a target are constants; those with one
 * come from factories, which `objectivePolicyForPlan` feeds with the household's own figures. Aims
 * that look at certain years fall back to the change of the estate when those years are missing,
 * and `rankedMetricBasis` reports this from the same year tests. No mutable state is shared, so
 * the order of calls does not matter.
 */
import { wholeDollars } from '../foundation/wholeDollars.ts';
import type { Plan } from '../model/planSchema.ts';
import { isBeforeRmds } from '../projection/isBeforeRmds.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import type { YearResult } from '../projection/yearResult.ts';
import { planForCandidate } from './candidate.ts';
import type { CandidateEvaluation, DecisionContext } from './evaluateCandidate.ts';

export type ObjectivePolicyId =
  | 'max-after-tax-estate'
  | 'max-spending-durability'
  | 'min-lifetime-tax-estate-floor'
  | 'protect-survivor-liquidity'
  | 'bridge-durability'
  | 'max-sustainable-spending'
  | 'max-downside-resilience';

/**
 * The aim by which changes to a plan are judged. For `primaryMetric` and `tieBreaker`, more is
 * better.
 */
export interface ObjectivePolicy {
  readonly id: ObjectivePolicyId;
  readonly label: string;
  readonly description: string;
  readonly primaryMetricLabel: string;
  /**
   * May be negative infinity when the figure is missing, so two values must be compared rather
   * than subtracted.
   */
  readonly primaryMetric: Metric;
  /** Absent: the estate decides between equals. */
  readonly tieBreaker?: Metric;
  /** Reasons to rule a candidate out, however good it is otherwise. */
  readonly constraintViolations: (
    evaluation: CandidateEvaluation,
    ctx: DecisionContext,
  ) => readonly string[];
  /**
   * Figures to show beside a row. `rankEvaluations` does not read them, so they cannot change the
   * order.
   */
  readonly secondaryMetrics: (evaluation: CandidateEvaluation) => readonly SecondaryMetric[];
}

/**
 * The context is passed along because some metrics need the baseline projection or have to rebuild
 * the candidate's plan.
 */
type Metric = (evaluation: CandidateEvaluation, ctx: DecisionContext) => number;

interface SecondaryMetric {
  readonly label: string;
  readonly value: number;
}

/**
 * Serves both as a metric of its own and as the stand-by for metrics that have nothing to measure.
 */
const estateDelta = ({ deltas }: CandidateEvaluation): number => deltas.endingAfterTaxEstate;

type YearSelection = (year: YearResult) => boolean;

/**
 * The length check keeps a person who was single from the start from counting as a survivor:
 * `[true, false]` qualifies, while `[true]`, `[true, true]` and `[false, false]` do not.
 */
const isSurvivorYear: YearSelection = ({ people }) =>
  people.length > 1 && people.filter(({ alive }) => alive).length === 1;

export const hasSurvivorYears = ({ years }: ProjectionResult): boolean =>
  years.some(isSurvivorYear);

/**
 * Dollars a year, compared with the year's wages without any inflation adjustment. The limit is
 * strict: 9,999 can still be a bridge year, 10,000 cannot.
 */
const BRIDGE_WAGES = 10_000;

/**
 * Whether a year has hardly any wages and no Social Security, and somebody is still too young for
 * required distributions.
 */
const isBridgeYear: YearSelection = (year) =>
  year.incomes.wages < BRIDGE_WAGES && year.incomes.socialSecurity <= 0 && isBeforeRmds(year);

/**
 * Null keeps "no such years" apart from a real balance of zero. Without that check, `Math.min()`
 * of nothing would give `Infinity`, and subtracting two of those would give `NaN`.
 */
function minInvestableOver({ years }: ProjectionResult, isSelected: YearSelection): number | null {
  const totals = years.filter(isSelected).map(({ investableTotal }) => investableTotal);
  return totals.length === 0 ? null : Math.min(...totals);
}

/**
 * The change of the lowest investable balance in the selected years. If the plan or the candidate
 * has no such years, the change of the estate.
 */
function minimumDelta(isSelected: YearSelection): Metric {
  return (evaluation, { baselineResult }) => {
    // The two projections are filtered separately, so their lows may fall in different years: a
    // baseline low of 300 in 2031 and a candidate low of 350 in 2040 give a delta of 50.
    const before = minInvestableOver(baselineResult, isSelected);
    const after = minInvestableOver(evaluation.candidateResult, isSelected);
    return before === null || after === null ? estateDelta(evaluation) : after - before;
  };
}

/**
 * Whether a row was ranked by its objective, or by the estate because the plan or the row has none
 * of the years that the objective looks at.
 */
export type RankedMetricBasis = 'objective' | 'estate-fallback-plan' | 'estate-fallback-row';

/**
 * Mirrors the null checks in `minimumDelta`, so both must change together. The baseline is tested
 * first: a row is named as the cause only if the plan itself does have such years.
 */
export function rankedMetricBasis(
  policyId: ObjectivePolicyId,
  { candidateResult }: CandidateEvaluation,
  { baselineResult }: DecisionContext,
): RankedMetricBasis {
  const isSelected = SELECTIONS[policyId];
  // Policies without a year selection are scored by their own metric, whatever years the
  // projections hold.
  if (isSelected === undefined) return 'objective';
  if (!baselineResult.years.some(isSelected)) return 'estate-fallback-plan';
  return candidateResult.years.some(isSelected) ? 'objective' : 'estate-fallback-row';
}

/**
 * An entry must be the same test that the policy passes to `minimumDelta`, or the reported basis
 * would no longer match the score.
 */
const SELECTIONS: Partial<Record<ObjectivePolicyId, YearSelection>> = {
  'protect-survivor-liquidity': isSurvivorYear,
  'bridge-durability': isBridgeYear,
};

/** Converts an amount in today's dollars to dollars of the plan's last year. */
export function nominalDollarsAtPlanEnd(
  todayDollars: number,
  { assumptions }: Plan,
  { startYear, endYear }: ProjectionResult,
): number {
  // With 3% inflation from 2030 to 2032, 1,000 becomes 1,000 × 1.03² = 1,060.90. The first year
  // has a factor of 1, so a projection of a single year leaves the amount as it is.
  return todayDollars * (1 + assumptions.inflationPct / 100) ** (endYear - startYear);
}

const candidatePlanOf = ({ candidate }: CandidateEvaluation, { plan }: DecisionContext): Plan => {
  // A candidate may change inflation or spending, so its own plan has to be read. If it cannot be
  // applied, the unchanged plan stands in and callers still get numbers.
  const changed = planForCandidate(plan, candidate);
  return changed.ok ? changed.plan : plan;
};

/**
 * `rankEvaluations` puts a diagnostic text of its own before these, so a diagnostic row carries
 * both.
 */
function structuralViolations(evaluation: CandidateEvaluation): string[] {
  if (evaluation.recommendationState !== 'diagnostic') return [];
  const causes = evaluation.diagnosticCauses.join(' ');
  // An empty list of causes joins to an empty string, which selects the text without a colon.
  return [causes === '' ? 'diagnostic-only evaluation' : `diagnostic-only evaluation: ${causes}`];
}

function moneyLastsViolations({ deltas }: CandidateEvaluation): string[] {
  // The sign is flipped so that a loss reads as a positive count: a delta of -2 becomes "2
  // year(s)". Zero or a gain adds no violation.
  const years = -deltas.moneyLastsYears;
  return years > 0 ? [`shortens money-lasts by ${years} year(s)`] : [];
}

/**
 * Builds a new array on every call, which lets the factories below push their own violations onto
 * it.
 */
const commonViolations = (evaluation: CandidateEvaluation): string[] => [
  ...structuralViolations(evaluation),
  ...moneyLastsViolations(evaluation),
];

/**
 * 1,234.567 becomes 123,456.7, then 123,457, then 1,234.57. Halves go up, towards positive
 * infinity, so -0.125 becomes -0.12.
 */
const centRound = (amount: number): number => Math.round(amount * 100) / 100;

/**
 * The tax delta keeps its sign here, so a saving shows as negative, whereas the lifetime tax
 * policy negates it to score it.
 */
const standardSecondaryMetrics = ({ deltas }: CandidateEvaluation): SecondaryMetric[] => [
  { label: 'Lifetime tax delta', value: centRound(deltas.lifetimeTax) },
  { label: 'Ending net worth delta', value: centRound(deltas.endingNetWorth) },
  { label: 'Money-lasts delta (years)', value: deltas.moneyLastsYears },
];

/**
 * Also the default of `rankEvaluations`. Without a `tieBreaker` the estate would only be compared
 * again, so equal rows are settled by their ids.
 */
export const maximizeAfterTaxEstate: ObjectivePolicy = {
  id: 'max-after-tax-estate',
  label: 'Maximize after-tax estate',
  description:
    'Largest projected ending estate net of heir tax, with money-lasts as a hard guardrail.',
  primaryMetricLabel: 'Ending after-tax estate delta',
  primaryMetric: estateDelta,
  constraintViolations: commonViolations,
  secondaryMetrics: standardSecondaryMetrics,
};

const maximizeSpendingDurability: ObjectivePolicy = {
  id: 'max-spending-durability',
  label: 'Maximize spending durability',
  description: 'Money lasting longer beats a bigger estate; depletion must never arrive sooner.',
  primaryMetricLabel: 'Money-lasts delta (years)',
  // Candidates that extend the money by the same number of years are separated by the estate,
  // because no `tieBreaker` is given.
  primaryMetric: ({ deltas }) => deltas.moneyLastsYears,
  constraintViolations: commonViolations,
  secondaryMetrics: standardSecondaryMetrics,
};

const improveBridgeDurability: ObjectivePolicy = {
  id: 'bridge-durability',
  label: 'Improve bridge durability',
  description: 'Raise the worst-case investable balance across pre-Social-Security bridge years.',
  primaryMetricLabel: 'Minimum bridge-year investable delta',
  primaryMetric: minimumDelta(isBridgeYear),
  constraintViolations: commonViolations,
  secondaryMetrics: standardSecondaryMetrics,
};

/** In dollars. Also the tolerance for a survivor's reserve below its target. */
const ESTATE_LOSS_TOLERANCE = 1;

/**
 * A positive target sets an absolute floor, so the candidate may lower the estate as long as it
 * stays above that floor. Without a target, the limit is relative: the estate may not shrink
 * against the baseline.
 */
export function makeMinimizeLifetimeTaxWithEstateFloor(bequestTarget = 0): ObjectivePolicy {
  return {
    id: 'min-lifetime-tax-estate-floor',
    label: 'Minimize lifetime tax (estate floor)',
    description:
      bequestTarget > 0
        ? `Lowest lifetime taxes and penalties among candidates that keep the after-tax estate at or above the ${wholeDollars(bequestTarget)} bequest target (today's dollars).`
        : 'Lowest lifetime taxes and penalties among candidates that do not reduce the after-tax estate.',
    primaryMetricLabel: 'Lifetime tax savings',
    // Negated so that less tax scores higher: a delta of -5,000 counts as 5,000.
    primaryMetric: ({ deltas }) => -deltas.lifetimeTax,
    constraintViolations: (evaluation, ctx) => {
      const violations = commonViolations(evaluation);
      const { candidateResult, candidateSummary } = evaluation;
      if (bequestTarget > 0) {
        const plan = candidatePlanOf(evaluation, ctx);
        // The target is in today's dollars but the ending estate is in those of the last year, so
        // the target is inflated first. At 2% over 10 years, 50,000 becomes about 60,950. An
        // estate equal to the floor passes.
        const floor = nominalDollarsAtPlanEnd(bequestTarget, plan, candidateResult);
        if (candidateSummary.endingAfterTaxEstate < floor) {
          violations.push(
            `ending after-tax estate falls below the ${wholeDollars(bequestTarget)} bequest target (today's dollars)`,
          );
        }
      } else if (estateDelta(evaluation) < -ESTATE_LOSS_TOLERANCE) {
        // A loss of exactly one dollar is still tolerated, while one of 1.50 gets here. The minus
        // makes the amount in the text positive.
        const loss = wholeDollars(-estateDelta(evaluation));
        violations.push(`reduces the after-tax estate by ${loss}`);
      }
      return violations;
    },
    secondaryMetrics: standardSecondaryMetrics,
  };
}

export function makeProtectSurvivorLiquidity(reserveTarget = 0): ObjectivePolicy {
  return {
    id: 'protect-survivor-liquidity',
    label: 'Protect survivor liquidity',
    description:
      reserveTarget > 0
        ? `Raise the worst-case survivor-year investable balance while keeping it at or above the ${wholeDollars(reserveTarget)} reserve target (today's dollars); never shorten money-lasts.`
        : 'Raise the worst-case investable balance during survivor years; never shorten money-lasts.',
    primaryMetricLabel: 'Minimum survivor-year investable delta',
    primaryMetric: minimumDelta(isSurvivorYear),
    constraintViolations: (evaluation, ctx) => {
      const violations = commonViolations(evaluation);
      // Without a reserve target only the common guardrails apply, and the metric alone rewards a
      // higher low.
      if (reserveTarget <= 0) return violations;
      const { assumptions } = candidatePlanOf(evaluation, ctx);
      const { years, startYear } = evaluation.candidateResult;
      const growth = 1 + assumptions.inflationPct / 100;
      // Balances are brought back to today's dollars by their own year: at 5%, 110,250 two years
      // after the start counts as 100,000. The worst year here can therefore differ from the one
      // the metric finds in undeflated balances. Without survivor years the minimum is `Infinity`,
      // which violates nothing.
      const worst = Math.min(
        ...years
          .filter(isSurvivorYear)
          .map(({ year, investableTotal }) => investableTotal / growth ** (year - startYear)),
      );
      // For a reserve of 50,000, a low of 49,999 passes and 49,998 does not.
      if (worst < reserveTarget - ESTATE_LOSS_TOLERANCE) {
        violations.push(
          `survivor-year investable balance falls to ${wholeDollars(worst)} (today's dollars), below the ${wholeDollars(reserveTarget)} reserve target`,
        );
      }
      return violations;
    },
    secondaryMetrics: standardSecondaryMetrics,
  };
}

export function makeMaximizeSustainableSpending(estateFloor = 0): ObjectivePolicy {
  return {
    id: 'max-sustainable-spending',
    label: 'Maximize sustainable spending',
    description:
      'Highest annual base spending whose full projection never depletes and keeps the after-tax estate at or above the floor.',
    primaryMetricLabel: 'Annual base spending (today’s dollars)',
    // An absolute yearly amount, not a change against the baseline as in the other policies.
    primaryMetric: (evaluation, ctx) => candidatePlanOf(evaluation, ctx).expenses.baseAnnual,
    constraintViolations: (evaluation, ctx) => {
      // Leaves out the money-lasts check on purpose of this aim: higher spending may shorten the
      // money, as long as the projection has no depletion year.
      const violations = structuralViolations(evaluation);
      const { candidateResult, candidateSummary } = evaluation;
      const { depletionYear } = candidateResult;
      if (depletionYear !== null) violations.push(`portfolio depletes in ${depletionYear}`);
      const plan = candidatePlanOf(evaluation, ctx);
      // A floor of zero stays zero after inflation, so then only a negative ending estate fails.
      const floor = nominalDollarsAtPlanEnd(estateFloor, plan, candidateResult);
      if (candidateSummary.endingAfterTaxEstate < floor) {
        violations.push(
          `ending after-tax estate falls below the ${wholeDollars(estateFloor)} floor (today's dollars)`,
        );
      }
      return violations;
    },
    secondaryMetrics: standardSecondaryMetrics,
  };
}

/**
 * A fraction, not a percentage: 0.85 stands for 85%.
 */
const DEFAULT_SUCCESS_TARGET = 0.85;
/**
 * Absorbs floating-point error, so that a rate meant to equal the target is not refused for its
 * last digits.
 */
const SAME_RATE = 1e-9;

export function makeMaximizeDownsideResilience(
  successTarget = DEFAULT_SUCCESS_TARGET,
): ObjectivePolicy {
  // Rounded for the texts only. The check below uses the exact `successTarget`.
  const target = Math.round(successTarget * 100);
  return {
    id: 'max-downside-resilience',
    label: 'Maximize downside resilience',
    description: `Opt-in robust ranking: highest 10th-percentile after-tax estate among candidates that keep Monte Carlo success at or above ${target}%.`,
    primaryMetricLabel: '10th-percentile after-tax estate delta',
    // Without stochastic results a row sorts behind those that have them, and
    // `constraintViolations` rules it out as well.
    primaryMetric: ({ stochastic }) =>
      stochastic?.deltas.p10EndingAfterTaxEstate ?? Number.NEGATIVE_INFINITY,
    // Between equal 10th percentiles the larger gain in success rate decides; the estate steps in
    // only when there is no such figure.
    tieBreaker: (evaluation) =>
      evaluation.stochastic?.deltas.successRate ?? estateDelta(evaluation),
    constraintViolations: (evaluation) => {
      const violations = commonViolations(evaluation);
      const rate = evaluation.stochastic?.candidate.successRate;
      if (rate === undefined) {
        violations.push('stochastic metrics unavailable for robust ranking');
      } else if (rate + SAME_RATE < successTarget) {
        violations.push(
          `Monte Carlo success ${Math.round(rate * 100)}% is below the ${target}% robust target`,
        );
      }
      return violations;
    },
    secondaryMetrics: (evaluation) => {
      // Missing stochastic results show as 0 so that the labels stay the same for every candidate.
      // A rate delta of 0.0123 is shown as 1.23 points.
      const deltas = evaluation.stochastic?.deltas;
      return [
        ...standardSecondaryMetrics(evaluation),
        {
          label: 'Monte Carlo success delta (pct pts)',
          value: centRound((deltas?.successRate ?? 0) * 100),
        },
        {
          label: 'Expected shortfall delta',
          value: centRound(deltas?.expectedShortfallDollars ?? 0),
        },
      ];
    },
  };
}

/**
 * Built without household targets, so floors are zero and the success target is the default. The
 * full `Record` type makes the compiler demand an entry for a new id.
 */
export const objectivePolicies: Readonly<Record<ObjectivePolicyId, ObjectivePolicy>> = {
  'max-after-tax-estate': maximizeAfterTaxEstate,
  'max-spending-durability': maximizeSpendingDurability,
  'min-lifetime-tax-estate-floor': makeMinimizeLifetimeTaxWithEstateFloor(),
  'protect-survivor-liquidity': makeProtectSurvivorLiquidity(),
  'bridge-durability': improveBridgeDurability,
  'max-sustainable-spending': makeMaximizeSustainableSpending(),
  'max-downside-resilience': makeMaximizeDownsideResilience(),
};

/** The policy with the targets that the household has set itself. */
export function objectivePolicyForPlan(
  id: ObjectivePolicyId,
  { expenses, strategies }: Pick<Plan, 'expenses' | 'strategies'>,
): ObjectivePolicy {
  // The defaults apply only to undefined. A target of zero gives the same policy as none.
  const { bequestTargetDollars = 0 } = expenses;
  const { survivorReserveTarget = 0 } = strategies;
  switch (id) {
    case 'min-lifetime-tax-estate-floor':
      return makeMinimizeLifetimeTaxWithEstateFloor(bequestTargetDollars);
    case 'max-sustainable-spending':
      // The bequest target serves two policies: here as the estate floor for spending, above as
      // the floor for saving tax.
      return makeMaximizeSustainableSpending(bequestTargetDollars);
    case 'protect-survivor-liquidity':
      return makeProtectSurvivorLiquidity(survivorReserveTarget);
    default:
      return objectivePolicies[id];
  }
}
