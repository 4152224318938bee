import type { Plan } from '../model/planSchema.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import {
  type DollarBasis,
  projectionDollarBasis,
  toNominalDollars,
  toTodayDollars,
} from './dollarBasis.ts';
import { type ProjectionResult, simulatePlan } from './simulate/simulatePlan.ts';
import { conversionFreeRun, type ProjectionSummary, summarizeProjection } from './summary.ts';

export interface PlanProjection {
  readonly result: ProjectionResult;
  readonly summary: ProjectionSummary;
  readonly startYear: number;
  readonly basis: DollarBasis;
  readonly deflate: (year: number, nominal: number) => number;
  readonly inflate: (year: number, today: number) => number;
}

export interface ProjectPlanOptions {
  readonly startYear: number;
  /** Whether each year has a `cashFlow` statement of where its money came from and went. */
  readonly captureAnnualCashFlow?: boolean;
}

/** Projects a plan with its expected returns and planned life spans. */
export function projectPlan(
  plan: Plan,
  { startYear, captureAnnualCashFlow = false }: ProjectPlanOptions,
): PlanProjection {
  const options = { startYear, taxCalculator: taxCalculatorFor(plan) };
  const result = simulatePlan(plan, { ...options, captureAnnualCashFlow });
  const basis = projectionDollarBasis(result);
  return {
    result,
    summary: summarizeProjection(plan, result, {
      conversionFreeRun: conversionFreeRun(plan, options),
    }),
    startYear,
    basis,
    deflate: (year, nominal) => toTodayDollars(basis, year, nominal),
    inflate: (year, today) => toNominalDollars(basis, year, today),
  };
}
