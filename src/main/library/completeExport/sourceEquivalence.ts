import { ANNUAL_REVIEW_TEMPLATE_PERSIST_KEYS } from '#archive-parser/records/annualReviewTemplateRules.ts';
import {
  ANNUAL_REVIEW_PERSIST_KEYS,
  REVIEW_QUEUE_PERSIST_KEYS,
  SCAN_ENTRY_PERSIST_KEYS,
  SCAN_SESSION_PERSIST_KEYS,
} from '#archive-parser/records/archivedMonitoring.ts';
import { sanitizeAuditRecord } from '#archive-parser/records/auditLogRules.ts';
import { BACKUP_SETTINGS_PERSIST_KEYS } from '#archive-parser/records/backupSettingsRules.ts';
import { PLAN_BASELINE_PERSIST_KEYS } from '#archive-parser/records/baselineRules.ts';
import { CPA_MEMO_PERSIST_KEYS } from '#archive-parser/records/cpaMemoBody.ts';
import { FIRM_PROFILE_PERSIST_KEYS } from '#archive-parser/records/firmProfileRules.ts';
import { HOUSEHOLD_MAP_ACTION_PERSIST_KEYS } from '#archive-parser/records/householdMapActionRules.ts';
import { HOUSEHOLD_MAP_ANNOTATION_PERSIST_KEYS } from '#archive-parser/records/householdMapAnnotationRules.ts';
import { FIRM_INTAKE_TEMPLATE_PERSIST_KEYS } from '#archive-parser/records/intakeTemplateRules.ts';
import { MEETING_DECISION_PERSIST_KEYS } from '#archive-parser/records/meetingDecisionRules.ts';
import { PACKET_CONFIG_PERSIST_KEYS } from '#archive-parser/records/packetConfigRules.ts';
import {
  PLAN_RECORD_LIFECYCLE_PERSIST_KEYS,
  PLAN_RECORD_PERSIST_KEYS,
} from '#archive-parser/records/planRecordBackupEntry.ts';
import { directoryAndRetentionFromBackup } from '#archive-parser/records/recordGovernanceTypes.ts';
import { ROLLOVER_REVIEW_PERSIST_KEYS } from '#archive-parser/records/rolloverReviewBody.ts';
import { HOUSEHOLD_MAP_STENCIL_PERSIST_KEYS } from '#archive-parser/records/stencilRules.ts';
import { HOUSEHOLD_MAP_STENCIL_RUN_PERSIST_KEYS } from '#archive-parser/records/stencilRunRules.ts';
import { TAX_CHECKLIST_PERSIST_KEYS } from '#archive-parser/records/taxChecklistBody.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';

/**
 * What makes two records of a store the same one. What an import fills in or makes anew has no part
 * in it, or a second restore would take each record for another.
 */
const SOURCE_VIEWS = {
  clients: ({ id, name, notes, tags, archived }) => ({
    id,
    name: typeof name === 'string' ? name.trim() : name,
    notes: typeof notes === 'string' ? notes : '',
    tags: Array.isArray(tags) ? tags.filter((tag) => typeof tag === 'string') : [],
    archived: archived === true,
  }),
  plans: only(['id', 'clientId', 'json']),
  'plan-history': only(['id', 'planId', 'json', 'savedAtIso']),
  'plan-baselines': only(PLAN_BASELINE_PERSIST_KEYS),
  'plan-records': ({ lifecycle, ...record }) => ({
    ...only(PLAN_RECORD_PERSIST_KEYS)(record),
    lifecycle: isPlainRecord(lifecycle)
      ? only(PLAN_RECORD_LIFECYCLE_PERSIST_KEYS)(lifecycle)
      : lifecycle,
  }),
  'tax-checklists': only(TAX_CHECKLIST_PERSIST_KEYS),
  'cpa-memos': only(CPA_MEMO_PERSIST_KEYS),
  'rollover-reviews': only(ROLLOVER_REVIEW_PERSIST_KEYS),
  'meeting-decisions': only(MEETING_DECISION_PERSIST_KEYS),
  'scan-sessions': only(SCAN_SESSION_PERSIST_KEYS),
  'scan-entries': only(SCAN_ENTRY_PERSIST_KEYS),
  'review-queue-items': only(REVIEW_QUEUE_PERSIST_KEYS),
  'annual-reviews': only(ANNUAL_REVIEW_PERSIST_KEYS),
  'household-map-annotations': only(HOUSEHOLD_MAP_ANNOTATION_PERSIST_KEYS),
  'household-map-actions': only(HOUSEHOLD_MAP_ACTION_PERSIST_KEYS),
  'firm-annual-review-templates': only(ANNUAL_REVIEW_TEMPLATE_PERSIST_KEYS),
  'household-map-stencils': only(HOUSEHOLD_MAP_STENCIL_PERSIST_KEYS),
  'household-map-stencil-runs': only(HOUSEHOLD_MAP_STENCIL_RUN_PERSIST_KEYS),
  'firm-profile': only(FIRM_PROFILE_PERSIST_KEYS),
  'firm-intake-templates': only(FIRM_INTAKE_TEMPLATE_PERSIST_KEYS),
  'backup-settings': only(BACKUP_SETTINGS_PERSIST_KEYS),
  'packet-configs': only(PACKET_CONFIG_PERSIST_KEYS),
  // Its history is another library's.
  'record-governance-settings': (settings) => ({
    rules: directoryAndRetentionFromBackup(settings),
  }),
  'advisor-audit-ledger': (record) => ({ ...sanitizeAuditRecord(record) }),
  // Whether it was withdrawn says nothing of who gave it and when.
  'firm-unlock-evidence': only(['unlockedAtIso', 'account']),
} satisfies Record<string, (record: JsonRecord) => JsonRecord>;

export type SourceStoreId = keyof typeof SOURCE_VIEWS;

/**
 * Tells a record that comes back from another one under its id. `leftOut` names members that this
 * very import makes anew.
 */
export function recordsAreSourceEquivalent(
  store: SourceStoreId,
  stored: unknown,
  incoming: unknown,
  leftOut: readonly string[] = [],
): boolean {
  const without = Object.fromEntries(leftOut.map((name) => [name, undefined]));
  const view = (record: unknown) =>
    canonicalJson(isPlainRecord(record) ? { ...SOURCE_VIEWS[store](record), ...without } : record);
  return view(stored) === view(incoming);
}

function only(names: readonly string[]) {
  return (record: JsonRecord): JsonRecord =>
    Object.fromEntries(names.map((name) => [name, record[name]]));
}
