import type { Answer } from '#archive-parser/records/answers.ts';
import { parseBaselinePlan } from '#archive-parser/records/plans/baselineRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { computeTaxCockpit, type TaxCockpitRequest } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { LibraryStore } from '../libraryStore.ts';

export const ANN = 'ann@firm.test';

export function made<Value>(answer: Answer<Value>): Value {
  if (!answer.ok) throw new Error(`refused: ${answer.reason}`);
  return answer.value;
}

/**
 * Stores a client with a baseline and a proposal. Returns the ids and documents that a screen sends
 * after comparing the two.
 */
export function storedRun(
  library: LibraryStore,
  request: TaxCockpitRequest = proposedActions(),
  clientId = 'miller',
) {
  library.restoreClient({ id: clientId, name: clientId });
  const baselineJson = JSON.stringify(request.baselinePlan);
  const { id: planId } = made(library.savePlan({ json: baselineJson, clientId }));
  const { id: baselineId } = made(library.lockBaseline(planId, 'Before', ANN));
  const json = JSON.stringify(request.proposalPlan);
  made(library.savePlan({ json }));
  const planDocumentSha256 = sha256Prefixed(json);
  return { clientId, planId, baselineId, planDocumentSha256, ...documentsOf(request) };
}

/**
 * The documents that a tax record keeps of a run of the tax cockpit. The plans are parsed from
 * text, as if they were read from the library.
 */
export function documentsOf({ baselinePlan, proposalPlan, ...request }: TaxCockpitRequest) {
  const run = computeTaxCockpit({
    ...request,
    baselinePlan: asStored(baselinePlan),
    proposalPlan: asStored(proposalPlan),
  });
  const { comparison: _c, evaluation: _e, view: _v, tradeoffs: _t, ...documents } = run;
  return { objectivePolicyId: request.objectivePolicyId, ...documents };
}

function asStored(plan: Plan): Plan {
  const read = parseBaselinePlan(JSON.stringify(plan));
  if (!read) throw new Error(`no plan: ${plan.name}`);
  return read.plan;
}
