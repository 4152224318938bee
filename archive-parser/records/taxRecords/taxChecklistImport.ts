import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { shouldVerifyScenarioSnapshotHash } from '../plans/baselineRules.ts';
import { type TaxChecklistBody, taxChecklistBodyFromRecord } from './taxChecklistBody.ts';
import { parseAndVerifyTaxChecklistDocuments } from './taxChecklistDocuments.ts';
import { rebuildTaxChecklistItemsFromSealedView } from './taxChecklistItems.ts';
import { evaluatedUnder } from './taxRecordFields.ts';

/**
 * Reads a checklist from a backup or an archive. Data that its documents contain is taken from them
 * and not from the entry. Null if the checklist is invalid or does not match its documents.
 */
export function validateTaxChecklistBackupEntry(entry: unknown): TaxChecklistBody | null {
  const body = isPlainRecord(entry)
    ? taxChecklistBodyFromRecord({ ...entry, provenance: 'imported_unverified' })
    : null;
  const documents = body && parseAndVerifyTaxChecklistDocuments(body);
  if (!documents) return null;
  const items = rebuildTaxChecklistItemsFromSealedView(documents.view, body.items);
  if (!items) return null;
  const { evaluation, evaluationJson, viewJson, tradeoffsJson } = documents;
  return taxChecklistBodyFromRecord({
    ...body,
    id: body.checklistId,
    ...evaluatedUnder(evaluation),
    engineVersion: evaluation.provenance.engineVersion || body.engineVersion,
    objectiveLabel: objectivePolicies[body.objectivePolicyId].label,
    evaluationJson,
    viewJson,
    tradeoffsJson,
    items,
  });
}

/** Finds what the importing library has of a checklist's client, plan and baseline. */
export interface TaxChecklistImportDestination {
  hasRestoredClient(clientId: string): boolean;
  hasClient(clientId: string): boolean;
  hasTaxChecklist(id: string): boolean;
  /** Finds a plan. Only if `isNeeded` is true does it also check that the plan is readable. */
  readPlan(planId: string, isNeeded: boolean): Found;
  readBaseline(baselineId: string): Found<{ readonly scenarioSnapshotHash: string }>;
  hasActiveTaxChecklistAdoption(adoptionIdentity: string): boolean;
}

export type Found<Facts = unknown> =
  | { readonly state: 'absent' | 'unreadable' }
  | ({ readonly state: 'present'; readonly clientId: string } & Facts);

export type TaxChecklistAdmission =
  | { readonly outcome: 'accept' }
  | { readonly outcome: 'skip' | 'conflict'; readonly reason: string };

/**
 * Decides whether a checklist may be imported. For a superseded one, the plan and the baseline may
 * be missing.
 */
export function decideTaxChecklistImportAdmission(
  checklist: TaxChecklistBody,
  destination: TaxChecklistImportDestination,
): TaxChecklistAdmission {
  const { clientId, checklistId, adoptionIdentity } = checklist;
  const isActive = !checklist.superseded;
  // Another engine may compute a snapshot hash from other members, so only hashes of this engine
  // can be compared.
  const isComparable = shouldVerifyScenarioSnapshotHash(checklist.engineVersion);

  if (!destination.hasRestoredClient(clientId)) return skip('client_not_restored');
  if (!destination.hasClient(clientId)) return skip('client_missing');

  const plan = destination.readPlan(checklist.planId, isActive);
  if (plan.state === 'present') {
    // The plan's content is not compared, because it may have changed since the checklist was
    // adopted.
    if (plan.clientId !== clientId) return skip('plan_client_mismatch');
  } else if (isActive) {
    return skip(plan.state === 'absent' ? 'plan_missing' : 'plan_unreadable');
  }

  const baseline = destination.readBaseline(checklist.baselineId);
  if (baseline.state === 'present') {
    if (baseline.clientId !== clientId) return skip('baseline_client_mismatch');
    const isSame = baseline.scenarioSnapshotHash === checklist.baselineSnapshotHash;
    if (isComparable && !isSame) return skip('baseline_snapshot_mismatch');
  } else if (baseline.state === 'unreadable') {
    return skip('baseline_unreadable');
  } else if (isActive) {
    return skip('baseline_missing');
  }

  // The caller compares the checklist with the one that is already there.
  if (destination.hasTaxChecklist(checklistId)) return { outcome: 'accept' };
  return isActive && destination.hasActiveTaxChecklistAdoption(adoptionIdentity)
    ? { outcome: 'conflict', reason: 'active_adoption' }
    : { outcome: 'accept' };
}

function skip(reason: string): TaxChecklistAdmission {
  return { outcome: 'skip', reason };
}
