import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type {
  IntakeCreateRequest,
  IntakeSessionPatch,
} from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import type { IntakeDecision } from '#engine/imports/importReview.ts';
import { request } from '../channelTable.ts';
import type { WrittenFile } from '../writtenFile.ts';
import { libraryRead, libraryWrite, optionalText, recordInput } from './libraryMethod.ts';

const id = z.string().min(1);

/** Intake sessions: data that clients bring, to be reviewed and made part of a plan. */
export const intakeChannels = {
  /**
   * Without an id, lists the sessions of all clients. Newest first, with unreadable ones after all
   * others.
   */
  listSessions: libraryRead('desktop:intake:list-sessions', optionalText).gives<
    readonly IntakeSession[]
  >(),
  loadSession: libraryRead('desktop:intake:load-session', id).answers<IntakeSession>(),
  createSession: libraryWrite(
    'desktop:intake:create-session',
    recordInput<IntakeCreateRequest>(),
  ).answers<IntakeSession>(),
  updateSession: libraryWrite(
    'desktop:intake:update-session',
    id,
    recordInput<IntakeSessionPatch>(),
  ).answers<IntakeSession>(),
  deleteSession: libraryWrite('desktop:intake:delete-session', id).answers<null>(),
  /** The two ids are those of the session and of the candidate. */
  setDecision: libraryWrite(
    'desktop:intake:set-decision',
    id,
    id,
    recordInput<IntakeDecision>(),
  ).answers<IntakeSession>(),
  /**
   * Chooses which value of the saved plan the candidate renews. Without a choice, it renews none.
   */
  setRefreshTarget: libraryWrite(
    'desktop:intake:set-refresh-target',
    id,
    id,
    recordInput<string | undefined>(),
  ).answers<IntakeSession>(),
  /**
   * Approves a session. For a new plan, pass its text as the reviewer saw it. For a session that
   * renews a saved plan, pass nothing.
   */
  approve: libraryWrite(
    'desktop:intake:approve',
    id,
    recordInput<string | undefined>(),
  ).answers<IntakeApproval>(),
};

export interface IntakeApproval extends PlanSummary {
  /** False if the session was to renew a plan, but changed nothing in it. */
  readonly planWritten: boolean;
}

/** Migration batches: groups of clients who come from another planner. */
export const migrationChannels = {
  /** The newest first. */
  listBatches: libraryRead('desktop:migrations:list-batches').gives<readonly MigrationBatch[]>(),
  loadBatch: libraryRead('desktop:migrations:load-batch', id).answers<MigrationBatch>(),
  /** Takes the ids of intake sessions. */
  createBatch: libraryWrite(
    'desktop:migrations:create-batch',
    recordInput<readonly string[]>(),
  ).answers<MigrationBatch>(),
  /**
   * Records that a client has approved the migration. The two ids are those of the batch and of its
   * entry.
   */
  recordApproval: libraryWrite(
    'desktop:migrations:record-approval',
    id,
    id,
  ).answers<MigrationBatch>(),
  /** Excludes an entry from the batch. The last parameter is the reason. */
  excludeEntry: libraryWrite(
    'desktop:migrations:exclude-entry',
    id,
    id,
    recordInput<string>(),
  ).answers<MigrationBatch>(),
  completeBatch: libraryWrite('desktop:migrations:complete-batch', id).answers<MigrationBatch>(),
  deleteBatch: libraryWrite('desktop:migrations:delete-batch', id).answers<null>(),
};

export const migrationReportChannels = {
  /**
   * Asks where to save a report on a completed migration, or on what still prevents its completion.
   */
  saveReport: request('desktop:migrations:save-report', id, z.enum(['complete', 'errors'])).answers<
    WrittenFile | Refusal
  >(refuse('not_allowed')),
};
