import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { type PlanSummary, planIdOf } from '#archive-parser/records/plans/planRules.ts';
import { readPlanText } from '#archive-parser/records/plans/planText.ts';
import { type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import {
  BALANCE_HISTORY_META_PREFIX,
  deleteMeta,
  PACKET_CONFIG_META_PREFIX,
  PLAN_DRAFT_META_PREFIX,
  PLAN_RATE_META_PREFIX,
} from '../../sealedDatabase/libraryMeta.ts';
import { admitRecord, archivedTimes, type ImportOutcome } from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { hasRow, rowOf } from '../database/recordTable.ts';
import { planRows, type SealedPlan } from './planRows.ts';
import { isPlanIdOfOthers, planIdFor } from './plansOfOthers.ts';

type PlanRow = LibraryRow<'plans'>;

export interface PlanSave {
  /** The plan's text, kept as it is. */
  readonly json: string;
  /** The plan's id, used only if the text does not contain one. */
  readonly id?: string | undefined;
  /** The client of a new plan. An existing plan stays with its client. */
  readonly clientId?: string | undefined;
  /**
   * Set if the plan is saved again and again while it is edited. Its old text then becomes a
   * version, unless the text of the newest version is less than an hour old.
   */
  readonly isWhileEditing?: boolean | undefined;
  /**
   * Set if the plan comes from a backup with its papers. They name the plan by its id, so it keeps
   * this id even if papers of another client name it, too.
   */
  readonly comesWithPapers?: boolean | undefined;
}

/** A plan that is encrypted, but not stored yet. */
export interface PreparedPlanSave extends SealedPlan {
  readonly rowId: string;
  readonly clientId: string | undefined;
  readonly at: string;
  readonly isWhileEditing: boolean;
  readonly comesWithPapers: boolean;
}

type PlanSaveRefusal = 'invalid_input' | 'not_found' | 'conflict';

const LISTED_COLUMNS = 'id, client_id, created_at, updated_at';

/**
 * Finds tax records that still need a plan: checklists in force, and drafts of CPA memos.
 * `deletePlan` refuses to delete such a plan.
 */
export interface PlanHolders {
  hasActiveTaxChecklistForPlan(planId: string): boolean;
  hasDraftCpaMemoForPlan(planId: string): boolean;
}

/** The plans of all clients, each with its text as it was saved last. */
export function planStore(port: StorePort, holders: PlanHolders) {
  const { row, rows, transact } = port;
  const plans = planRows(port);

  function preparePlanSave({
    json,
    id,
    clientId,
    isWhileEditing = false,
    comesWithPapers = false,
  }: PlanSave): Answer<PreparedPlanSave, 'invalid_input'> {
    const text = readPlanText(json);
    if (!text) return refuse('invalid_input');
    const rowId = planIdOf(text.document) ?? (id || port.newId());
    const at = port.now().toISOString();
    return answer({
      rowId,
      clientId,
      at,
      isWhileEditing,
      comesWithPapers,
      ...plans.seal(rowId, json, text.meta),
    });
  }

  /**
   * Stores a plan. Must run inside the caller's transaction. Refuses a new plan with `conflict` if
   * only other clients have papers that name its id, unless `comesWithPapers` is set. `planIdFor`
   * returns an id that the plan can have.
   */
  function writePlanWithin(save: PreparedPlanSave): Answer<PlanSummary, PlanSaveRefusal> {
    const { rowId, clientId, at, meta, doc } = save;
    const existing = rowOf(port, 'plans', rowId);
    if (existing) {
      plans.overwrite(existing, save, at, save.isWhileEditing);
    } else {
      if (clientId === undefined) return refuse('invalid_input');
      if (!hasRow(port, 'clients', clientId)) return refuse('not_found');
      if (!save.comesWithPapers && isPlanIdOfOthers(port, rowId, clientId)) {
        return refuse('conflict');
      }
      insertPlan(rowId, clientId, { meta, doc }, { createdAtIso: at, updatedAtIso: at });
    }
    deleteMeta(port, PLAN_DRAFT_META_PREFIX + rowId);
    return answer(getPlanSummary(rowId) as PlanSummary);
  }

  function insertPlan(
    id: string,
    clientId: string,
    { meta, doc }: SealedPlan,
    { createdAtIso, updatedAtIso }: Pick<PlanSummary, 'createdAtIso' | 'updatedAtIso'>,
  ): void {
    port
      .stmt(
        'INSERT INTO plans (id, client_id, meta, doc, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?)',
      )
      .run(id, clientId, meta, doc, createdAtIso, updatedAtIso);
  }

  function getPlanSummary(planId: string): PlanSummary | undefined {
    const found = row<Omit<PlanRow, 'doc'>>(
      `SELECT ${LISTED_COLUMNS}, meta FROM plans WHERE id = ?`,
      planId,
    );
    return found && plans.toSummary(found);
  }

  const getPlanClientId = (planId: string) =>
    row<{ client_id: string }>('SELECT client_id FROM plans WHERE id = ?', planId)?.client_id;

  /** Undefined if there is no such plan, null if it cannot be read. */
  function textOf(id: string): string | null | undefined {
    const found = row<Pick<PlanRow, 'doc'>>('SELECT doc FROM plans WHERE id = ?', id);
    return found && orNull(() => port.openCiphertext('plans', id, 'doc', found.doc));
  }

  return {
    preparePlanSave,
    writePlanWithin,
    getPlanSummary,
    hasPlanId: (id: string) => hasRow(port, 'plans', id),
    getPlanClientId,

    /** Last saved first, with plans whose metadata is unreadable after all others. */
    listPlans(clientId: string | null = null): PlanSummary[] {
      const summaries = rows<Omit<PlanRow, 'meta' | 'doc'>>(
        `SELECT ${LISTED_COLUMNS} FROM plans INDEXED BY plans_by_update
        WHERE ?1 IS NULL OR client_id = ?1 ORDER BY updated_at DESC, rowid DESC`,
        clientId,
      ).map((listed) => {
        const { meta } = row('SELECT meta FROM plans WHERE id = ?', listed.id) as PlanRow;
        return plans.toSummary({ ...listed, meta });
      });
      return [
        ...summaries.filter(({ corrupted }) => !corrupted),
        ...summaries.filter(({ corrupted }) => corrupted),
      ];
    },

    /** Returns the plan's text as it was saved, of any schema version. */
    loadPlan(id: string) {
      const text = textOf(id);
      if (text === undefined) return refuse('not_found');
      return text === null ? refuse('corrupted') : answer(text);
    },

    loadPlanSnapshotForClient(clientId: string, planId: string) {
      const plan = getPlanSummary(planId);
      if (!plan) return refuse('not_found');
      if (plan.clientId !== clientId) return refuse('conflict');
      const json = textOf(planId);
      return json ? answer({ json, updatedAtIso: plan.updatedAtIso }) : refuse('corrupted');
    },

    isPlanIdOfOthers: (id: string, clientId: string) => isPlanIdOfOthers(port, id, clientId),
    planIdFor: (id: string, clientId: string) => planIdFor(port, id, clientId),

    savePlan(input: PlanSave): Answer<PlanSummary, PlanSaveRefusal> {
      const prepared = preparePlanSave(input);
      return prepared.ok ? transact(() => writePlanWithin(prepared.value)) : prepared;
    },

    /**
     * Imports one plan from an archive. It keeps its text and its id, because the archive also
     * contains the papers that name it.
     */
    importPlan(record: JsonRecord): ImportOutcome {
      const id = stringField(record, 'id');
      const clientId = stringField(record, 'clientId');
      const json = stringField(record, 'json');
      const text = readPlanText(json);
      if (id === '' || !text || !hasRow(port, 'clients', clientId)) return 'deliberatelySkipped';
      const found = textOf(id);
      return admitRecord({
        store: 'plans',
        entry: record,
        stored: found && { id, clientId: getPlanClientId(id), json: found },
        insert() {
          const { meta, doc } = plans.seal(id, json, text.meta);
          const times = archivedTimes(record, port.now().toISOString());
          insertPlan(id, clientId, { meta, doc }, times);
        },
      });
    },

    /**
     * Deletes a plan with its history. The papers that name it stay, because an adviser may need
     * them as evidence.
     */
    deletePlan(id: string) {
      return transact(() => {
        if (holders.hasActiveTaxChecklistForPlan(id)) return refuse('has_tax_checklist');
        if (holders.hasDraftCpaMemoForPlan(id)) return refuse('has_cpa_memo_draft');
        const { changes } = port.stmt('DELETE FROM plans WHERE id = ?').run(id);
        if (changes === 0) return refuse('not_found');
        deletePlanBelongings(port, id);
        return answer(null);
      });
    },

    /**
     * The draft of a plan: its last edited text, if that is no valid plan yet. Null if there is
     * none.
     */
    loadPlanDraft(planId: string) {
      const json = plans.draftOf(planId);
      return json === null ? refuse('corrupted') : answer(json ?? null);
    },

    /**
     * Stores the draft of a plan. It stays until the plan is saved or deleted, or an earlier
     * version is restored.
     */
    savePlanDraft(planId: string, json: string) {
      if (!readPlanText(json)) return refuse('invalid_input');
      return transact(() => {
        if (!hasRow(port, 'plans', planId)) return refuse('not_found');
        plans.setDraft(planId, json);
        return answer(null);
      });
    },
  };
}

/** Deletes what the library stores only for this plan, such as its history and its draft. */
export function deletePlanBelongings(port: StorePort, planId: string): void {
  port.stmt('DELETE FROM plan_history WHERE plan_id = ?').run(planId);
  deleteMeta(port, PACKET_CONFIG_META_PREFIX + planId);
  deleteMeta(port, PLAN_DRAFT_META_PREFIX + planId);
  deleteMeta(port, PLAN_RATE_META_PREFIX + planId);
  deleteMeta(port, BALANCE_HISTORY_META_PREFIX + planId);
}
