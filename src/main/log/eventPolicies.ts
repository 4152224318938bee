/**
 * What a field of an event may hold: a word of a closed list, a bounded whole number, or yes or no.
 */
export type FieldPolicy =
  | { readonly kind: 'enum'; readonly words: readonly string[] }
  | { readonly kind: 'integer'; readonly min: number; readonly max: number }
  | { readonly kind: 'boolean' };

export type FieldPolicies = Readonly<Record<string, FieldPolicy>>;

export type CrashEventCode =
  keyof typeof CRASH_EVENT_FIELD_POLICIES | (typeof EVENTS_WITHOUT_FIELDS)[number];

/** Allows these words. Any other value becomes "unknown". */
const oneOf = (...words: string[]) => ({ kind: 'enum', words: [...words, 'unknown'] }) as const;
const integer = (min: number, max: number) => ({ kind: 'integer', min, max }) as const;
const boolean = { kind: 'boolean' } as const;

const count = integer(0, 1_000_000_000);
const exitCode = integer(-(2 ** 31), 2 ** 32 - 1);
const processGoneReason = oneOf(
  'clean-exit',
  'abnormal-exit',
  'killed',
  'crashed',
  'oom',
  'launch-failed',
  'integrity-failure',
);
const childProcessType = oneOf(
  'Utility',
  'Zygote',
  'Sandbox helper',
  'GPU',
  'Pepper Plugin',
  'Pepper Plugin Broker',
);
const updateHoldReason = oneOf(
  'unconfigured',
  'transient-fetch-failure',
  'security-docs-expired',
  'revocation-unavailable',
  'deny-doc-invalid',
  'deny-generation-rollback',
  'sealed-state-unreadable',
  'missing-approval-receipt',
  'staged-file-changed',
);
const updatePurgeReason = oneOf(
  'invalid-signature',
  'invalid-schema',
  'version-rollback',
  'counter-rollback',
  'hash-mismatch',
  'unhashable',
  'staged-path-outside-root',
  'denied',
  'authenticode-invalid',
  'identity-mismatch',
  'orphan',
);
const localIoFailureCode = oneOf(
  'EACCES',
  'EPERM',
  'ENOSPC',
  'EROFS',
  'EBUSY',
  'EIO',
  'ENOENT',
  'EISDIR',
  'EMFILE',
  'staged-file-changed-during-hash',
  'no-staged-path',
  'credentials-unreadable',
);
const resealStage = oneOf('os-key-protection-unavailable', 'encrypt-failed', 'write-failed');
const connectorStore = oneOf('records', 'generated-document-receipts');

/** The fields that an event may carry, in the order in which its entry lists them. */
export const CRASH_EVENT_FIELD_POLICIES = {
  'diagnostic-contract-violation': { reason: { kind: 'enum', words: ['unknown_event'] } },
  'library-migration-skipped-rows': { count },
  'render-process-gone': { reason: processGoneReason, exitCode },
  'child-process-gone': { type: childProcessType, reason: processGoneReason, exitCode },
  'teardown-failed': {
    name: oneOf(
      'sensitive-clipboard',
      'library-store',
      'audit-ledger',
      'inactivity-lock',
      'active-plan-bridge',
      'backend-instance-lock',
      'backend-server',
      'backend-endpoint',
    ),
  },
  'active-plan-bridge-unavailable': {
    reason: oneOf('retries-exhausted', 'restart-cap'),
    attempts: count,
    restarts: count,
  },
  'active-plan-bridge-runtime-error': { restarts: count },
  'active-plan-bridge-recovered': { attempts: count, restarts: count },
  'active-plan-bridge-start-failed': { attempt: count },
  'generated-document-receipt-failed': { ok: boolean },
  'connector-bootstrap-reconcile-failed': { code: localIoFailureCode },
  'auto-update-disabled': { reason: oneOf('non-production-build-profile') },
  'update-held': { reason: updateHoldReason },
  'update-purge-failed': { reason: updatePurgeReason },
  'update-rejected': { reason: updatePurgeReason },
  'update-security-unconfigured': { reason: oneOf('unconfigured') },
  'update-recall-persist-failed': { reason: oneOf('denied') },
  'update-security-state-unreadable': { reason: oneOf('unreadable') },
  'update-security-state-write-failed': { code: localIoFailureCode },
  'update-security-state-reseal-failed': { code: localIoFailureCode },
  'os-key-protection-probe': {
    phase: oneOf('startup', 'reprobe', 'late'),
    outcome: oneOf(
      'available',
      'unavailable',
      'timed-out',
      'rejected',
      'obfuscation-key',
      'canary-failed',
      'sync-unavailable',
      'os-crypt-key-absent',
    ),
    available: boolean,
    backend: oneOf('basic_text', 'gnome_libsecret', 'kwallet', 'kwallet5', 'kwallet6'),
  },
  'connector-credential-reseal-failed': { stage: resealStage },
  'library-key-reseal-failed': { stage: resealStage },
  'connector-store-load-failed': {
    store: connectorStore,
    state: oneOf('unreadable', 'malformed', 'unavailable'),
  },
  'connector-store-reseal-failed': { store: connectorStore, stage: resealStage },
  'connector-revoke-bookkeeping-incomplete': {
    record: oneOf('written', 'pending'),
    health: oneOf('written', 'failed'),
  },
  'update-staged-hash-failed': { code: localIoFailureCode },
  'probe.app-exit': { exitCode },
  'probe.renderer-console': { level: integer(0, 3) },
  'probe.render-process-gone': { reason: processGoneReason, exitCode },
  'probe.child-process-gone': { type: childProcessType, reason: processGoneReason, exitCode },
} as const satisfies Record<string, FieldPolicies>;

