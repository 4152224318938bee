import { answer, refuse } from '#archive-parser/records/answers.ts';
import {
  CORRUPTED_VERSION_NAME,
  type PlanHistoryEntry,
  type PlanVersionSummary,
  planIdOf,
  readPlanMeta,
} from '#archive-parser/records/plans/planRules.ts';
import { readPlanText } from '#archive-parser/records/plans/planText.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import { CURRENT_PLAN_SCHEMA_VERSION } from '#engine/model/plan.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { PLAN_DRAFT_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { ImportOutcome } from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { hasRow, rowOf } from '../database/recordTable.ts';
import { sealedColumn } from '../database/sealedColumn.ts';
import { planRows } from './planRows.ts';

type VersionRow = LibraryRow<'plan_history'>;

/** The earlier versions of plans. A stored version never changes. */
export function planHistoryStore(port: StorePort) {
  const { rows, transact } = port;
  const plans = planRows(port);
  const metas = sealedColumn(port, 'plan_history', 'meta', {
    read: readPlanMeta,
    unreadable: 'invalid plan metadata',
  });
  const textOf = ({ id, doc }: VersionRow) =>
    orNull(() => port.openCiphertext('plan_history', id, 'doc', doc));

  /**
   * Reads one row at a time, because the encrypted versions of a plan together can take many
   * megabytes.
   */
  function* readableVersions(planId: string): Generator<PlanHistoryEntry> {
    const ids = rows<{ id: string }>(
      'SELECT id FROM plan_history WHERE plan_id = ? ORDER BY saved_at, rowid',
      planId,
    );
    for (const { id } of ids) {
      const version = rowOf(port, 'plan_history', id) as VersionRow;
      const json = textOf(version);
      if (json !== null) yield { json, savedAtIso: version.saved_at };
    }
  }

  const versionIds = (planId: string): ReadonlySet<string> =>
    new Set(
      rows<{ id: string }>('SELECT id FROM plan_history WHERE plan_id = ?', planId).map(
        ({ id }) => id,
      ),
    );

  /**
   * Returns false if the text is invalid or contains the id of another plan. If such a text were
   * restored, saving it later would replace that other plan.
   */
  function insertVersion(
    id: string,
    planId: string,
    { json, savedAtIso }: PlanHistoryEntry,
  ): boolean {
    const text = readPlanText(json);
    if (!text || (planIdOf(text.document) ?? planId) !== planId) return false;
    const doc = port.sealCiphertext('plan_history', id, 'doc', json);
    plans.insertVersion(id, planId, { meta: metas.seal(id, text.meta), doc }, savedAtIso);
    return true;
  }

  /**
   * Returns a plan's draft as a version. Its time is that of the plan, because a draft has none.
   */
  function loadDraft(id: string) {
    const planId = id.slice(PLAN_DRAFT_META_PREFIX.length);
    const json = plans.draftOf(planId);
    const plan = rowOf(port, 'plans', planId);
    if (json === undefined || !plan) return refuse('not_found');
    return json === null
      ? refuse('corrupted')
      : answer({ id, planId, json, savedAtIso: plan.updated_at });
  }

  function importDraft(planId: string, { json, savedAtIso }: PlanHistoryEntry): ImportOutcome {
    if (!readPlanText(json)) return 'deliberatelySkipped';
    const stored = plans.draftOf(planId);
    if (stored !== undefined) return stored === json ? 'identical' : 'conflicts';
    // The library's plan was saved at another time than the archived plan of this draft. If the
    // library's plan is newer, the older draft would hide it.
    if (rowOf(port, 'plans', planId)?.updated_at !== savedAtIso) return 'conflicts';
    plans.setDraft(planId, json);
    return 'inserted';
  }

  return {
    /** The newest first. */
    listPlanVersions: (planId: string): PlanVersionSummary[] =>
      rows<Omit<VersionRow, 'doc' | 'plan_id'>>(
        `SELECT id, meta, saved_at FROM plan_history WHERE plan_id = ?
        ORDER BY saved_at DESC, rowid DESC`,
        planId,
      ).map((row) => {
        const meta = orNull(() => metas.open(row));
        return {
          id: row.id,
          ...(meta ?? { name: CORRUPTED_VERSION_NAME, schemaVersion: 0 }),
          savedAtIso: row.saved_at,
          ...(!meta && { corrupted: true }),
        };
      }),

    /**
     * Replaces a plan's text by an earlier version. The current text becomes a version itself, and
     * so does the plan's draft. A version that was a draft becomes the draft again, and leaves the
     * plan's text as it is.
     */
    restorePlanVersion(planId: string, versionId: string) {
      return transact(() => {
        const plan = rowOf(port, 'plans', planId);
        const version = rowOf(port, 'plan_history', versionId);
        if (!plan || version?.plan_id !== planId) return refuse('not_found');
        const json = textOf(version);
        const text = json === null ? null : readPlanText(json);
        if (json === null || !text) return refuse('corrupted');
        const isPlan = migratePlanToCurrent(text.document).ok;
        // A text that is no valid plan becomes the draft, and a draft of another schema version
        // cannot be opened.
        if (!isPlan && text.meta.schemaVersion !== CURRENT_PLAN_SCHEMA_VERSION) {
          return refuse('corrupted');
        }
        const at = port.now().toISOString();
        plans.overwrite(plan, isPlan ? plans.seal(planId, json, text.meta) : plan, at);
        if (!isPlan) plans.setDraft(planId, json);
        const restored = plans.toSummary(rowOf(port, 'plans', planId) as LibraryRow<'plans'>);
        return answer({ ...restored, ...text.meta });
      });
    },

    /**
     * Oldest first. An import keeps this order for versions of the same time. Unreadable versions
     * are left out.
     */
    exportPlanHistory: (planId: string) => [...readableVersions(planId)],

    /**
     * Returns one version in the form of archives. A plan's draft counts as a version, too: its id
     * begins with `PLAN_DRAFT_META_PREFIX`.
     */
    loadPlanHistoryEntry(id: string) {
      if (id.startsWith(PLAN_DRAFT_META_PREFIX)) return loadDraft(id);
      const version = rowOf(port, 'plan_history', id);
      if (!version) return refuse('not_found');
      const json = textOf(version);
      if (json === null) return refuse('corrupted');
      return answer({ id, planId: version.plan_id, json, savedAtIso: version.saved_at });
    },

    /** Imports one version from an archive. Call `prunePlanHistories` after the last one. */
    importPlanVersion(record: JsonRecord): ImportOutcome {
      const id = stringField(record, 'id');
      const planId = stringField(record, 'planId');
      const json = stringField(record, 'json');
      const savedAtIso = stringField(record, 'savedAtIso');
      if (id === '' || !hasRow(port, 'plans', planId)) return 'deliberatelySkipped';
      if (id === PLAN_DRAFT_META_PREFIX + planId) return importDraft(planId, { json, savedAtIso });
      if (id.startsWith(PLAN_DRAFT_META_PREFIX)) return 'deliberatelySkipped';
      const stored = rowOf(port, 'plan_history', id);
      if (!stored) {
        return insertVersion(id, planId, { json, savedAtIso }) ? 'inserted' : 'deliberatelySkipped';
      }
      const isSame =
        stored.plan_id === planId && stored.saved_at === savedAtIso && textOf(stored) === json;
      return isSame ? 'identical' : 'conflicts';
    },

    prunePlanHistories(imported: ReadonlySet<string>): void {
      const planIds = rows<{ plan_id: string }>('SELECT DISTINCT plan_id FROM plan_history');
      transact(() => {
        for (const { plan_id } of planIds) {
          plans.pruneHistory(plan_id, versionIds(plan_id).difference(imported));
        }
      });
    },

    /**
     * Adds the versions of a backup that the plan does not have yet. Leaves out the oldest if the
     * plan would then have more than `PLAN_HISTORY_RETENTION` versions. Returns how many were
     * added.
     */
    importPlanHistory(planId: string, entries: readonly PlanHistoryEntry[]) {
      return transact(() => {
        if (!hasRow(port, 'plans', planId)) return refuse('not_found');
        // Two versions may have been saved in the same millisecond.
        const identity = ({ savedAtIso, json }: PlanHistoryEntry) => `${savedAtIso}\n${json}`;
        const known = new Set(readableVersions(planId).map(identity));
        const inOrder = entries.toSorted((a, b) => compareCodeUnits(a.savedAtIso, b.savedAtIso));
        const present = versionIds(planId);
        for (const entry of inOrder) {
          if (known.has(identity(entry)) || !insertVersion(port.newId(), planId, entry)) continue;
          known.add(identity(entry));
        }
        plans.pruneHistory(planId, present);
        return answer(versionIds(planId).difference(present).size);
      });
    },
  };
}
