import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { LoadedBaseline } from '#archive-parser/records/plans/baselineRules.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import {
  LibraryBackupIncompleteBaselineError,
  LibraryBackupUnreadableTemplatesError,
} from './backupErrors.ts';
import { type PlanRecordsInBackup, readPlanRecords } from './planRecordsInBackup.ts';
import { isWhole, type RecordsInBackup, readRecordFamilies } from './recordFamilies.ts';

/** The records and firm settings in a library backup. Empty parts are left out. */
export interface BackupFamilies extends RecordsInBackup, PlanRecordsInBackup {
  readonly baselines?: readonly LoadedBaseline[];
  readonly firmProfile?: FirmProfile;
  readonly firmIntakeTemplates?: readonly FirmIntakeTemplate[];
}

/**
 * A firm profile that cannot be read is left out, because it must not stop the whole backup.
 * `isProfileWhole` is then false.
 */
export async function readBackupFamilies(): Promise<{
  readonly families: BackupFamilies;
  readonly isProfileWhole: boolean;
}> {
  const library = clientLibrary();
  const [listed, baselines] = await Promise.all([
    library.listBaselines(),
    library.exportBaselines(),
  ]);
  if (!isWhole(listed, baselines)) throw new LibraryBackupIncompleteBaselineError();
  const records = await readRecordFamilies();
  const planRecords = await readPlanRecords();
  const firmProfile = await library.getFirmProfile();
  const templates = await library.getFirmIntakeTemplates();
  if (!templates.ok) throw new LibraryBackupUnreadableTemplatesError();
  return {
    families: {
      ...(baselines.length > 0 && { baselines }),
      ...records,
      ...planRecords,
      ...(firmProfile.ok && firmProfile.value && { firmProfile: firmProfile.value }),
      ...(templates.value.length > 0 && { firmIntakeTemplates: templates.value }),
    },
    isProfileWhole: firmProfile.ok,
  };
}
