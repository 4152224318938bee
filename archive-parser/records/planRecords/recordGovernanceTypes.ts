import * as z from 'zod';
import { isAccountUuid, isAdvisorName } from '../firm/advisorIdentity.ts';
import { MAX_PLAN_RECORD_ADVISORS, MAX_PLAN_RECORD_HISTORY } from '../recordLimits.ts';
import type { PlanRecordStatus } from './planRecordChecks.ts';
import { advisor, instant, type Kept, note, revision, sha256 } from './planRecordFields.ts';

export const RECORD_GOVERNANCE_FORMAT_VERSION = 1;
export const MIN_RETENTION_YEARS = 1;
export const MAX_RETENTION_YEARS = 50;

/** Converts ids to lower case, so that the same person always has the same id. */
const accountId = z.custom<string>(isAccountUuid).transform((id) => id.toLowerCase());

const advisorIdentities = z
  .array(z.object({ accountId, displayName: z.custom<string>(isAdvisorName), active: z.boolean() }))
  .max(MAX_PLAN_RECORD_ADVISORS)
  .refine((listed) => new Set(listed.map((one) => one.accountId)).size === listed.length);

const retention = z.union([
  z
    .object({ supersededContent: z.literal('keep-forever'), years: z.null().optional() })
    .transform(({ supersededContent }) => ({ supersededContent })),
  z.object({
    supersededContent: z.literal('review-after-years'),
    years: z.int().min(MIN_RETENTION_YEARS).max(MAX_RETENTION_YEARS),
  }),
]);

const rules = { advisorIdentities, retention };
const step = { revision, actor: advisor, atIso: instant, reason: note };

const historyEntry = z.union([
  z.object({
    kind: z.literal('directory-transition').default('directory-transition'),
    ...step,
    /** Null where the directory came from a backup. */
    beforeDirectorySha256: sha256.nullable(),
    afterDirectorySha256: sha256,
  }),
  z.object({
    kind: z.enum(['proposal', 'proposal-cancelled', 'proposal-superseded']),
    ...step,
    proposedByAccountId: accountId,
    proposedDirectorySha256: sha256,
  }),
]);

const settingsSchema = z.object({
  formatVersion: z.literal(RECORD_GOVERNANCE_FORMAT_VERSION),
  revision,
  ...rules,
  pendingProposal: z
    .object({ proposedByAccountId: accountId, proposedAtIso: instant, ...rules, reason: note })
    .nullable()
    .default(null),
  /** Oldest first. */
  history: z.array(historyEntry).max(MAX_PLAN_RECORD_HISTORY),
  updatedAtIso: instant,
  restoredFromBackup: z.boolean().default(false),
});

const changeSchema = z.object({
  /** 0 if there are no settings yet. */
  expectedRevision: z.int().min(0),
  ...rules,
  reason: note,
});

/**
 * The firm's directory of advisers for its plan records, and how long the contents of closed
 * records are kept.
 */
export type RecordGovernanceSettings = Kept<z.output<typeof settingsSchema>>;
export type RecordGovernanceRules = Pick<
  RecordGovernanceSettings,
  'advisorIdentities' | 'retention'
>;
export type RecordAdvisorIdentity = RecordGovernanceSettings['advisorIdentities'][number];
export type RecordRetentionSetting = RecordGovernanceSettings['retention'];
export type GovernanceHistoryEntry = RecordGovernanceSettings['history'][number];
/** The complete new directory and retention rule, not only what differs. */
export type RecordGovernanceChange = Kept<z.output<typeof changeSchema>>;

/** Which records may lose their contents now, and under which rule. */
export interface PlanRecordRetentionPreview {
  /** 0 if there are no settings yet. */
  readonly settingsRevision: number;
  readonly retention: RecordRetentionSetting;
  readonly eligible: readonly RetentionCandidate[];
}

export interface RetentionCandidate {
  readonly id: string;
  readonly clientId: string;
  readonly sourcePlanId: string;
  readonly status: PlanRecordStatus;
  readonly expectedRevision: number;
  /** When the record was closed for good. */
  readonly terminalAtIso: string;
}

export function parseRecordGovernanceSettings(value: unknown): RecordGovernanceSettings | null {
  return settingsSchema.safeParse(value).data ?? null;
}

export function parseRecordGovernanceChange(value: unknown): RecordGovernanceChange | null {
  return changeSchema.safeParse(value).data ?? null;
}

/**
 * Returns the parts of backed-up settings that a restore uses. Their history is left out, because
 * it is another library's.
 */
export function directoryAndRetentionFromBackup(value: unknown): RecordGovernanceRules | null {
  return z.object(rules).safeParse(value).data ?? null;
}
