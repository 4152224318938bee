/*
 * Keeps CPA memos in a record table and guards how they come into being. A new memo is built from
 * a readable checklist that is not superseded and whose plan is still the adopted one; later edits
 * work on the memo's own body and do not consult the checklist again. Imported memos take another
 * path: they are validated, checked against the client, plan and checklist in this library,
 * resealed where the checklist exists, and then compared with any memo already stored under their
 * id. Drafts depend on their plan and checklist, while finalized memos can stand alone.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  applyCpaMemoFinalize,
  applyCpaMemoUpdate,
  type CpaMemoBody,
  type CpaMemoRecord,
  type CpaMemoSummary,
  cpaMemoRecord,
  cpaMemoSummary,
  draftRefusal,
} from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { buildCpaMemoClientFacts } from '#archive-parser/records/taxRecords/cpaMemoClientFacts.ts';
import {
  cleanCpaMemoRevisionInput,
  cleanCreateCpaMemoInput,
  cleanUpdateCpaMemoInput,
} from '#archive-parser/records/taxRecords/cpaMemoInputs.ts';
import { cpaMemoImportPinsMatchChecklist } from '#archive-parser/records/taxRecords/cpaMemoPins.ts';
import {
  createCpaMemoBody,
  isCpaMemoBody,
  resealCpaMemo,
  validateCpaMemoBackupEntry,
} from '#archive-parser/records/taxRecords/cpaMemoRules.ts';
import { UNKNOWN_ADOPTION } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import type { Plan } from '#engine/model/plan.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import {
  admitRecord,
  type ImportOutcome,
  importCounts,
  importRecords,
} from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { hasRow, recordTable } from '../../database/recordTable.ts';
import { openCurrentPlan, type PlanSources } from './comparedPlans.ts';
import type { taxChecklistStore } from './taxChecklists.ts';

export interface CpaMemoFilter {
  readonly clientId?: string | undefined;
  readonly planId?: string | undefined;
  readonly checklistId?: string | undefined;
}

/**
 * Finding the row and opening its body are separate steps, so a missing checklist can be told from
 * a damaged one.
 */
type Checklists = Pick<
  ReturnType<typeof taxChecklistStore>,
  'getTaxChecklistRow' | 'openTaxChecklistBody'
>;

/**
 * CPA memos: what advisers ask the tax preparers of their clients. Each memo keeps its tax
 * checklist as it was.
 */
