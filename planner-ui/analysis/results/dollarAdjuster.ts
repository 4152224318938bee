import { type DollarMode, nominalForDisplay } from '#engine/projection/dollarBasis.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';

/** Converts an amount from a year's own dollars to those that the page shows. */
export type DollarAdjuster = (year: number, planDollars: number) => number;

export function dollarAdjuster(basis: PlanProjection['basis'], mode: DollarMode): DollarAdjuster {
  return (year, nominal) => nominalForDisplay(basis, mode, year, nominal);
}
