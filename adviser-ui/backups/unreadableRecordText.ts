/**
 * Names the unreadable record that stops every complete backup, and says how to get rid of it, if
 * that is safe.
 */
export function unreadableRecordText(
  storeId: string,
  clientName: string | null,
  /** The day of the last successful backup. Null if there is none. */
  day: string | null,
): string {
  const [name, way] = RECORDS[storeId] ?? [`what the library has stored (${storeId})`];
  const whose = clientName === null ? '' : ` of ${clientName}`;
  return `${name}${whose} cannot be read. ${wayOut(way, day)}`.trimEnd();
}

type Way = 'delete' | 'delete-plan' | 'delete-client' | 'save' | 'replace';

function wayOut(way: Way | undefined, day: string | null): string {
  switch (way) {
    case 'save':
      return 'Save them again.';
    case 'delete':
      return day ? `Delete it, then restore it from the backup of ${day}.` : 'Delete it.';
    case 'delete-plan':
      return `It can only be deleted with its plan. ${day ? `Delete the plan, ${restored(day)}` : ''}`;
    case 'delete-client':
      return `It can only be deleted with its client. ${day ? `In the library, archive the client and remove the archived ones, ${restored(day)}` : ''}`;
    case 'replace':
      return day ? `Restore the backup of ${day}, and choose to use its firm profile.` : '';
    default:
      return day ? `The backup of ${day} is still good.` : '';
  }
}

function restored(day: string): string {
  return `then restore the backup of ${day}. What changed there since then is lost.`;
}

/**
 * The name of one record of each store, and the way to get rid of it. Without a `way`, no advice is
 * given, because there is no safe one.
 */
const RECORDS: Readonly<Record<string, readonly [name: string, way?: Way]>> = {
  clients: ['a client record', 'delete-client'],
  plans: ['a plan', 'delete'],
  'plan-history': ['an earlier version of a plan', 'delete-plan'],
  'plan-baselines': ['a locked baseline', 'delete-client'],
  'meeting-decisions': ['a meeting decision', 'delete-client'],
  'intake-sessions': ['an intake', 'delete'],
  'migration-batches': ['a migration', 'delete'],
  'tax-checklists': ['a tax checklist', 'delete-client'],
  'cpa-memos': ['a CPA discussion memo', 'delete-client'],
  'rollover-reviews': ['an annual rollover review', 'delete-client'],
  'scan-sessions': ['a scan', 'delete'],
  'scan-entries': ['a scan', 'delete'],
  'review-queue-items': ['a finding of the review queue', 'delete-client'],
  'annual-reviews': ['an annual review', 'delete-client'],
  'household-map-annotations': ['a discovery note', 'delete-client'],
  'household-map-actions': ['a discovery follow-up', 'delete-client'],
  'household-map-stencil-runs': ['a discovery checklist', 'delete-client'],
  'packet-configs': ['a client packet', 'delete-plan'],
  'plan-records': ['a plan record', 'delete-client'],
  'firm-profile': ['the firm profile', 'replace'],
  'firm-intake-templates': ['the firm’s intake templates', 'save'],
  'firm-annual-review-templates': ['the firm’s annual review templates'],
  'household-map-stencils': ['the firm’s discovery stencils'],
  'backup-settings': ['the backup settings', 'save'],
  'record-governance-settings': ['the firm’s rules for plan records'],
  'advisor-audit-ledger': ['the firm’s audit ledger'],
  'firm-unlock-evidence': ['the firm’s audit ledger'],
};
