import type { PlanRecordVersions } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { CURRENT_BASELINE_LAW_VERSION } from '#archive-parser/records/plans/baselineRules.ts';
import { ENGINE_VERSION } from '#engine/version.ts';

/** What this program stamps into the records that it makes. The planner's pages come with it. */
export function planRecordVersions(appVersion: string): PlanRecordVersions {
  return {
    engineVersion: ENGINE_VERSION,
    plannerUiVersion: appVersion,
    appVersion,
    lawPack: CURRENT_BASELINE_LAW_VERSION,
  };
}
