import { taxOpportunityViewHash } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import {
  parseTaxStrategyTradeoffs,
  taxStrategyTradeoffsHash,
} from '#engine/compare/taxStrategy/tradeoffsSchema.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { sha256Prefixed } from '../recordDigests.ts';
import { parseJson } from '../recordKinds.ts';
import { CPA_MEMO_FORMAT_VERSION, type CpaMemoBody, cpaMemoBodySchema } from './cpaMemoBody.ts';
import { clientFactsSchema } from './cpaMemoClientFacts.ts';
import type { CpaMemoCreateInput } from './cpaMemoInputs.ts';
import type { TaxChecklistBody } from './taxChecklistBody.ts';
import { readOpportunityView, soundOrNull } from './taxChecklistDocuments.ts';
import {
  itemListSchema,
  rebuildTaxChecklistItemsFromSealedView,
  type TaxChecklistItem,
} from './taxChecklistItems.ts';
import { readAs } from './taxRecordFields.ts';

/**
 * The members that `sealedSha256` covers. Their order must not change, because the digest depends
 * on it.
 */
const SEALED_MEMBERS = [
  'memoId',
  'clientId',
  'planId',
  'checklistId',
  'checklistRevision',
  'baselineId',
  'engineVersion',
  'planDocumentSha256',
  'baselineSnapshotHash',
  'proposalSnapshotHash',
  'evaluationHash',
  'viewHash',
  'tradeoffsHash',
  'objectivePolicyId',
  'objectiveLabel',
  'lawYearProvenance',
  'checklistProvenance',
  'actor',
  'createdAtIso',
  'clientFactsJson',
  'itemsJson',
  'effectsJson',
  'actionsEvidenceJson',
] as const satisfies readonly (keyof CpaMemoBody)[];

type SealedParts = Pick<CpaMemoBody, (typeof SEALED_MEMBERS)[number]>;

function computeCpaMemoSealedSha256(memo: SealedParts): string {
  const { startYear, dataAsOf, basis, standInYears } = memo.lawYearProvenance;
  const sealed = { ...memo, lawYearProvenance: { startYear, dataAsOf, basis, standInYears } };
  return sha256Prefixed(JSON.stringify(SEALED_MEMBERS.map((member) => sealed[member])));
}

interface Draft extends Pick<CpaMemoBody, 'planDocumentSha256' | 'clientFactsJson'> {
  readonly id: string;
  readonly input: CpaMemoCreateInput;
  readonly checklist: TaxChecklistBody;
  readonly actor: string | null;
  readonly atIso: string;
}

/** Null if the parts do not result in a valid memo. */
export function createCpaMemoBody({ id, input, checklist, atIso, ...draft }: Draft) {
  const memo = {
    ...checklist,
    ...input,
    ...draft,
    formatVersion: CPA_MEMO_FORMAT_VERSION,
    memoId: id,
    checklistRevision: checklist.revision,
    checklistProvenance: checklist.provenance,
    itemsJson: JSON.stringify(checklist.items),
    effectsJson: checklist.tradeoffsJson,
    actionsEvidenceJson: checklist.viewJson,
    status: 'draft',
    provenance: 'captured',
    finalizedBy: null,
    revision: 1,
    createdAtIso: atIso,
    updatedAtIso: atIso,
    finalizedAtIso: null,
  };
  return readCpaMemoBody({ ...memo, sealedSha256: computeCpaMemoSealedSha256(memo) });
}

export function isCpaMemoBody(value: unknown): value is CpaMemoBody {
  return readCpaMemoBody(value) !== null;
}

/**
 * Returns the value as a memo. Null if it is invalid or does not match its documents or its digest.
 */
function readCpaMemoBody(value: unknown): CpaMemoBody | null {
  const body = readAs(cpaMemoBodySchema, value);
  const isSound =
    body !== null &&
    readAs(clientFactsSchema, parseJson(body.clientFactsJson)) !== null &&
    parseCpaMemoItemsJson(body.itemsJson) !== null &&
    holdsItsDocuments(body) &&
    computeCpaMemoSealedSha256(body) === body.sealedSha256;
  return isSound ? body : null;
}

function parseCpaMemoItemsJson(json: string): readonly TaxChecklistItem[] | null {
  return readAs(itemListSchema, parseJson(json));
}

/**
 * Whether the memo's tradeoffs and opportunity view match its hashes. A memo does not contain the
 * evaluation, but both documents name the evaluation's hash.
 */
function holdsItsDocuments(body: CpaMemoBody): boolean {
  const tradeoffs = soundOrNull(() => parseTaxStrategyTradeoffs(parseJson(body.effectsJson)));
  const view = readOpportunityView(body.actionsEvidenceJson);
  return (
    tradeoffs !== null &&
    view !== null &&
    taxStrategyTradeoffsHash(tradeoffs) === body.tradeoffsHash &&
    taxOpportunityViewHash(view) === body.viewHash &&
    tradeoffs.provenance.evaluationHash === body.evaluationHash &&
    view.provenance.evaluationHash === body.evaluationHash
  );
}

/**
 * Reads a memo from a backup or an archive. Null if it is invalid or does not match its own digest.
 */
export function validateCpaMemoBackupEntry(entry: unknown): CpaMemoBody | null {
  if (!isPlainRecord(entry)) return null;
  return readCpaMemoBody({
    ...entry,
    formatVersion: CPA_MEMO_FORMAT_VERSION,
    memoId: entry['id'],
    provenance: 'imported_unverified',
  });
}

/**
 * Replaces the `known` parts of an imported memo, rebuilds its items from the checklist's view and
 * computes its digest again. Null if the result is not a valid memo, for example because the view
 * lacks one of the actions.
 */
export function resealCpaMemo(
  memo: CpaMemoBody,
  checklist: TaxChecklistBody,
  known: Partial<Pick<CpaMemoBody, 'clientFactsJson' | 'planDocumentSha256'>>,
): CpaMemoBody | null {
  const view = readOpportunityView(checklist.viewJson);
  const items = parseCpaMemoItemsJson(memo.itemsJson);
  const rebuilt = view && items && rebuildTaxChecklistItemsFromSealedView(view, items);
  if (!rebuilt) return null;
  const resealed = { ...memo, ...known, itemsJson: JSON.stringify(rebuilt) };
  return readCpaMemoBody({ ...resealed, sealedSha256: computeCpaMemoSealedSha256(resealed) });
}
