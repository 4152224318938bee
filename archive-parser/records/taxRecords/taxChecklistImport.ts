import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { shouldVerifyScenarioSnapshotHash } from '../plans/baselineRules.ts';
import { type TaxChecklistBody, taxChecklistBodyFromRecord } from './taxChecklistBody.ts';
import { parseAndVerifyTaxChecklistDocuments } from './taxChecklistDocuments.ts';
import { rebuildTaxChecklistItemsFromSealedView } from './taxChecklistItems.ts';
import { evaluatedUnder } from './taxRecordFields.ts';

/**
 * A checklist of a backup or an archive, with all that its sealed documents tell taken from them;
 * null where it does not hold what it says.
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

/** What the library that a checklist comes to has of all that it stands on. */
export interface TaxChecklistImportDestination {
  hasRestoredClient(clientId: string): boolean;
  hasClient(clientId: string): boolean;
  hasTaxChecklist(id: string): boolean;
  /** Opens the plan only where `isNeeded` asks for it. */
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

/** Whether a checklist may come into a library. One that is retired needs neither plan nor baseline. */
export function decideTaxChecklistImportAdmission(
  checklist: TaxChecklistBody,
  destination: TaxChecklistImportDestination,
): TaxChecklistAdmission {
  const { clientId, checklistId, adoptionIdentity } = checklist;
  const isActive = !checklist.superseded;
  // Another engine may take a fingerprint of other members, so only its own can be compared.
  const isComparable = shouldVerifyScenarioSnapshotHash(checklist.engineVersion);

  if (!destination.hasRestoredClient(clientId)) return skip('client_not_restored');
  if (!destination.hasClient(clientId)) return skip('client_missing');

  const plan = destination.readPlan(checklist.planId, isActive);
  if (plan.state === 'present') {
    // It may have changed since it was adopted, there as here.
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

  // Whoever takes it compares it with the one that is there.
  if (destination.hasTaxChecklist(checklistId)) return { outcome: 'accept' };
  return isActive && destination.hasActiveTaxChecklistAdoption(adoptionIdentity)
    ? { outcome: 'conflict', reason: 'active_adoption' }
    : { outcome: 'accept' };
}

function skip(reason: string): TaxChecklistAdmission {
  return { outcome: 'skip', reason };
}
