import {
  CORRUPTED_PLAN_NAME,
  type PlanMeta,
  type PlanSummary,
  readPlanMeta,
} from '#archive-parser/records/plans/planRules.ts';
import { readPlanText } from '#archive-parser/records/plans/planText.ts';
import { PLAN_HISTORY_RETENTION } from '#archive-parser/records/recordLimits.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import {
  deleteMeta,
  metaValue,
  PLAN_DRAFT_META_PREFIX,
  setMeta,
} from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { sealedColumn } from '../database/sealedColumn.ts';

type PlanRow = LibraryRow<'plans'>;
type Version = Pick<LibraryRow<'plan_history'>, 'id' | 'saved_at'>;

/**
 * While a plan is being edited, its old text becomes a version, unless the text of the newest
 * version is younger than this.
 */
const EDITED_VERSIONS_APART_MS = 60 * 60 * 1000;

export interface SealedPlan {
  readonly meta: Uint8Array;
  readonly doc: Uint8Array;
}

/** Reads and writes the rows of plans, their drafts and their earlier versions. */
export function planRows(port: StorePort) {
  const metas = sealedColumn(port, 'plans', 'meta', {
    read: readPlanMeta,
    unreadable: 'invalid plan metadata',
  });

  /**
   * Copies the current text of a plan into its history. The cells are encrypted again, because a
   * cell can be decrypted only in its own row. An unreadable cell is copied as it is.
   */
  function keepAsVersion({ id: planId, meta, doc, updated_at }: PlanRow): string {
    const id = port.newId();
    const moved = (field: 'meta' | 'doc', cell: Uint8Array) => {
      const text = orNull(() => port.openCiphertext('plans', planId, field, cell));
      return text === null ? cell : port.sealCiphertext('plan_history', id, field, text);
    };
    insertVersion(id, planId, { meta: moved('meta', meta), doc: moved('doc', doc) }, updated_at);
    return id;
  }

  /**
   * Moves the draft of a plan into its history and returns the version's id. Null if there is no
   * draft, or an unreadable one, which is deleted. Used when a plan is replaced other than by
   * editing it, because what the user entered last would otherwise be lost.
   */
  function keepDraftAsVersion(planId: string, atIso: string): string | null {
    const json = draftOf(planId);
    const text = json ? readPlanText(json) : null;
    deleteMeta(port, PLAN_DRAFT_META_PREFIX + planId);
    if (!json || !text) return null;
    const id = port.newId();
    const seal = (field: 'meta' | 'doc', content: string) =>
      port.sealCiphertext('plan_history', id, field, content);
    const sealed = { meta: seal('meta', JSON.stringify(text.meta)), doc: seal('doc', json) };
    insertVersion(id, planId, sealed, atIso);
    return id;
  }

  /**
   * The draft of a plan: its last edited text, if that is no valid plan yet. Undefined if there is
   * none, null if it is unreadable.
   */
  function draftOf(planId: string): string | null | undefined {
    const key = PLAN_DRAFT_META_PREFIX + planId;
    const cell = metaValue(port, key);
    return cell === undefined
      ? undefined
      : orNull(() => port.openCiphertext('meta', key, 'value', cell));
  }

  function insertVersion(id: string, planId: string, sealed: SealedPlan, savedAtIso: string): void {
    port
      .stmt('INSERT INTO plan_history (id, plan_id, meta, doc, saved_at) VALUES (?, ?, ?, ?, ?)')
      .run(id, planId, sealed.meta, sealed.doc, savedAtIso);
  }

  /**
   * Deletes the oldest versions until `PLAN_HISTORY_RETENTION` remain. Those in `lasting` are
   * deleted last, whatever their date: the versions that a change of the plan has just added or,
   * after an import, those from before it.
   */
  function pruneHistory(planId: string, lasting: ReadonlySet<string>): void {
    const versions = port.rows<Version>(
      'SELECT id, saved_at FROM plan_history WHERE plan_id = ? ORDER BY rowid',
      planId,
    );
    const kept = newestFirst(versions, port.now().toISOString()).toSorted(
      (a, b) => Number(lasting.has(b.id)) - Number(lasting.has(a.id)),
    );
    for (const { id } of kept.slice(PLAN_HISTORY_RETENTION)) {
      port.stmt('DELETE FROM plan_history WHERE id = ?').run(id);
    }
  }

  /**
   * Whether the text of the newest version is at least an hour old, or there is no version. So the
   * last text before a long break becomes a version. If the clock was set back by an hour or more,
   * this counts as a break, too.
   */
  function isNewestVersionOld(planId: string, atIso: string): boolean {
    const newest = port.row<{ saved_at: string }>(
      'SELECT saved_at FROM plan_history WHERE plan_id = ? ORDER BY rowid DESC LIMIT 1',
      planId,
    );
    if (!newest) return true;
    const age = Date.parse(atIso) - Date.parse(newest.saved_at);
    return !(Math.abs(age) < EDITED_VERSIONS_APART_MS);
  }

  return {
    insertVersion,
    pruneHistory,
    draftOf,

    setDraft(planId: string, json: string): void {
      const key = PLAN_DRAFT_META_PREFIX + planId;
      setMeta(port, key, port.sealCiphertext('meta', key, 'value', json));
    },

    toSummary(row: Omit<PlanRow, 'doc'>): PlanSummary {
      const meta = orNull(() => metas.open(row));
      return {
        id: row.id,
        clientId: row.client_id,
        ...(meta ?? { name: CORRUPTED_PLAN_NAME, schemaVersion: 0 }),
        createdAtIso: row.created_at,
        updatedAtIso: row.updated_at,
        ...(!meta && { corrupted: true }),
      };
    },

    seal: (id: string, json: string, meta: PlanMeta): SealedPlan => ({
      meta: metas.seal(id, meta),
      doc: port.sealCiphertext('plans', id, 'doc', json),
    }),

    /**
     * Replaces the text of a plan. The old text and the draft become earlier versions. While the
     * plan is being edited, only the old text becomes one, and only if the newest version is old
     * enough.
     */
    overwrite(
      row: PlanRow,
      { meta, doc }: SealedPlan,
      atIso: string,
      isWhileEditing = false,
    ): void {
      const added = new Set<string>();
      const draft = isWhileEditing ? null : keepDraftAsVersion(row.id, atIso);
      if (draft) added.add(draft);
      if (!isWhileEditing || isNewestVersionOld(row.id, atIso)) added.add(keepAsVersion(row));
      port
        .stmt('UPDATE plans SET meta = ?, doc = ?, updated_at = ? WHERE id = ?')
        .run(meta, doc, atIso, row.id);
      if (added.size > 0) pruneHistory(row.id, added);
    },
  };
}

/**
 * Sorts versions by date. A date in the future comes from a wrong clock, so such a version gets the
 * date of the newest version that arrived before it.
 */
function newestFirst(inOrderOfArrival: readonly Version[], nowIso: string): Version[] {
  let newest = '';
  const dated = inOrderOfArrival.map((version) => {
    const isKnown = version.saved_at <= nowIso;
    if (isKnown && version.saved_at > newest) newest = version.saved_at;
    return { version, date: isKnown ? version.saved_at : newest };
  });
  return dated
    .toSorted((a, b) => compareCodeUnits(a.date, b.date))
    .map(({ version }) => version)
    .reverse();
}
