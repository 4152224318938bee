/*
 * Searches for the highest base spending that a plan can sustain and returns it with figures from
 * the projection at that level. The plan becomes a decision context, which the solver explores
 * within a budget of projections and with the plan's bequest target as the estate floor.
 * `evidenceOf` then reduces the solver's best evaluation to the few figures that the answer
 * carries.
 */
import { createDecisionContext } from '#engine/decisions/evaluateCandidate.ts';
import {
  SPENDING_SOLVER_UI_BUDGET,
  type SpendingSolveResult,
  solveMaxSustainableSpending,
} from '#engine/decisions/spendingSolver.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { projectionDollarBasis, toTodayDollars } from '#engine/projection/dollarBasis.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';

export interface SpendingSolveRequest {
  readonly plan: Plan;
  readonly startYear: number;
  /** How many projections the search may run. Rounding its result may take one more. */
  readonly maxSimulations?: number;
}

/**
 * The most that a household can spend, with the results of the projection at `feasibleBaseAnnual`.
 */
export interface SpendingSolveAnswer extends Omit<SpendingSolveResult, 'bestEvaluation'> {
  readonly currentBaseAnnual: number;
  /**
   * The floor given to the solver: the plan's bequest target, or 0 if it has none.
   */
  readonly estateFloorTodayDollars: number;
  /** Null if no feasible spending level was found. */
  readonly evidence: SpendingSolveEvidence | null;
}

interface SpendingSolveEvidence {
  readonly endingAfterTaxEstate: number;
  /** Missing if the projection has no years. */
  readonly endingAfterTaxEstateTodayDollars?: number;
  readonly endingNetWorth: number;
  readonly lifetimeTaxesAndPenalties: number;
  readonly depletionYear: number | null;
  readonly endYear: number;
}

export function runSpendingSolveRequest({
  plan,
  startYear,
  maxSimulations = SPENDING_SOLVER_UI_BUDGET,
}: SpendingSolveRequest): SpendingSolveAnswer {
  const { baseAnnual, bequestTargetDollars: estateFloorTodayDollars = 0 } = plan.expenses;
  const context = createDecisionContext(plan, { startYear, taxCalculator: taxCalculatorFor(plan) });
  // Separates `bestEvaluation` from the rest, so that spreading `answer` below does not send the
  // whole evaluation along.
  const { bestEvaluation, ...answer } = solveMaxSustainableSpending(context, {
    maxSimulations,
    estateFloorTodayDollars,
  });
  // A null `bestEvaluation` passes through `&&` unchanged and becomes the null `evidence`.
  return {
    ...answer,
    currentBaseAnnual: baseAnnual,
    estateFloorTodayDollars,
    evidence: bestEvaluation && evidenceOf(bestEvaluation),
  };
}

function evidenceOf({
  candidateResult: result,
  candidateSummary: summary,
}: NonNullable<SpendingSolveResult['bestEvaluation']>): SpendingSolveEvidence {
  const { endYear, years, depletionYear } = result;
  const { endingAfterTaxEstate } = summary;
  // Without years the spread receives `false` and adds no key. Otherwise the estate is converted
  // from dollars of `endYear`, using the projection's own basis.
  return {
    endingAfterTaxEstate,
    ...(years.length > 0 && {
      endingAfterTaxEstateTodayDollars: toTodayDollars(
        projectionDollarBasis(result),
        endYear,
        endingAfterTaxEstate,
      ),
    }),
    endingNetWorth: summary.endingNetWorth,
    lifetimeTaxesAndPenalties: summary.lifetimeTaxesAndPenalties,
    depletionYear,
    endYear,
  };
}
