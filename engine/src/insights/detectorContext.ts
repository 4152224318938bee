import type { Plan } from '../model/planSchema.ts';
import { packForYear } from '../params/packForYear.ts';
import type { DetectorContext } from './card.ts';

/** The context in which detectors examine a plan that is already projected. */
export function detectorContextOf(
  plan: Plan,
  projection: DetectorContext['projection'],
): DetectorContext {
  return { plan, projection, params: packForYear(projection.startYear).pack };
}
