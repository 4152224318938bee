import type { IntakeDecision, SourceLocator } from '#engine/imports/importReview.ts';
import type { IntakeCandidate, IntakeSource } from './intakeSessionBody.ts';

/**
 * A group of intake sessions, for clients who come over from another planning program together.
 */
export interface MigrationBatchBody extends BatchCompletion {
  readonly bodyVersion: 1;
  readonly batchId: string;
  readonly entries: readonly MigrationBatchEntry[];
  /**
   * A summary of each entry that was not excluded, made when the batch was completed. Batches from
   * archives have none.
   */
  readonly frozenEntries?: readonly FrozenMigrationEntry[];
}

interface BatchCompletion {
  readonly completedAtIso?: string;
  readonly completedByAccount?: string;
  readonly completionSummary?: {
    readonly included: number;
    readonly excluded: number;
    readonly approvedPlans: number;
  };
}

export interface MigrationBatchEntry {
  readonly id: string;
  readonly clientId: string;
  /** When the client was created. A client with the same id but another time is a different one. */
  readonly clientCreatedAtIso: string;
  readonly clientName: string;
  readonly sessionId: string;
  readonly source: IntakeSource;
  readonly clientApproval?: { readonly approvedAtIso: string; readonly approvedByAccount: string };
  readonly exclusion?: {
    readonly reason: string;
    readonly excludedAtIso: string;
    readonly excludedByAccount: string;
  };
}

export interface FrozenMigrationEntry
  extends Pick<
    MigrationBatchEntry,
    'clientId' | 'clientName' | 'sessionId' | 'source' | 'clientApproval'
  > {
  readonly entryId: string;
  readonly approvedPlanId: string;
  readonly candidates: readonly (Pick<IntakeCandidate, 'id' | 'target' | 'label' | 'confidence'> & {
    readonly locator: SourceLocator;
    readonly decision: IntakeDecision['state'];
  })[];
  readonly unresolved: {
    readonly candidateCount: number;
    readonly pendingCount: number;
    readonly noteCount: number;
    readonly documentPageLocators?: readonly number[];
    readonly notes?: readonly { readonly label: string }[];
  };
}

/**
 * A batch with the state of each entry, which `composeMigrationBatch` determines whenever the batch
 * is read.
 */
export interface MigrationBatch extends BatchCompletion {
  readonly id: string;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
  readonly entries: readonly MigrationBatchEntryView[];
  /** Set on the placeholder for an unreadable batch. */
  readonly corrupted?: true;
}

export interface MigrationBatchEntryView extends MigrationBatchEntry {
  readonly state: MigrationEntryState;
  readonly attention: readonly MigrationAttention[];
  readonly approvedPlanId?: string;
}

export type MigrationEntryState =
  | 'excluded'
  | 'completed'
  | 'needs-attention'
  | 'approval-needed'
  | 'follow-up'
  | 'ready-for-review';

export type MigrationAttention =
  | 'SESSION_MISSING'
  | 'SESSION_UNREADABLE'
  | 'CLIENT_BINDING_CHANGED'
  | 'SOURCE_BINDING_CHANGED'
  | 'CLIENT_MISSING'
  | 'CLIENT_SNAPSHOT_CHANGED'
  | 'CLIENT_APPROVAL_REQUIRED'
  | 'SESSION_NOT_APPROVED'
  | 'APPROVED_PLAN_MISSING'
  | 'APPROVED_PLAN_WRONG_CLIENT';
