import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  createTaxChecklistBody,
  isTaxChecklistBody,
  type TaxChecklistRecord,
  type TaxChecklistSummary,
  taxChecklistRecord,
  taxChecklistSummary,
} from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import {
  applyTaxChecklistAddItem,
  applyTaxChecklistItemTransition,
  applyTaxChecklistItemWorkflowUpdate,
  applyTaxChecklistSupersede,
} from '#archive-parser/records/taxRecords/taxChecklistChanges.ts';
import {
  parseAndVerifyTaxChecklistDocuments,
  readOpportunityView,
} from '#archive-parser/records/taxRecords/taxChecklistDocuments.ts';
import {
  decideTaxChecklistImportAdmission,
  type Found,
  validateTaxChecklistBackupEntry,
} from '#archive-parser/records/taxRecords/taxChecklistImport.ts';
import {
  cleanAddTaxChecklistItemInput,
  cleanCreateTaxChecklistInput,
  cleanSupersedeTaxChecklistInput,
  cleanTransitionTaxChecklistItemInput,
  cleanUpdateTaxChecklistItemInput,
} from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import { buildTaxChecklistItemsFromView } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import { UNKNOWN_ADOPTION } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import { type ImportOutcome, importCounts, importRecords } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { hasRow, recordTable, rowOf } from '../../database/recordTable.ts';
import { openComparedPlans, openCurrentPlan, type PlanSources } from './comparedPlans.ts';

export interface TaxChecklistFilter {
  readonly clientId?: string | undefined;
  readonly planId?: string | undefined;
}

/**
 * Tax checklists: the actions that households have adopted, with the documents on which they are
 * based.
 */
