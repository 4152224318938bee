/*
 * Reduces the engine's registry to the id, version, category and deprecation that templates for
 * annual reviews need.
 */
import type { AnnualReviewDetector } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { registry } from '#engine/insights/registry.ts';

/** All detectors of the engine, sorted by id. */
export function getAnnualReviewDetectorCatalog(): AnnualReviewDetector[] {
  // `map` makes a new array, so the sort leaves the shared registry in its own order.
  return registry
    .map(({ id, version, category, deprecated }) => ({
      id,
      version,
      category,
      ...(deprecated && { deprecated }),
    }))
    .sort((one, other) => compareCodeUnits(one.id, other.id));
}
