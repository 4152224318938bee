import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { type PlanProjection, projectPlan } from '#engine/projection/projectPlan.ts';

interface ProjectionOptions {
  readonly captureAnnualCashFlow?: boolean;
}

/**
 * The projection of a plan. A version of the plan is projected again only for another start year,
 * or if `captureAnnualCashFlow` is set and was not before.
 */
export function useProjection(
  plan: Plan,
  startYear: number,
  { captureAnnualCashFlow = false }: ProjectionOptions = {},
): PlanProjection | null {
  return useMemo(
    () => projectionOf(plan, startYear, { captureAnnualCashFlow }),
    [plan, startYear, captureAnnualCashFlow],
  );
}

/** Shown instead of figures if `figuresIfAny` returns null. */
export const NO_FIGURES =
  'With what is entered, the plan cannot be worked out. Look for an amount or a rate that is far too high.';

/** Shown instead of figures if the planning ages of all people are past. */
export const NO_YEARS = 'There is no year to project: all planning ages are past.';

/**
 * Returns the result of `workOut`. Null if it fails, mostly because amounts are too large. If it
 * threw instead, the page on which the user can correct the amounts would disappear.
 */
export function figuresIfAny<Figures>(workOut: () => Figures): Figures | null {
  try {
    return workOut();
  } catch (error) {
    // biome-ignore lint/suspicious/noConsole: developers find the error on the console
    console.error('The plan could not be worked out:', error);
    return null;
  }
}

interface KeptProjection {
  readonly startYear: number;
  readonly projection: PlanProjection | null;
  readonly hasCashFlow: boolean;
}

/**
 * The last projection of each plan. An edit makes a new plan object, and the old object's
 * projection disappears with it.
 */
const kept = new WeakMap<Plan, KeptProjection>();

export function projectionOf(
  plan: Plan,
  startYear: number,
  { captureAnnualCashFlow = false }: ProjectionOptions = {},
): PlanProjection | null {
  const known = kept.get(plan);
  // Cash flows change no other figure, so callers that need none can use this projection, too.
  const isEnough = known?.hasCashFlow || !captureAnnualCashFlow;
  if (known && isEnough && known.startYear === startYear) return known.projection;
  const projection = figuresIfAny(() => projectPlan(plan, { startYear, captureAnnualCashFlow }));
  kept.set(plan, { startYear, projection, hasCashFlow: captureAnnualCashFlow });
  return projection;
}