export function taxChecklistStore(port: StorePort, sources: PlanSources) {
  const checklists = recordTable(port, {
    table: 'tax_checklists',
    store: 'tax-checklists',
    columns: {
      id: 'checklistId',
      client_id: 'clientId',
      plan_id: 'planId',
      adoption_identity: 'adoptionIdentity',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    isBody: isTaxChecklistBody,
    disproof: (body) =>
      parseAndVerifyTaxChecklistDocuments(body) ? null : 'tax checklist sealed documents invalid',
    newestBy: 'created_at',
    view: taxChecklistRecord,
    summary: taxChecklistSummary,
    placeholder: unreadableChecklist,
    complaints: {
      body: 'invalid tax checklist body',
      binding: 'tax checklist row binding mismatch',
    },
  });

  const list = ({ clientId, planId }: TaxChecklistFilter = {}) =>
    checklists.list({
      ...(clientId !== undefined && { client_id: clientId }),
      ...(planId !== undefined && { plan_id: planId }),
    });

  /** An unreadable checklist counts as in force. */
  const isInForce = ({ superseded }: TaxChecklistSummary) => !superseded;
  const hasActiveTaxChecklistAdoption = (adoptionIdentity: string): boolean =>
    checklists.list({ adoption_identity: adoptionIdentity }).some(isInForce);

  /**
   * Finds a plan of this client. If it was deleted, another client's plan may have the same id by
   * now: that one does not count.
   */
  function readPlan(clientId: string, planId: string, isNeeded: boolean): Found {
    if (sources.plans.getPlanClientId(planId) !== clientId) return { state: 'absent' };
    const isReadable = !isNeeded || openCurrentPlan(sources.plans, planId).ok;
    return isReadable ? { state: 'present', clientId } : { state: 'unreadable' };
  }

  function readBaseline(baselineId: string): Found<{ scenarioSnapshotHash: string }> {
    const row = rowOf(port, 'plan_baselines', baselineId);
    if (!row) return { state: 'absent' };
    const baseline = orNull(() => sources.baselines.openVerifiedBaseline(row));
    if (!baseline) return { state: 'unreadable' };
    const scenarioSnapshotHash = parsedPlanSnapshotHash(baseline.plan);
    return { state: 'present', clientId: row.client_id, scenarioSnapshotHash };
  }

  /** Imports one checklist from a backup or an archive. */
  function importTaxChecklist(
    entry: unknown,
    restoredClientIds: ReadonlySet<string>,
  ): ImportOutcome {
    const body = validateTaxChecklistBackupEntry(entry);
    if (!body) return 'deliberatelySkipped';
    const { outcome } = decideTaxChecklistImportAdmission(body, {
      hasRestoredClient: (id) => restoredClientIds.has(id),
      hasClient: (id) => hasRow(port, 'clients', id),
      hasTaxChecklist: (id) => hasRow(port, 'tax_checklists', id),
      readPlan: (planId, isNeeded) => readPlan(body.clientId, planId, isNeeded),
      readBaseline,
      hasActiveTaxChecklistAdoption,
    });
    if (outcome !== 'accept') return outcome === 'skip' ? 'deliberatelySkipped' : 'conflicts';
    return checklists.take(body);
  }

  return {
    listTaxChecklists: (filter?: TaxChecklistFilter) => answer(list(filter)),
    loadTaxChecklist: checklists.load,
    getTaxChecklistRow: checklists.row,
    openTaxChecklistBody: checklists.open,
    hasActiveTaxChecklistAdoption,
    hasActiveTaxChecklistForPlan: (planId: string) => list({ planId }).some(isInForce),

    createTaxChecklist(value: unknown, actor: string | null): Answer<TaxChecklistRecord> {
      const input = cleanCreateTaxChecklistInput(value);
      const documents = input && parseAndVerifyTaxChecklistDocuments(input);
      if (!documents || !isActor(actor)) return refuse('invalid_input');
      const plans = openComparedPlans(port, sources, input);
      if (!plans.ok) return plans;
      const atIso = port.now().toISOString();
      const items = buildTaxChecklistItemsFromView(documents.view, input.actionIds, atIso);
      if (typeof items === 'string') return refuse(items);
      const id = checklists.freshId();
      if (id === null) return refuse('conflict');
      const body = createTaxChecklistBody({ id, input, documents, items, actor, atIso });
      if (!body) return refuse('invalid_input');
      return port.transact(() =>
        hasActiveTaxChecklistAdoption(body.adoptionIdentity)
          ? refuse('conflict')
          : answer(checklists.insert(body)),
      );
    },

    addTaxChecklistItem(value: unknown, actor: string | null) {
      const input = cleanAddTaxChecklistItemInput(value);
      if (!input || !isActor(actor)) return refuse('invalid_input');
      return checklists.change(input.checklistId, (body, atIso) => {
        const view = readOpportunityView(body.viewJson);
        return view ? applyTaxChecklistAddItem(body, input, view, { actor, atIso }) : 'corrupted';
      });
    },

    updateTaxChecklistItem(id: unknown, value: unknown, actor: string | null) {
      const input = cleanUpdateTaxChecklistItemInput(value);
      if (!input || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return checklists.change(id, (body, atIso) =>
        applyTaxChecklistItemWorkflowUpdate(body, input, { actor, atIso }),
      );
    },

    transitionTaxChecklistItem(id: unknown, value: unknown, actor: string | null) {
      const input = cleanTransitionTaxChecklistItemInput(value);
      if (!input || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return checklists.change(id, (body, atIso) => {
        const calendarYear = new Date(atIso).getFullYear();
        return applyTaxChecklistItemTransition(body, input, { actor, atIso }, calendarYear);
      });
    },

    supersedeTaxChecklist(id: unknown, value: unknown, actor: string | null) {
      const input = cleanSupersedeTaxChecklistInput(value);
      if (!input || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return checklists.change(id, (body, atIso) =>
        applyTaxChecklistSupersede(body, input, { actor, atIso }),
      );
    },

    /** Returns the full records for a backup, without unreadable ones. */
    exportTaxChecklists: (filter?: TaxChecklistFilter) =>
      answer(list(filter).flatMap(({ id }) => checklists.stored(id) ?? [])),

    importTaxChecklist,
    importTaxChecklists: (entries: readonly unknown[], restoredClientIds: ReadonlySet<string>) =>
      answer(
        importCounts(
          importRecords(port, entries, (entry) => importTaxChecklist(entry, restoredClientIds)),
        ),
      ),
  };
}

function unreadableChecklist(row: LibraryRow<'tax_checklists'>): TaxChecklistSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    planId: row.plan_id,
    ...UNKNOWN_ADOPTION,
    objectiveLabel: 'Corrupted tax checklist',
    provenance: 'captured',
    actor: null,
    revision: 0,
    itemCount: 0,
    superseded: false,
    supersedeReason: null,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}
