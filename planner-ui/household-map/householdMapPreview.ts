import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import { buildHouseholdGraph } from './householdGraph.ts';
import { type MissingFact, missingFactsOf } from './missingFacts.ts';

/** The missing and contradictory facts of a plan's draft. */
export type HouseholdMapPreview =
  | { readonly state: 'unavailable' }
  | { readonly state: 'ok'; readonly facts: readonly MissingFact[] };

/**
 * Reads a draft, and lists which facts are missing. Never throws, because a draft may hold
 * anything.
 */
export function householdMapPreviewFromDraftJson(draftPlanJson: string): HouseholdMapPreview {
  try {
    const read = migratePlanToCurrent(JSON.parse(draftPlanJson));
    if (!read.ok) return { state: 'unavailable' };
    return { state: 'ok', facts: missingFactsOf(buildHouseholdGraph(read.plan).nodes) };
  } catch {
    return { state: 'unavailable' };
  }
}
