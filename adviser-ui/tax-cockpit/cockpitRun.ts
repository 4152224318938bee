import type { TaxChecklistCreateInput } from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import type { TaxCockpitResult } from '#engine/compare/taxStrategy/cockpit.ts';
import type { TaxObjectivePolicyId } from './checklistInput.ts';

/** The result of a cockpit build, with the plan, baseline and aim that it is about. */
export interface CockpitRun {
  readonly clientId: string;
  readonly planId: string;
  readonly baselineId: string;
  readonly planSha: string;
  readonly result: TaxCockpitResult;
  readonly objectivePolicyId: TaxObjectivePolicyId;
}

/** The input with which the library creates a checklist of adopted actions. */
export const buildCreateTaxChecklistInput = (
  run: CockpitRun,
  actionIds: string[],
): TaxChecklistCreateInput => ({ ...storedRun(run), actionIds });

/**
 * The input that new checklists and rollover reviews have in common. It contains only these fields,
 * because the library refuses others.
 */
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

/** Whether a checklist and a build are based on the same documents. */
export const haveSameDocuments = (one: DocumentHashes, other: DocumentHashes): boolean =>
  one.evaluationHash === other.evaluationHash &&
  one.viewHash === other.viewHash &&
  one.tradeoffsHash === other.tradeoffsHash;
