import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import {
  PLAN_RECORD_STATUSES,
  validPersistedNote,
  validPlanRecordId,
} from '#archive-parser/records/planRecords/planRecordChecks.ts';
import type {
  ListedPlanRecord,
  PlanRecordImportCounts,
  PlanRecordVersions,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { PlanRecordRetentionPreview } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import {
  MAX_PLAN_RECORD_IMPORT_CHARS,
  MAX_PLAN_RECORD_NOTE_CHARS,
  MAX_PLAN_RECORD_RATIONALE_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { request } from '../channelTable.ts';
import type { WrittenFile } from '../writtenFile.ts';
import { backupEntries, libraryRead, libraryWrite, restoredClientIds } from './libraryMethod.ts';

const id = z.custom<string>(validPlanRecordId);
const revision = z.int().min(1);
const filter = z.object({
  clientId: id.optional(),
  sourcePlanId: id.optional(),
  /** A filter by status also leaves out unreadable records. */
  status: z.enum(PLAN_RECORD_STATUSES).optional(),
});

/**
 * Plan records: the evidence of what advisers presented to their clients. Changes are refused while
 * no adviser is acting.
 */
export const planRecordChannels = {
  /** Newest first, without the long texts of the records. */
  listPlanRecords: libraryRead('desktop:library:list-plan-records', filter.optional()).answers<
    readonly ListedPlanRecord[]
  >(),
  loadPlanRecord: libraryRead('desktop:library:load-plan-record', id).answers<StoredPlanRecord>(),
  /** Returns the versions that this program stores in new records. */
  getPlanRecordHostIdentity: libraryRead(
    'desktop:library:get-plan-record-host-identity',
  ).answers<PlanRecordVersions>(),

  /**
   * Stores a plan or a baseline with its results as a draft record. The desktop process reads the
   * plan from the library and calculates the results itself.
   */
  createPlanRecordDraft: libraryWrite(
    'desktop:library:create-plan-record-draft',
    z.object({
      source: z.discriminatedUnion('kind', [
        z.object({ kind: z.literal('plan'), planId: id }),
        z.object({ kind: z.literal('baseline'), baselineId: id }),
      ]),
      predecessorRecordId: id.nullable(),
      rationale: z.custom<string>((text) =>
        validPersistedNote(text, MAX_PLAN_RECORD_RATIONALE_CHARS),
      ),
    }),
  ).answers<StoredPlanRecord>(),
  submitPlanRecord: libraryWrite(
    'desktop:library:submit-plan-record',
    id,
    revision,
  ).answers<StoredPlanRecord>(),
  withdrawPlanRecord: libraryWrite(
    'desktop:library:withdraw-plan-record',
    id,
    revision,
  ).answers<StoredPlanRecord>(),
  /** Makes a record the approved one of its plan. */
  approvePlanRecord: libraryWrite(
    'desktop:library:approve-plan-record',
    id,
    z.object({
      expectedRevision: revision,
      attestedSelfApproval: z.boolean(),
      approvalNote: z.custom<string>((text) =>
        validPersistedNote(text, MAX_PLAN_RECORD_NOTE_CHARS, true),
      ),
    }),
  ).answers<StoredPlanRecord>(),
  discardPlanRecordDraft: libraryWrite(
    'desktop:library:discard-plan-record-draft',
    id,
    revision,
  ).answers<null>(),

  /** Lists the records whose contents can be deleted now by the firm's retention rule. */
  previewPlanRecordRetention: libraryRead(
    'desktop:library:preview-plan-record-retention',
  ).answers<PlanRecordRetentionPreview>(),
  /** Removes the contents of these records for good, all or none. */
  applyPlanRecordRetention: libraryWrite(
    'desktop:library:apply-plan-record-retention',
    z.object({
      expectedSettingsRevision: z.int().min(0),
      recordIds: z
        .array(z.string().min(1))
        .min(1)
        .refine((ids) => new Set(ids).size === ids.length),
    }),
  ).answers<{ readonly purgedIds: readonly string[] }>(),

  /**
   * Returns the full records of one client or of all, for a backup. Refused if one is unreadable,
   * because the backup would lack it without notice.
   */
  exportPlanRecords: libraryRead('desktop:library:export-plan-records', id.optional()).answers<
    readonly StoredPlanRecord[]
  >(),
  importPlanRecords: libraryWrite(
    'desktop:library:import-plan-records',
    backupEntries(MAX_PLAN_RECORD_IMPORT_CHARS),
    restoredClientIds,
  ).answers<PlanRecordImportCounts>(),
  /** Decides on an imported approved record that was set aside. */
  resolveImportedPlanRecordFork: libraryWrite(
    'desktop:library:resolve-imported-plan-record-fork',
    id,
    z.object({
      expectedRevision: revision,
      resolution: z.enum(['supersede', 'keep-quarantined']),
    }),
  ).answers<StoredPlanRecord>(),
};

export const planRecordsPackageChannels = {
  /** Asks where to save these records, and writes them into a file that is not encrypted. */
  savePlanRecordsPackage: request(
    'desktop:library:save-plan-records-package',
    z.array(z.string()),
  ).answers<WrittenFile | Refusal>(refuse('invalid_input')),
};
