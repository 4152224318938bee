/*
 * Defines what callers may send to create or change a tax checklist, and derives the input types
 * from the same schemas. An unknown value goes through one of the `clean…Input` functions, which
 * hand it to `readAs` with the matching schema and return the typed input or null. The objects are
 * strict, so a misspelled member is refused and not silently dropped.
 */
import * as z from 'zod';
import { areDistinct } from '../recordKinds.ts';
import {
  MAX_TAX_CHECKLIST_ITEMS,
  MAX_TAX_CHECKLIST_JSON_CHARS,
  MAX_TAX_CHECKLIST_TEXT_CHARS,
} from '../recordLimits.ts';
import { workflowFields } from './taxChecklistItems.ts';
import { TAX_CHECKLIST_STATUSES } from './taxChecklistStatus.ts';
import {
  actionId,
  enteredText,
  fingerprint,
  jsonText,
  objectivePolicyId,
  readAs,
  recordId,
  revision,
  sha256,
} from './taxRecordFields.ts';

const expectedRevision = revision;
const text = enteredText(MAX_TAX_CHECKLIST_TEXT_CHARS);
/**
 * The check sees the text after its outer spaces were removed, so a text of spaces alone is
 * refused, too.
 */
const requiredText = text.refine((entered) => entered !== '');

/** Two compared plans, and the three documents that resulted from the comparison. */
export const comparedRun = (maxJsonChars: number) => ({
  clientId: recordId,
  planId: recordId,
  baselineId: recordId,
  planDocumentSha256: sha256,
  baselineSnapshotHash: fingerprint,
  proposalSnapshotHash: fingerprint,
  evaluationHash: fingerprint,
  viewHash: fingerprint,
  tradeoffsHash: fingerprint,
  objectivePolicyId,
  evaluationJson: jsonText(maxJsonChars),
  viewJson: jsonText(maxJsonChars),
  tradeoffsJson: jsonText(maxJsonChars),
});

/**
 * The ids must differ, so ['a', 'a'] is refused. Items are later built in the order of this list.
 */
const createInput = z.strictObject({
  ...comparedRun(MAX_TAX_CHECKLIST_JSON_CHARS),
  /** The actions of the view that are adopted. */
  actionIds: z.array(actionId).min(1).max(MAX_TAX_CHECKLIST_ITEMS).refine(areDistinct),
});

const addItemInput = z.strictObject({ checklistId: recordId, expectedRevision, actionId });

/**
 * The notes are nullable but not optional, so an update has to send the full set. A note that is
 * to stay must be sent again.
 */
const updateItemInput = z.strictObject({ expectedRevision, actionId, ...workflowFields(text) });

/**
 * `verification` may be left out, but not for 'executed', where a missing or blank text fails.
 * This matches the stored item schema, which refuses an executed item without verification.
 */
const transitionInput = z
  .strictObject({
    expectedRevision,
    actionId,
    status: z.enum(TAX_CHECKLIST_STATUSES),
    verification: z.exactOptional(text),
  })
  .refine(({ status, verification }) => status !== 'executed' || Boolean(verification));

const supersedeInput = z.strictObject({ expectedRevision, reason: requiredText });

/**
 * The output types describe the values after parsing, when the texts are already trimmed.
 */
export type TaxChecklistCreateInput = z.output<typeof createInput>;
export type TaxChecklistAddItemInput = z.output<typeof addItemInput>;
export type TaxChecklistUpdateItemInput = z.output<typeof updateItemInput>;
export type TaxChecklistTransitionInput = z.output<typeof transitionInput>;
export type TaxChecklistSupersedeInput = z.output<typeof supersedeInput>;

// The `clean…Input` functions return null if the input is invalid or has an unknown member.

export const cleanCreateTaxChecklistInput = (value: unknown) => readAs(createInput, value);
export const cleanAddTaxChecklistItemInput = (value: unknown) => readAs(addItemInput, value);
export const cleanUpdateTaxChecklistItemInput = (value: unknown) => readAs(updateItemInput, value);
export const cleanTransitionTaxChecklistItemInput = (value: unknown) =>
  readAs(transitionInput, value);
export const cleanSupersedeTaxChecklistInput = (value: unknown) => readAs(supersedeInput, value);
