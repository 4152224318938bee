import * as z from 'zod';
import {
  MAX_CPA_MEMO_CONTACT_CHARS,
  MAX_CPA_MEMO_QUESTIONS,
  MAX_CPA_MEMO_TEXT_CHARS,
  MAX_CPA_MEMO_TITLE_CHARS,
} from '../recordLimits.ts';
import { enteredText, readAs, recordId, revision } from './taxRecordFields.ts';

export const contactOf = <Text extends z.ZodType<string>>(text: Text) =>
  z.strictObject({ name: text, firmName: text, email: text, phone: text });

/** The parts that an adviser can edit while the memo is a draft. */
const editedParts = {
  title: enteredText(MAX_CPA_MEMO_TITLE_CHARS).refine((title) => title !== ''),
  questionsForCpa: z.array(enteredText(MAX_CPA_MEMO_TEXT_CHARS)).max(MAX_CPA_MEMO_QUESTIONS),
  annotation: enteredText(MAX_CPA_MEMO_TEXT_CHARS),
  advisorContact: contactOf(enteredText(MAX_CPA_MEMO_CONTACT_CHARS)),
};

const createInput = z.strictObject({
  clientId: recordId,
  planId: recordId,
  checklistId: recordId,
  ...editedParts,
});
const updateInput = z.strictObject({ expectedRevision: revision, ...editedParts });
const revisionInput = z.strictObject({ expectedRevision: revision });

export type CpaMemoCreateInput = z.output<typeof createInput>;
export type CpaMemoUpdateInput = z.output<typeof updateInput>;
/** The input for finalizing or discarding a memo. */
export type CpaMemoRevisionInput = z.output<typeof revisionInput>;

// The `clean…Input` functions return null if the input is invalid or has an unknown member.

export const cleanCreateCpaMemoInput = (value: unknown) => readAs(createInput, value);
export const cleanUpdateCpaMemoInput = (value: unknown) => readAs(updateInput, value);
export const cleanCpaMemoRevisionInput = (value: unknown) => readAs(revisionInput, value);
