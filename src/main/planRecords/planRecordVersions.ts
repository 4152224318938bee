import type { PlanRecordVersions } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { CURRENT_BASELINE_LAW_VERSION } from '#archive-parser/records/plans/baselineRules.ts';
import { ENGINE_VERSION } from '#engine/version.ts';

/**
 * The versions that the program stores in each new record. The planner's pages have the program's
 * own version.
 */
export function planRecordVersions(appVersion: string): PlanRecordVersions {
  return {
    engineVersion: ENGINE_VERSION,
    plannerUiVersion: appVersion,
    appVersion,
    lawPack: CURRENT_BASELINE_LAW_VERSION,
  };
}
