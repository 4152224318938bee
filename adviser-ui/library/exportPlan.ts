import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import { serializeV2Backup } from '#planner-ui/plans/planBackup.ts';
import { savedFileNotice } from '#planner-ui/reports/savedFile.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientLibrary } from './clientLibrary.ts';
import { readPlanDocument } from './libraryPlanStore.ts';

/** Saves a plan as a file. Returns what to tell the user, or null if the user canceled. */
export async function exportPlan(
  { id, name }: PlanSummary,
  to: Pick<DesktopApi, 'savePlanFile'>,
): Promise<string | null> {
  const text = await clientLibrary().loadPlan(id);
  const read = text.ok ? migratePlanToCurrent(readPlanDocument(id, text.value)) : text;
  if (!read.ok) return `Could not load plan (${read.reason}).`;
  const suggestedName = suggestedPlanExportName(name);
  const saved = await to.savePlanFile(serializeV2Backup([read.plan]), { suggestedName });
  return savedFileNotice(saved, { saved: 'Exported to', failure: 'Export failed' });
}

/** "retire-in-2028.json" */
export function suggestedPlanExportName(planName: string): string {
  const words = planName.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? ['plan'];
  return `${words.join('-')}.json`;
}
