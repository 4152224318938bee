import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import {
  isLibraryExtension,
  type LibraryRestoreRefusal,
  readBackup,
} from './restoreLibraryBackup.ts';

export interface BackupPreview {
  readonly ok: true;
  readonly kind: 'library' | 'plans';
  /** Null if the file does not say when it was written. */
  readonly exportedAtIso: string | null;
  readonly planCount: number;
  readonly clientNames: readonly string[];
  readonly hasFirmProfile: boolean;
  readonly firmTemplateCount: number;
  readonly versionCount: number;
  readonly packetConfigCount: number;
  readonly baselineCount: number;
  readonly meetingDecisionCount: number;
  readonly taxChecklistCount: number;
  readonly cpaMemoCount: number;
  readonly rolloverReviewCount: number;
  readonly planRecordCount: number;
  readonly hasRecordGovernanceSettings: boolean;
}

/** Tells what a backup holds, before anything of it is restored. */
export function previewBackup(
  content: string,
): BackupPreview | { readonly ok: false; readonly reason: LibraryRestoreRefusal } {
  const backup = readBackup(content);
  if (!backup.ok) return backup;
  const { library, exportedAtIso } = JSON.parse(content);
  const isLibrary = isLibraryExtension(library);
  const extension: JsonRecord = isLibrary ? { ...library } : {};
  const { planHistory, packetConfigs } = extension;
  const versions = isPlainRecord(planHistory) ? Object.values(planHistory) : [];
  return {
    ok: true,
    kind: isLibrary ? 'library' : 'plans',
    exportedAtIso: Number.isNaN(Date.parse(exportedAtIso)) ? null : exportedAtIso,
    planCount: backup.plans.length,
    clientNames: isLibrary
      ? library.clients.filter(isPlainRecord).map(({ name }) => `${name}`)
      : [],
    hasFirmProfile: Boolean(extension['firmProfile']),
    firmTemplateCount: lengthOf(extension['firmIntakeTemplates']),
    versionCount: versions.reduce<number>((sum, entries) => sum + lengthOf(entries), 0),
    packetConfigCount: isPlainRecord(packetConfigs) ? Object.keys(packetConfigs).length : 0,
    baselineCount: lengthOf(extension['baselines']),
    meetingDecisionCount: lengthOf(extension['meetingDecisions']),
    taxChecklistCount: lengthOf(extension['taxChecklists']),
    cpaMemoCount: lengthOf(extension['cpaMemos']),
    rolloverReviewCount: lengthOf(extension['rolloverReviews']),
    planRecordCount: lengthOf(extension['planRecords']),
    hasRecordGovernanceSettings: Boolean(extension['recordGovernanceSettings']),
  };
}

function lengthOf(list: unknown): number {
  return Array.isArray(list) ? list.length : 0;
}

/** Says what the backup holds, the clients and plans first. The audit ledger is not mentioned. */
export function previewedContentsText(preview: BackupPreview): string {
  const parts: readonly (readonly [number, string])[] = [
    [preview.clientNames.length, 'client(s)'],
    [preview.planCount, 'plan(s)'],
    [preview.versionCount, 'earlier version(s)'],
    [preview.baselineCount, 'locked baseline(s)'],
    [preview.meetingDecisionCount, 'meeting decision(s)'],
    [preview.taxChecklistCount, 'tax checklist(s)'],
    [preview.cpaMemoCount, 'CPA discussion memo(s)'],
    [preview.rolloverReviewCount, 'annual rollover review(s)'],
    [preview.planRecordCount, 'plan record(s)'],
    [preview.packetConfigCount, 'client packet(s)'],
    [preview.firmTemplateCount, 'intake template(s)'],
  ];
  const held = parts.filter(([count]) => count > 0).map(([count, what]) => `${count} ${what}`);
  if (preview.hasFirmProfile) held.push('the firm’s profile');
  if (preview.hasRecordGovernanceSettings) held.push('the rules for plan records');
  return `It holds ${joinNatural(held)}.`;
}
