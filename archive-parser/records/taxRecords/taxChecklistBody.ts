import * as z from 'zod';
import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { MAX_TAX_CHECKLIST_JSON_CHARS, MAX_TAX_CHECKLIST_TEXT_CHARS } from '../recordLimits.ts';
import type { VerifiedTaxDocuments } from './taxChecklistDocuments.ts';
import type { TaxChecklistCreateInput } from './taxChecklistInputs.ts';
import { checklistItemsSchema, type TaxChecklistItem } from './taxChecklistItems.ts';
import { isClosedTaxChecklistStatus } from './taxChecklistStatus.ts';
import {
  actorOrNull,
  adoptedFrom,
  evaluatedUnder,
  instant,
  jsonText,
  readAs,
  recordId,
  recordProvenance,
  revision,
  storedText,
} from './taxRecordFields.ts';

const FORMAT_VERSION = 1;

const documentText = jsonText(MAX_TAX_CHECKLIST_JSON_CHARS);

const bodySchema = z
  .object({
    formatVersion: z.literal(FORMAT_VERSION),
    checklistId: recordId,
    clientId: recordId,
    planId: recordId,
    /**
     * Identifies the adopted run. Of all checklists of a run, only one may be active: the others
     * must be superseded.
     */
    adoptionIdentity: z.string(),
    ...adoptedFrom,
    evaluationJson: documentText,
    viewJson: documentText,
    tradeoffsJson: documentText,
    items: checklistItemsSchema,
    provenance: recordProvenance,
    actor: actorOrNull,
    revision,
    superseded: z.boolean(),
    supersedeReason: storedText(MAX_TAX_CHECKLIST_TEXT_CHARS).nullable(),
    createdAtIso: instant,
    updatedAtIso: instant,
  })
  .refine((body) => body.adoptionIdentity === taxChecklistAdoptionIdentity(body))
  .refine(({ superseded, supersedeReason, items }) =>
    superseded
      ? Boolean(supersedeReason) && items.every(({ status }) => isClosedTaxChecklistStatus(status))
      : supersedeReason === null,
  );

/**
 * The actions that a household has adopted from one run, with the documents on which they are
 * based.
 */
export type TaxChecklistBody = z.output<typeof bodySchema>;

type LongMember = 'evaluationJson' | 'viewJson' | 'tradeoffsJson' | 'items';

export interface TaxChecklistSummary
  extends Omit<
    TaxChecklistBody,
    'formatVersion' | 'checklistId' | 'adoptionIdentity' | LongMember
  > {
  readonly id: string;
  readonly itemCount: number;
  readonly corrupted?: true;
}

/** A checklist in the form that the window, exports and backups use. */
export interface TaxChecklistRecord
  extends TaxChecklistSummary,
    Pick<TaxChecklistBody, LongMember> {}

export function taxChecklistSummary({
  formatVersion: _version,
  adoptionIdentity: _identity,
  evaluationJson: _evaluation,
  viewJson: _view,
  tradeoffsJson: _tradeoffs,
  checklistId: id,
  items,
  ...summary
}: TaxChecklistBody): TaxChecklistSummary {
  return { id, ...summary, itemCount: items.length };
}

export function taxChecklistRecord(body: TaxChecklistBody): TaxChecklistRecord {
  const { evaluationJson, viewJson, tradeoffsJson, items } = body;
  return { ...taxChecklistSummary(body), evaluationJson, viewJson, tradeoffsJson, items };
}

/**
 * The members by which an import recognizes a checklist that is already there. `provenance` is not
 * one of them, because imports set it, nor is the derived `itemCount`.
 */
export const TAX_CHECKLIST_PERSIST_KEYS = [
  'id',
  ...Object.keys(bodySchema.shape).filter(
    (name) => !['formatVersion', 'checklistId', 'adoptionIdentity', 'provenance'].includes(name),
  ),
];

interface AdoptedRun {
  readonly clientId: string;
  readonly planId: string;
  readonly baselineId: string;
  readonly evaluationHash: string;
  readonly viewHash: string;
  readonly tradeoffsHash: string;
}

/**
 * Identifies a run. The text for a run must never change, because it is stored beside each
 * checklist.
 */
function taxChecklistAdoptionIdentity(run: AdoptedRun): string {
  const { clientId, planId, baselineId, evaluationHash, viewHash, tradeoffsHash } = run;
  return JSON.stringify([clientId, planId, baselineId, evaluationHash, viewHash, tradeoffsHash]);
}

interface Adoption {
  readonly id: string;
  readonly input: TaxChecklistCreateInput;
  readonly documents: VerifiedTaxDocuments;
  readonly items: readonly TaxChecklistItem[];
  readonly actor: string | null;
  readonly atIso: string;
}

/** Null if the parts do not result in a valid checklist. */
export function createTaxChecklistBody({
  id,
  input,
  documents,
  items,
  actor,
  atIso,
}: Adoption): TaxChecklistBody | null {
  return readAs(bodySchema, {
    ...input,
    ...documents,
    ...evaluatedUnder(documents.evaluation),
    formatVersion: FORMAT_VERSION,
    checklistId: id,
    adoptionIdentity: taxChecklistAdoptionIdentity(input),
    objectiveLabel: objectivePolicies[input.objectivePolicyId].label,
    items,
    provenance: 'captured',
    actor,
    revision: 1,
    superseded: false,
    supersedeReason: null,
    createdAtIso: atIso,
    updatedAtIso: atIso,
  });
}

export function isTaxChecklistBody(value: unknown): value is TaxChecklistBody {
  return readAs(bodySchema, value) !== null;
}

/**
 * Reads a checklist from an export or a backup, without members that this version does not know.
 * Null if it is invalid.
 */
export function taxChecklistBodyFromRecord(record: unknown): TaxChecklistBody | null {
  if (!isPlainRecord(record)) return null;
  return readAs(bodySchema, {
    ...record,
    formatVersion: FORMAT_VERSION,
    checklistId: record['id'],
    adoptionIdentity: taxChecklistAdoptionIdentity(record as unknown as AdoptedRun),
  });
}