export function cpaMemoStore(
  port: StorePort,
  plans: PlanSources['plans'],
  { getTaxChecklistRow, openTaxChecklistBody }: Checklists,
) {
  // `columns` pairs each column with the field of the body that it repeats. A new filter column
  // needs its pair here and a value in `unreadableMemo`.
  const memos = recordTable(port, {
    table: 'cpa_memos',
    store: 'cpa-memos',
    columns: {
      id: 'memoId',
      client_id: 'clientId',
      plan_id: 'planId',
      checklist_id: 'checklistId',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    isBody: isCpaMemoBody,
    newestBy: 'created_at',
    view: cpaMemoRecord,
    summary: cpaMemoSummary,
    placeholder: unreadableMemo,
    complaints: { body: 'invalid cpa memo body', binding: 'cpa memo row binding mismatch' },
  });

  const list = ({ clientId, planId, checklistId }: CpaMemoFilter = {}) =>
    memos.list({
      ...(clientId !== undefined && { client_id: clientId }),
      ...(planId !== undefined && { plan_id: planId }),
      ...(checklistId !== undefined && { checklist_id: checklistId }),
    });

  /** Returns the memo to store, or the outcome of the import if nothing may be stored. */
  function admitMemo(memo: CpaMemoBody): CpaMemoBody | ImportOutcome {
    const isDraft = memo.status === 'draft';
    // Skipped memos are counted as invalid in the totals of an import.
    if (!hasRow(port, 'clients', memo.clientId)) return 'deliberatelySkipped';
    // A finalized memo outlives its plan, whose id another client's plan may have by now.
    if (isDraft && plans.getPlanClientId(memo.planId) !== memo.clientId) {
      return 'deliberatelySkipped';
    }

    const row = getTaxChecklistRow(memo.checklistId);
    // Without the checklist nothing can be rebuilt. A finalized memo is returned as the very
    // object that came in, which `importCpaMemo` relies on to see that it was not resealed.
    if (!row) return isDraft ? 'deliberatelySkipped' : memo;
    const isOfPlan = row.client_id === memo.clientId && row.plan_id === memo.planId;
    // For a finalized memo the empty object means that no facts are replaced. Null arises just for
    // a draft whose plan cannot be read, and the next line skips it.
    const known = isDraft ? currentFacts(memo) : {};
    if (!isOfPlan || !known) return 'deliberatelySkipped';
    const checklist = orNull(() => openTaxChecklistBody(row));
    // The memo cannot be checked against a damaged checklist, so it is reported as a conflict
    // rather than as invalid.
    if (!checklist) return 'conflicts';
    // The memo must point to the checklist as it is stored here; one that names another revision
    // is not admitted.
    if (!cpaMemoImportPinsMatchChecklist(memo, checklist)) return 'deliberatelySkipped';
    return resealCpaMemo(memo, checklist, known) ?? 'deliberatelySkipped';
  }

  /**
   * Returns the current facts of the plan, which replace those in an imported draft. Null if the
   * plan cannot be read.
   */
  function currentFacts(memo: CpaMemoBody) {
    const current = openCurrentPlan(plans, memo.planId);
    if (!current.ok) return null;
    const { plan, documentSha256 } = current.value;
    return {
      clientFactsJson: factsJson(plan, memo),
      planDocumentSha256: documentSha256,
    };
  }

  /** Imports one memo from a backup or an archive. Import its checklist before it. */
  function importCpaMemo(entry: unknown, restoredClientIds: ReadonlySet<string>): ImportOutcome {
    const memo = validateCpaMemoBackupEntry(entry);
    // A valid memo is still skipped if its client is not among those being restored, even if the
    // library has that client.
    if (!memo || !restoredClientIds.has(memo.clientId)) return 'deliberatelySkipped';
    const admitted = admitMemo(memo);
    // Outcomes are strings and memos are objects, so the type tells them apart.
    if (typeof admitted === 'string') return admitted;
    // Fields that an import rebuilds or renews may rightly differ from the backup, so they are
    // left out when the entry is compared with the stored memo. Otherwise a draft whose plan was
    // renamed after the backup would look like a conflict, as its `planDocumentSha256` has
    // changed.
    const rebuilt = admitted === memo ? [] : ['itemsJson', 'sealedSha256'];
    const renewed = memo.status === 'draft' ? ['clientFactsJson', 'planDocumentSha256'] : [];
    // The comparison uses the memo as it came, while `insert` stores the admitted version.
    return admitRecord({
      store: 'cpa-memos',
      entry: cpaMemoRecord(memo),
      stored: memos.stored(memo.memoId),
      leftOut: [...rebuilt, ...renewed],
      insert: () => memos.insert(admitted),
    });
  }

  return {
    listCpaMemos: (filter?: CpaMemoFilter) => answer(list(filter)),
    loadCpaMemo: memos.load,
    getCpaMemoRow: memos.row,
    openCpaMemoBody: memos.open,
    /** An unreadable memo counts as a draft. */
    hasDraftCpaMemoForPlan: (planId: string) =>
      list({ planId }).some(({ status }) => status === 'draft'),

    createCpaMemo(value: unknown, actor: string | null): Answer<CpaMemoRecord> {
      const input = cleanCreateCpaMemoInput(value);
      if (!input || !isActor(actor)) return refuse('invalid_input');
      const { clientId, planId, checklistId } = input;
      const row = getTaxChecklistRow(checklistId);
      if (!row) return refuse('not_found');
      const checklist = orNull(() => openTaxChecklistBody(row));
      if (!checklist) return refuse('corrupted');
      // The checklist's own body decides which client and plan it belongs to; the input has to
      // agree with it.
      if (checklist.clientId !== clientId || checklist.planId !== planId) {
        return refuse('invalid_input');
      }
      if (checklist.superseded) return refuse('invalid_state');

      // The plan may have been deleted or given to another client since the checklist was made.
      if (plans.getPlanClientId(planId) !== clientId) return refuse('not_found');
      const current = openCurrentPlan(plans, planId);
      if (!current.ok) return current;
      const { plan, documentSha256: planDocumentSha256, snapshotHash } = current.value;
      // The digests of the plan's text are compared, too, because another engine may have
      // calculated another `snapshotHash` for the same plan.
      const isAsAdopted =
        snapshotHash === checklist.proposalSnapshotHash ||
        planDocumentSha256 === checklist.planDocumentSha256;
      // One matching fingerprint is enough. A renamed plan has a new text digest but passes by its
      // `snapshotHash`; changed expenses alter both and are refused.
      if (!isAsAdopted) return refuse('invalid_state');

      const atIso = port.now().toISOString();
      const id = memos.freshId();
      if (id === null) return refuse('conflict');
      // The facts are fixed as text at this moment, so later edits of the plan do not reach the
      // memo.
      const clientFactsJson = factsJson(plan, checklist);
      const draft = { id, input, checklist, actor, atIso, planDocumentSha256, clientFactsJson };
      const body = createCpaMemoBody(draft);
      return body ? answer(memos.insert(body)) : refuse('invalid_input');
    },

    updateCpaMemo(id: unknown, value: unknown) {
      const input = cleanUpdateCpaMemoInput(value);
      if (!input || !isRecordId(id)) return refuse('invalid_input');
      // Cleaning judges the input alone. Whether the memo is still a draft at the expected
      // revision is decided on the stored body, in the function passed here.
      return memos.change(id, (body, atIso) => applyCpaMemoUpdate(body, input, atIso));
    },

    finalizeCpaMemo(id: unknown, value: unknown, actor: string | null) {
      const input = cleanCpaMemoRevisionInput(value);
      if (!input || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return memos.change(id, (body, atIso) => applyCpaMemoFinalize(body, input, actor, atIso));
    },

    discardCpaMemoDraft(id: unknown, value: unknown) {
      const input = cleanCpaMemoRevisionInput(value);
      if (!input || !isRecordId(id)) return refuse('invalid_input');
      // The stored body decides: a finalized memo is refused even with the right revision, and a
      // draft needs the revision the caller expects.
      return memos.discard(
        id,
        () => null,
        (body) => draftRefusal(body, input.expectedRevision),
      );
    },

    /** Returns the full records for a backup, without unreadable ones. */
    exportCpaMemos: (filter?: CpaMemoFilter) =>
      answer(list(filter).flatMap(({ id }) => memos.stored(id) ?? [])),

    importCpaMemo,
    importCpaMemos: (entries: readonly unknown[], restoredClientIds: ReadonlySet<string>) =>
      answer(
        importCounts(
          importRecords(port, entries, (entry) => importCpaMemo(entry, restoredClientIds)),
        ),
      ),
  };
}

/**
 * Takes the start year from the law year provenance, which checklists and memos both carry, so new
 * drafts and imported ones get their facts in the same way.
 */
function factsJson(
  plan: Plan,
  { lawYearProvenance }: Pick<CpaMemoBody, 'lawYearProvenance'>,
): string {
  return JSON.stringify(buildCpaMemoClientFacts(plan, lawYearProvenance.startYear));
}

/**
 * Stands in for a memo whose body does not open; ids and times come from the row. The status has
 * to stay 'draft', because `hasDraftCpaMemoForPlan` reads it and a damaged memo would otherwise
 * stop holding its plan. Revision 0 lies below the 1 at which memos start.
 */
function unreadableMemo(row: LibraryRow<'cpa_memos'>): CpaMemoSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    planId: row.plan_id,
    checklistId: row.checklist_id,
    checklistRevision: 0,
    checklistProvenance: 'captured',
    ...UNKNOWN_ADOPTION,
    sealedSha256: '',
    title: 'Corrupted CPA memo',
    status: 'draft',
    provenance: 'captured',
    actor: null,
    finalizedBy: null,
    revision: 0,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    finalizedAtIso: null,
    corrupted: true,
  };
}
