import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { useSoundPlan } from './PlanProvider.tsx';
import { useAfterPaint } from './useAfterPaint.ts';
import { useProjection } from './useProjection.ts';

interface SoundProjection {
  readonly plan: Plan;
  readonly projection: PlanProjection | null;
}

/**
 * The last version of the open plan that passed the plan's schema, with its projection, for notes
 * beside fields. Both follow an edit only once typing has paused.
 */
export function useSoundProjection(): SoundProjection {
  const plan = useAfterPaint(useSoundPlan());
  return { plan, projection: useProjection(plan, projectionStartYear(plan, new Date())) };
}
