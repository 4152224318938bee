import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent, type PlanMigration } from '#engine/migration/migratePlan.ts';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';
import { jsonSafePlan } from './planFile.ts';

export const V2_BACKUP_KIND = 'corvanta.v2.backup';
export const LEGACY_V2_BACKUP_KIND = 'brontal.v2.backup';
const BACKUP_KINDS: readonly unknown[] = [
  V2_BACKUP_KIND,
  LEGACY_V2_BACKUP_KIND,
  'selvane.v2.backup',
];
export const V2_BACKUP_VERSION = 1;
/** The longest plan file or backup that is read, in UTF-16 units. */
export const MAX_BACKUP_JSON_CHARS = 10_000_000;

export function serializeV2Backup(plans: readonly Plan[], now: Date = new Date()): string {
  const backup = {
    kind: V2_BACKUP_KIND,
    backupVersion: V2_BACKUP_VERSION,
    exportedAtIso: now.toISOString(),
    plans: plans.map(jsonSafePlan),
  };
  return JSON.stringify(backup, null, 2);
}

interface RepairedPlan {
  readonly plan: Plan;
  readonly repairs: readonly PlanRepair[];
}

export type V2BackupParse =
  | {
      readonly ok: true;
      readonly plans: readonly Plan[];
      /** Warnings about plans that could not be read. */
      readonly warnings: readonly string[];
      /** The plans that had to be repaired when they were read. */
      readonly repairs: readonly RepairedPlan[];
    }
  | { readonly ok: false; readonly reason: BackupRefusal | 'no_valid_plans' };

type BackupRefusal = 'too_large' | 'not_json' | 'wrong_kind' | 'unsupported_version';

/** Reads the plans of a backup. Plans that cannot be read are left out. */
export function parseV2Backup(json: string): V2BackupParse {
  if (json.length > MAX_BACKUP_JSON_CHARS) return { ok: false, reason: 'too_large' };
  let content: unknown;
  try {
    content = JSON.parse(json);
  } catch {
    return { ok: false, reason: 'not_json' };
  }
  const backup = readBackupContent(content);
  if (!backup.ok) return backup;

  const plans: Plan[] = [];
  const warnings: string[] = [];
  const repairs: RepairedPlan[] = [];
  for (const [index, { read }] of backup.entries.entries()) {
    if (!read.ok) {
      warnings.push(`plan ${index + 1}: skipped (${read.reason})`);
      continue;
    }
    plans.push(read.plan);
    if (read.repairs.length > 0) repairs.push({ plan: read.plan, repairs: read.repairs });
  }
  return plans.length > 0
    ? { ok: true, plans, warnings, repairs }
    : { ok: false, reason: 'no_valid_plans' };
}

/** A plan as it is written in the backup, with the result of reading it. */
export interface BackupEntry {
  readonly content: unknown;
  readonly read: PlanMigration;
}

export function readBackupContent(
  content: unknown,
):
  | { readonly ok: true; readonly entries: readonly BackupEntry[] }
  | { readonly ok: false; readonly reason: BackupRefusal } {
  if (!isPlainRecord(content) || !BACKUP_KINDS.includes(content['kind'])) {
    return { ok: false, reason: 'wrong_kind' };
  }
  const { plans, backupVersion } = content;
  if (!Array.isArray(plans)) return { ok: false, reason: 'wrong_kind' };
  if (backupVersion !== V2_BACKUP_VERSION) return { ok: false, reason: 'unsupported_version' };
  return {
    ok: true,
    entries: plans.map((plan: unknown) => ({ content: plan, read: migratePlanToCurrent(plan) })),
  };
}
