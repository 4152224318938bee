import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { type PlanProjection, projectPlan } from '#engine/projection/projectPlan.ts';

interface ProjectionOptions {
  readonly captureAnnualCashFlow?: boolean;
}

/** A plan's projection, worked out once for each version of the plan, whoever asks. */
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

/** What stands in place of figures that `figuresIfAny` did not get. */
export const NO_FIGURES =
  'With what is entered, the plan cannot be worked out. Look for an amount or a rate that is far too high.';

/** The same for a plan whose people have all reached their planning ages. */
export const NO_YEARS = 'There is no year to project: all planning ages are past.';

/**
 * Null where amounts grow beyond what can be reckoned. The page must stay, since only there the plan
 * can be mended.
 */
export function figuresIfAny<Figures>(workOut: () => Figures): Figures | null {
  try {
    return workOut();
  } catch (error) {
    // biome-ignore lint/suspicious/noConsole: whoever looks into it finds it there
    console.error('The plan could not be worked out:', error);
    return null;
  }
}

interface KeptProjection {
  readonly startYear: number;
  readonly projection: PlanProjection | null;
  readonly hasCashFlow: boolean;
}

/** By plan: an edit makes another object of it, and the old one's projection goes with it. */
const kept = new WeakMap<Plan, KeptProjection>();

export function projectionOf(
  plan: Plan,
  startYear: number,
  { captureAnnualCashFlow = false }: ProjectionOptions = {},
): PlanProjection | null {
  const known = kept.get(plan);
  // Cash flows are told beside the other figures and change none, so who needs none may have them.
  const isEnough = known?.hasCashFlow || !captureAnnualCashFlow;
  if (known && isEnough && known.startYear === startYear) return known.projection;
  const projection = figuresIfAny(() => projectPlan(plan, { startYear, captureAnnualCashFlow }));
  kept.set(plan, { startYear, projection, hasCashFlow: captureAnnualCashFlow });
  return projection;
}
