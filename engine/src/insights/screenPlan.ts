/*
 * Turns the JSON of a stored plan into insight cards, or into a reason why there are none. The
 * text is parsed and migrated to the current plan format, then projected from its start year, and
 * the detectors run on that projection. Success and failure alike carry the engine version and a
 * start year.
 */
import { migratePlanToCurrent } from '../migration/migratePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { projectionStartYear } from '../projection/projectionStartYear.ts';
import { projectPlan } from '../projection/projectPlan.ts';
import { ENGINE_VERSION } from '../version.ts';
import type { InsightCard } from './card.ts';
import { detectorContextOf } from './detectorContext.ts';
import { captureCardDetectorVersions, runScreen } from './registry.ts';

/** The cards of a stored plan, with the versions that made them. Both are stored. */
export type PlanScreening = ScreenedBy &
  (
    | {
        readonly ok: true;
        readonly cards: readonly InsightCard[];
        readonly cardDetectorVersions: readonly (number | null)[];
      }
    | { readonly ok: false; readonly error: 'plan_invalid' | 'screen_failed' }
  );

interface ScreenedBy {
  readonly engineVersion: string;
  readonly projectionStartYear: number;
}

/**
 * Never throws: in a scan of hundreds of plans, one that fails is reported, and the scan goes on.
 */
export function screenPlanDocument(planJson: string, now: Date): PlanScreening {
  const plan = readPlan(planJson);
  if (plan === null) {
    // Without a plan there is no start year to work out, so the year of the clock stands in.
    return { ok: false, error: 'plan_invalid', ...screenedBy(now.getFullYear()) };
  }
  const startYear = projectionStartYear(plan, now);
  try {
    // One detector that throws fails the whole plan, so a partial list of cards is never returned.
    const cards = runScreen(detectorContextOf(plan, projectPlan(plan, { startYear })));
    const cardDetectorVersions = captureCardDetectorVersions(cards);
    return { ok: true, cards, cardDetectorVersions, ...screenedBy(startYear) };
  } catch {
    return { ok: false, error: 'screen_failed', ...screenedBy(startYear) };
  }
}

/**
 * Null stands both for text that is not JSON and for a plan that the migration refuses.
 */
function readPlan(json: string): Plan | null {
  try {
    const migration = migratePlanToCurrent(JSON.parse(json));
    return migration.ok ? migration.plan : null;
  } catch {
    return null;
  }
}

const screenedBy = (startYear: number): ScreenedBy => ({
  engineVersion: ENGINE_VERSION,
  projectionStartYear: startYear,
});
