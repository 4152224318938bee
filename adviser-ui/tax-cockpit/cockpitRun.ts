import type { TaxChecklistCreateInput } from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import type { TaxCockpitResult } from '#engine/compare/taxStrategy/cockpit.ts';
import type { TaxObjectivePolicyId } from './checklistInput.ts';

/** A build of the cockpit, and what it was about. */
export interface CockpitRun {
  readonly clientId: string;
  readonly planId: string;
  readonly baselineId: string;
  readonly planSha: string;
  readonly result: TaxCockpitResult;
  readonly objectivePolicyId: TaxObjectivePolicyId;
}

/** What the library adopts actions with. */
export const buildCreateTaxChecklistInput = (
  run: CockpitRun,
  actionIds: string[],
): TaxChecklistCreateInput => ({ ...storedRun(run), actionIds });

/** What checklists and rollover reviews are both made of. The library takes no member besides. */
export function storedRun({ clientId, planId, baselineId, planSha, result, ...run }: CockpitRun) {
  return {
    clientId,
    planId,
    baselineId,
    planDocumentSha256: planSha,
    baselineSnapshotHash: result.baselineSnapshotHash,
    proposalSnapshotHash: result.proposalSnapshotHash,
    evaluationJson: result.evaluationJson,
    viewJson: result.viewJson,
    tradeoffsJson: result.tradeoffsJson,
    evaluationHash: result.evaluationHash,
    viewHash: result.viewHash,
    tradeoffsHash: result.tradeoffsHash,
    objectivePolicyId: run.objectivePolicyId,
  };
}

type DocumentHashes = Pick<TaxCockpitResult, 'evaluationHash' | 'viewHash' | 'tradeoffsHash'>;

/** Whether a checklist stands on the very documents of a build. */
export const haveSameDocuments = (one: DocumentHashes, other: DocumentHashes): boolean =>
  one.evaluationHash === other.evaluationHash &&
  one.viewHash === other.viewHash &&
  one.tradeoffsHash === other.tradeoffsHash;
