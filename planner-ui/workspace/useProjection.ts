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
): PlanProjection {
  return useMemo(
    () => projectionOf(plan, startYear, { captureAnnualCashFlow }),
    [plan, startYear, captureAnnualCashFlow],
  );
}

interface KeptProjection {
  readonly projection: PlanProjection;
  readonly hasCashFlow: boolean;
}

/** By plan: an edit makes another object of it, and the old one's projection goes with it. */
const kept = new WeakMap<Plan, KeptProjection>();

export function projectionOf(
  plan: Plan,
  startYear: number,
  { captureAnnualCashFlow = false }: ProjectionOptions = {},
): PlanProjection {
  const known = kept.get(plan);
  // Cash flows are told beside the other figures and change none, so who needs none may have them.
  const isEnough = known?.hasCashFlow || !captureAnnualCashFlow;
  if (known && isEnough && known.projection.startYear === startYear) return known.projection;
  const projection = projectPlan(plan, { startYear, captureAnnualCashFlow });
  kept.set(plan, { projection, hasCashFlow: captureAnnualCashFlow });
  return projection;
}
