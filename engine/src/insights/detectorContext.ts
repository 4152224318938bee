/*
 * Builds what a detector reads, with the parameter pack of the year the projection starts in.
 */
import type { Plan } from '../model/planSchema.ts';
import { packForYear } from '../params/packForYear.ts';
import type { DetectorContext } from './card.ts';

export function detectorContextOf(
  plan: Plan,
  projection: DetectorContext['projection'],
): DetectorContext {
  return { plan, projection, params: packForYear(projection.startYear).pack };
}
