import {
  CORRUPTED_PLAN_NAME,
  type PlanMeta,
  type PlanSummary,
  readPlanMeta,
} from '#archive-parser/records/plans/planRules.ts';
import { readPlanText } from '#archive-parser/records/plans/planText.ts';
import { PLAN_HISTORY_RETENTION } from '#archive-parser/records/recordLimits.ts';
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

export interface SealedPlan {
  readonly meta: Uint8Array;
  readonly doc: Uint8Array;
}

/** How plans and their earlier versions lie in their rows. */
export function planRows(port: StorePort) {
  const metas = sealedColumn(port, 'plans', 'meta', {
    read: readPlanMeta,
    unreadable: 'invalid plan metadata',
  });

  /** Its cells are sealed anew for their new place. What does not open is kept as it is. */
  function keepAsVersion({ id: planId, meta, doc, updated_at }: PlanRow): void {
    const id = port.newId();
    const moved = (field: 'meta' | 'doc', cell: Uint8Array) => {
      const text = orNull(() => port.openCiphertext('plans', planId, field, cell));
      return text === null ? cell : port.sealCiphertext('plan_history', id, field, text);
    };
    insertVersion(id, planId, { meta: moved('meta', meta), doc: moved('doc', doc) }, updated_at);
  }

  /** The text with issues to which a plan was last edited: undefined for none, null for an unreadable one. */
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

  function pruneHistory(planId: string): void {
    port
      .stmt(
        `DELETE FROM plan_history WHERE plan_id = ?1 AND rowid NOT IN (
          SELECT rowid FROM plan_history WHERE plan_id = ?1
          ORDER BY saved_at DESC, rowid DESC LIMIT ?2)`,
      )
      .run(planId, PLAN_HISTORY_RETENTION);
  }

  return {
    insertVersion,
    pruneHistory,
    draftOf,

    setDraft(planId: string, json: string): void {
      const key = PLAN_DRAFT_META_PREFIX + planId;
      setMeta(port, key, port.sealCiphertext('meta', key, 'value', json));
    },

    /** For whatever takes a plan's place but its own next edit: nobody means to lose what was entered last. */
    keepDraftAsVersion(planId: string, atIso: string): void {
      const json = draftOf(planId);
      const text = json ? readPlanText(json) : null;
      deleteMeta(port, PLAN_DRAFT_META_PREFIX + planId);
      if (!json || !text) return;
      const id = port.newId();
      const seal = (field: 'meta' | 'doc', content: string) =>
        port.sealCiphertext('plan_history', id, field, content);
      const sealed = { meta: seal('meta', JSON.stringify(text.meta)), doc: seal('doc', json) };
      insertVersion(id, planId, sealed, atIso);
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

    /** Gives a plan another text. The one that it had becomes an earlier version, if it is kept. */
    overwrite(row: PlanRow, { meta, doc }: SealedPlan, atIso: string, isOldKept = true): void {
      if (isOldKept) keepAsVersion(row);
      port
        .stmt('UPDATE plans SET meta = ?, doc = ?, updated_at = ? WHERE id = ?')
        .run(meta, doc, atIso, row.id);
      if (isOldKept) pruneHistory(row.id);
    },
  };
}
