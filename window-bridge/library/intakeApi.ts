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

/** What clients bring, until it has become a plan. */
export const intakeChannels = {
  /** Of one client, or of all. The newest first, and last those that cannot be read. */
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
  /** Takes the session and the candidate. */
  setDecision: libraryWrite(
    'desktop:intake:set-decision',
    id,
    id,
    recordInput<IntakeDecision>(),
  ).answers<IntakeSession>(),
  /** Which amount of the saved plan the candidate renews; none where it is left out. */
  setRefreshTarget: libraryWrite(
    'desktop:intake:set-refresh-target',
    id,
    id,
    recordInput<string | undefined>(),
  ).answers<IntakeSession>(),
  /** With the new plan's text as the reviewer saw it. A saved plan that is renewed needs none. */
  approve: libraryWrite(
    'desktop:intake:approve',
    id,
    recordInput<string | undefined>(),
  ).answers<IntakeApproval>(),
};

export interface IntakeApproval extends PlanSummary {
  /** False where a renewed plan stayed as it was. */
  readonly planWritten: boolean;
}

/** Clients who come over from another planner together. */
export const migrationChannels = {
  /** The newest first. */
  listBatches: libraryRead('desktop:migrations:list-batches').gives<readonly MigrationBatch[]>(),
  loadBatch: libraryRead('desktop:migrations:load-batch', id).answers<MigrationBatch>(),
  /** Takes the ids of intake sessions. */
  createBatch: libraryWrite(
    'desktop:migrations:create-batch',
    recordInput<readonly string[]>(),
  ).answers<MigrationBatch>(),
  /** Notes that the client agreed. Takes the batch and the entry. */
  recordApproval: libraryWrite(
    'desktop:migrations:record-approval',
    id,
    id,
  ).answers<MigrationBatch>(),
  /** With the reason. */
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
  /** Asks where to save what was completed, or what is still in its way. */
  saveReport: request('desktop:migrations:save-report', id, z.enum(['complete', 'errors'])).answers<
    WrittenFile | Refusal
  >(refuse('not_allowed')),
};
