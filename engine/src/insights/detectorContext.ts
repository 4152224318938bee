import type { Plan } from '../model/planSchema.ts';
import { packForYear } from '../params/packForYear.ts';
import type { DetectorContext } from './card.ts';

/** What detectors read of a plan that is projected already. */
export function detectorContextOf(
  plan: Plan,
  projection: DetectorContext['projection'],
): DetectorContext {
  return { plan, projection, params: packForYear(projection.startYear).pack };
}
