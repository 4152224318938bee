import { z } from 'zod';
import type { ImportCounts } from '#archive-parser/records/answers.ts';
import { isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  MAX_CPA_MEMO_IMPORT_CHARS,
  MAX_ROLLOVER_REVIEW_IMPORT_CHARS,
  MAX_TAX_CHECKLIST_IMPORT_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import type {
  CpaMemoRecord,
  CpaMemoSummary,
} from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type {
  CpaMemoCreateInput,
  CpaMemoRevisionInput,
  CpaMemoUpdateInput,
} from '#archive-parser/records/taxRecords/cpaMemoInputs.ts';
import type {
  RolloverReviewCreateInput,
  RolloverReviewRecord,
  RolloverReviewSummary,
  RolloverReviewUpdateInput,
} from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import type {
  TaxChecklistRecord,
  TaxChecklistSummary,
} from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type {
  TaxChecklistAddItemInput,
  TaxChecklistCreateInput,
  TaxChecklistSupersedeInput,
  TaxChecklistTransitionInput,
  TaxChecklistUpdateItemInput,
} from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import {
  backupEntries,
  libraryRead,
  libraryWrite,
  recordInput,
  restoredClientIds,
} from './libraryMethod.ts';

const id = z.string();

// A filter consists of ids. A missing id does not narrow the list, and other members are ignored.
const optionalId = z.custom<string>(isRecordId).optional();
const ofPlan = z.object({ clientId: optionalId, planId: optionalId });

/** Tax checklists: the tax actions that households have adopted. */
export const taxChecklistChannels = {
  listTaxChecklists: libraryRead('desktop:library:list-tax-checklists', ofPlan.optional()).answers<
    readonly TaxChecklistSummary[]
  >(),
  loadTaxChecklist: libraryRead(
    'desktop:library:load-tax-checklist',
    id,
  ).answers<TaxChecklistRecord>(),
  /** Returns the full records for a backup, without unreadable ones. */
  exportTaxChecklists: libraryRead(
    'desktop:library:export-tax-checklists',
    ofPlan.optional(),
  ).answers<readonly TaxChecklistRecord[]>(),

  /**
   * Creates a checklist from actions of a tax strategy, with the documents on which they are based.
   */
  createTaxChecklist: libraryWrite(
    'desktop:library:create-tax-checklist',
    recordInput<TaxChecklistCreateInput>(),
  ).answers<TaxChecklistRecord>(),
  addTaxChecklistItem: libraryWrite(
    'desktop:library:add-tax-checklist-item',
    recordInput<TaxChecklistAddItemInput>(),
  ).answers<TaxChecklistRecord>(),
  /** Changes what the adviser has entered for an action, such as its deadline. */
  updateTaxChecklistItem: libraryWrite(
    'desktop:library:update-tax-checklist-item',
    id,
    recordInput<TaxChecklistUpdateItemInput>(),
  ).answers<TaxChecklistRecord>(),
  /**
   * Changes the status of an action. `isLegalTaxChecklistTransition` tells which status may follow
   * which.
   */
  transitionTaxChecklistItem: libraryWrite(
    'desktop:library:transition-tax-checklist-item',
    id,
    recordInput<TaxChecklistTransitionInput>(),
  ).answers<TaxChecklistRecord>(),
  /** Supersedes a checklist for good, with all items that are still open. */
  supersedeTaxChecklist: libraryWrite(
    'desktop:library:supersede-tax-checklist',
    id,
    recordInput<TaxChecklistSupersedeInput>(),
  ).answers<TaxChecklistRecord>(),
  importTaxChecklists: libraryWrite(
    'desktop:library:import-tax-checklists',
    backupEntries(MAX_TAX_CHECKLIST_IMPORT_CHARS),
    restoredClientIds,
  ).answers<ImportCounts>(),
};

const ofChecklist = ofPlan.extend({ checklistId: optionalId });

/** CPA memos: what advisers ask the tax preparers of their clients. */
export const cpaMemoChannels = {
  listCpaMemos: libraryRead('desktop:library:list-cpa-memos', ofChecklist.optional()).answers<
    readonly CpaMemoSummary[]
  >(),
  loadCpaMemo: libraryRead('desktop:library:load-cpa-memo', id).answers<CpaMemoRecord>(),
  /** Returns the full records for a backup, without unreadable ones. */
  exportCpaMemos: libraryRead('desktop:library:export-cpa-memos', ofChecklist.optional()).answers<
    readonly CpaMemoRecord[]
  >(),

  /** Creates a draft from a tax checklist as it is now. */
  createCpaMemo: libraryWrite(
    'desktop:library:create-cpa-memo',
    recordInput<CpaMemoCreateInput>(),
  ).answers<CpaMemoRecord>(),
  updateCpaMemo: libraryWrite(
    'desktop:library:update-cpa-memo',
    id,
    recordInput<CpaMemoUpdateInput>(),
  ).answers<CpaMemoRecord>(),
  /** Finalizes a draft. The memo can never be changed afterwards. */
  finalizeCpaMemo: libraryWrite(
    'desktop:library:finalize-cpa-memo',
    id,
    recordInput<CpaMemoRevisionInput>(),
  ).answers<CpaMemoRecord>(),
  discardCpaMemoDraft: libraryWrite(
    'desktop:library:discard-cpa-memo-draft',
    id,
    recordInput<CpaMemoRevisionInput>(),
  ).answers<null>(),
  importCpaMemos: libraryWrite(
    'desktop:library:import-cpa-memos',
    backupEntries(MAX_CPA_MEMO_IMPORT_CHARS),
    restoredClientIds,
  ).answers<ImportCounts>(),
};

const ofPriorChecklist = ofPlan.extend({ priorChecklistId: optionalId });

/** Rollover reviews: each compares a tax checklist with a later calculation for the same plan. */
export const rolloverReviewChannels = {
  listRolloverReviews: libraryRead(
    'desktop:library:list-rollover-reviews',
    ofPriorChecklist.optional(),
  ).answers<readonly RolloverReviewSummary[]>(),
  loadRolloverReview: libraryRead(
    'desktop:library:load-rollover-review',
    id,
  ).answers<RolloverReviewRecord>(),
  /** Returns the full records for a backup, without unreadable ones. */
  exportRolloverReviews: libraryRead(
    'desktop:library:export-rollover-reviews',
    ofPriorChecklist.optional(),
  ).answers<readonly RolloverReviewRecord[]>(),

  createRolloverReview: libraryWrite(
    'desktop:library:create-rollover-review',
    recordInput<RolloverReviewCreateInput>(),
  ).answers<RolloverReviewRecord>(),
  /** Changes the adviser's note, and can mark the review as discussed. */
  updateRolloverReview: libraryWrite(
    'desktop:library:update-rollover-review',
    id,
    recordInput<RolloverReviewUpdateInput>(),
  ).answers<RolloverReviewRecord>(),
  importRolloverReviews: libraryWrite(
    'desktop:library:import-rollover-reviews',
    backupEntries(MAX_ROLLOVER_REVIEW_IMPORT_CHARS),
    restoredClientIds,
  ).answers<ImportCounts>(),
};