const EVENTS_WITHOUT_FIELDS = [
  'uncaught-exception',
  'unhandled-rejection',
  'active-plan-endpoint-rename-fallback',
  'mcp-backend.start-failed',
  'mcp-legacy-mode-rejected',
  'probe.single-instance-lock-refused',
  'probe.window-all-closed',
  'probe.app-quit',
  'probe.before-quit',
  'probe.will-quit',
  'probe.browser-window-created',
  'probe.ready-to-show',
  'probe.window-closed',
  'probe.did-fail-load',
  // Updates
  'auto-update-error',
  'auto-update-check-failed',
  // The AI backend
  'mcp-backend-uncaught-exception',
  'mcp-backend-unhandled-rejection',
  'mcp-backend-endpoint-rename-fallback',
  'mcp-backend-endpoint-republish-failed',
  'mcp-backend-library-open-failed',
  'mcp-backend-audit-ledger-open-failed',
  'mcp-backend-route-failed',
  'mcp-backend-server-error',
  'mcp-backend.already-running',
  'mcp-backend.runtime-crashed',
  'audit-ledger-access-record-failed',
  // The audit ledger
  'audit-ledger-grant-record-failed',
  'audit-ledger-rotation-record-failed',
  'audit-ledger-list-failed',
  // The library
  'library-open-failed',
  'library-lock-recompute-failed',
  'complete-backup-startup-failed',
  'rolling-backup-failed',
  'offboarding-recovery-failed',
  'restore-activation-recovery-blocked',
  'backup-folder-choose-failed',
  'complete-export-manual-failed',
  'complete-export-verify-failed',
  'complete-restore-preview-failed',
  'complete-restore-apply-failed',
  'complete-export-offboarding-failed',
  'offboarding-cleanup-retry-failed',
  'offboarding-delete-failed',
  'mcp-library-save-failed',
  'plan-record-export-failed',
  'migration-report-save-failed',
  'pm.queue.export_failed',
  'pm.queue.failed',
  'pm.scans.failed',
  'pm.reviews.failed',
  // The library's families of methods
  'library-clients-and-plans-failed',
  'library-baselines-failed',
  'library-household-maps-failed',
  'library-intakes-failed',
  'library-tax-checklists-failed',
  'library-cpa-memos-failed',
  'library-rollover-reviews-failed',
  'library-firm-settings-failed',
  'library-meeting-decisions-failed',
  'library-plan-records-failed',
  'library-audit-ledger-failed',
] as const;

export const CRASH_EVENT_CODES = [
  ...(Object.keys(CRASH_EVENT_FIELD_POLICIES) as (keyof typeof CRASH_EVENT_FIELD_POLICIES)[]),
  ...EVENTS_WITHOUT_FIELDS,
] as const satisfies readonly CrashEventCode[];
