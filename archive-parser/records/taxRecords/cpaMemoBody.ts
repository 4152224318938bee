import * as z from 'zod';
import type { RefusalReason } from '../answers.ts';
import {
  MAX_CPA_MEMO_CONTACT_CHARS,
  MAX_CPA_MEMO_JSON_CHARS,
  MAX_CPA_MEMO_QUESTIONS,
  MAX_CPA_MEMO_TEXT_CHARS,
  MAX_CPA_MEMO_TITLE_CHARS,
} from '../recordLimits.ts';
import { type CpaMemoRevisionInput, type CpaMemoUpdateInput, contactOf } from './cpaMemoInputs.ts';
import {
  actorOrNull,
  adoptedFrom,
  instant,
  jsonText,
  recordId,
  recordProvenance,
  revision,
  sha256,
  storedText,
} from './taxRecordFields.ts';

export const CPA_MEMO_FORMAT_VERSION = 1;

const documentText = jsonText(MAX_CPA_MEMO_JSON_CHARS);

export const cpaMemoBodySchema = z
  .object({
    formatVersion: z.literal(CPA_MEMO_FORMAT_VERSION),
    memoId: recordId,
    clientId: recordId,
    planId: recordId,
    checklistId: recordId,
    /**
     * The checklist's revision when the memo was drafted. `checklistProvenance` is from the same
     * time.
     */
    checklistRevision: revision,
    checklistProvenance: recordProvenance,
    ...adoptedFrom,
    clientFactsJson: documentText,
    itemsJson: documentText,
    /** The checklist's tradeoffs. */
    effectsJson: documentText,
    /** The checklist's opportunity view. */
    actionsEvidenceJson: documentText,
    /**
     * The digest of all members above but `formatVersion`, and of the author and time of the draft.
     */
    sealedSha256: sha256,

    title: storedText(MAX_CPA_MEMO_TITLE_CHARS).refine((title) => title !== ''),
    questionsForCpa: z.array(z.string().max(MAX_CPA_MEMO_TEXT_CHARS)).max(MAX_CPA_MEMO_QUESTIONS),
    annotation: z.string().max(MAX_CPA_MEMO_TEXT_CHARS),
    advisorContact: contactOf(storedText(MAX_CPA_MEMO_CONTACT_CHARS)),

    status: z.enum(['draft', 'finalized']),
    provenance: recordProvenance,
    actor: actorOrNull,
    finalizedBy: actorOrNull,
    revision,
    createdAtIso: instant,
    updatedAtIso: instant,
    finalizedAtIso: instant.nullable(),
  })
  .refine(({ status, finalizedAtIso, finalizedBy }) =>
    status === 'finalized'
      ? finalizedAtIso !== null && finalizedBy !== ''
      : finalizedAtIso === null && finalizedBy === null,
  );

/**
 * An adviser's questions to a household's tax preparer about a checklist, with a copy of the
 * checklist's actions as they were when the memo was drafted.
 */
export type CpaMemoBody = z.output<typeof cpaMemoBodySchema>;

type LongMember =
  | 'clientFactsJson'
  | 'itemsJson'
  | 'effectsJson'
  | 'actionsEvidenceJson'
  | 'questionsForCpa'
  | 'annotation'
  | 'advisorContact';

export interface CpaMemoSummary extends Omit<CpaMemoBody, 'formatVersion' | 'memoId' | LongMember> {
  readonly id: string;
  readonly corrupted?: true;
}

/** A memo in the form that the window, exports and backups use. */
export interface CpaMemoRecord extends CpaMemoSummary, Pick<CpaMemoBody, LongMember> {}

export function cpaMemoRecord({
  formatVersion: _,
  memoId: id,
  ...memo
}: CpaMemoBody): CpaMemoRecord {
  return { id, ...memo };
}

export function cpaMemoSummary(body: CpaMemoBody): CpaMemoSummary {
  const {
    clientFactsJson: _facts,
    itemsJson: _items,
    effectsJson: _effects,
    actionsEvidenceJson: _evidence,
    questionsForCpa: _questions,
    annotation: _annotation,
    advisorContact: _contact,
    ...summary
  } = cpaMemoRecord(body);
  return summary;
}

/**
 * The members by which an import recognizes a memo that is already there. It does not compare those
 * that it sets itself, such as a draft's `clientFactsJson`.
 */
export const CPA_MEMO_PERSIST_KEYS = [
  'id',
  ...Object.keys(cpaMemoBodySchema.shape).filter(
    (name) => !['formatVersion', 'memoId', 'provenance'].includes(name),
  ),
];

export function applyCpaMemoUpdate(
  body: CpaMemoBody,
  { expectedRevision, ...edited }: CpaMemoUpdateInput,
  atIso: string,
): CpaMemoBody | RefusalReason {
  return (
    draftRefusal(body, expectedRevision) ?? {
      ...body,
      ...edited,
      revision: body.revision + 1,
      updatedAtIso: atIso,
    }
  );
}

/** Finalizes a memo, which never changes afterwards. */
export function applyCpaMemoFinalize(
  body: CpaMemoBody,
  { expectedRevision }: CpaMemoRevisionInput,
  finalizedBy: string | null,
  atIso: string,
): CpaMemoBody | RefusalReason {
  return (
    draftRefusal(body, expectedRevision) ?? {
      ...body,
      status: 'finalized',
      finalizedAtIso: atIso,
      finalizedBy,
      revision: body.revision + 1,
      updatedAtIso: atIso,
    }
  );
}

/** Why a memo may not be changed or discarded; null where it may. */
export function draftRefusal(
  body: CpaMemoBody,
  expectedRevision: number,
): 'conflict' | 'revision_conflict' | null {
  if (body.status === 'finalized') return 'conflict';
  return body.revision === expectedRevision ? null : 'revision_conflict';
}
