import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { CurrentPlan } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import {
  isUsablePlanUpdatedAtIso,
  type ScanPlanAnchor,
  type ScanPlanSnapshot,
  type UnreadableScanPlan,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { isTextOf, parseJson } from '#archive-parser/records/recordKinds.ts';
import { MAX_SCAN_CLIENT_ID_CHARS } from '#archive-parser/records/recordLimits.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { rowOf } from '../database/recordTable.ts';
import { rememberedCells } from '../database/rememberedCells.ts';
import { planRows } from './planRows.ts';

type PlanRow = LibraryRow<'plans'>;

/** What is cached of a plan's text. `sha256` shows whether the plan has changed since a scan. */
interface PlanFacts {
  /**
   * When the plan was changed last, according to its text. Null if the text has no time that can be
   * compared.
   */
  readonly stampedAtIso: string | null;
  readonly isExample: boolean;
  readonly sha256: string;
}

interface Candidate {
  readonly id: string;
  readonly rowUpdatedAtIso: string;
  /** Null if the plan's text cannot be read. */
  readonly facts: PlanFacts | null;
  readonly updatedAtIso: string;
}

interface NewestPlan {
  readonly anchor: ScanPlanAnchor;
  /** Null if the plan's text or its metadata cannot be read. */
  readonly facts: PlanFacts | null;
}

/**
 * Chooses the plan that represents a household. Scans examine this plan, and their findings are
 * checked against it.
 */
export function newestPlanChoice(port: StorePort) {
  const plans = planRows(port);
  const readings = rememberedCells<PlanFacts>();
  const textOf = ({ id, doc }: PlanRow) => port.openCiphertext('plans', id, 'doc', doc);

  function newestPlanOf(clientId: string): NewestPlan | null {
    const newest = port
      .rows<{ id: string }>('SELECT id FROM plans WHERE client_id = ?', clientId)
      .map(({ id }) => candidateOf(rowOf(port, 'plans', id) as PlanRow))
      .reduce<Candidate | null>((best, plan) => (best && isAhead(best, plan) ? best : plan), null);
    if (!newest) return null;
    const { corrupted, schemaVersion } = plans.toSummary(
      rowOf(port, 'plans', newest.id) as PlanRow,
    );
    return {
      anchor: { planId: newest.id, schemaVersion, updatedAtIso: newest.updatedAtIso },
      facts: corrupted ? null : newest.facts,
    };
  }

  function candidateOf(row: PlanRow): Candidate {
    const facts = readings(row.id, row.doc, () => factsOf(textOf(row)));
    return {
      id: row.id,
      rowUpdatedAtIso: row.updated_at,
      facts,
      updatedAtIso: facts?.stampedAtIso ?? row.updated_at,
    };
  }

  function resolveNewestPlanSnapshotInTx(
    clientId: string,
  ): Answer<ScanPlanSnapshot> | UnreadableScanPlan {
    const newest = newestPlanOf(clientId);
    if (!newest) return refuse('not_found');
    const { anchor, facts } = newest;
    if (!facts) return { ok: false, reason: 'corrupted', anchor };
    const document = textOf(rowOf(port, 'plans', anchor.planId) as PlanRow);
    return answer({ ...anchor, document, sha256: facts.sha256 });
  }

  return {
    resolveNewestPlanSnapshotInTx,

    loadPlanSnapshotForScan: (clientId: unknown) =>
      isTextOf(clientId, 1, MAX_SCAN_CLIENT_ID_CHARS)
        ? port.transact(() => resolveNewestPlanSnapshotInTx(clientId))
        : refuse('invalid_input'),

    /**
     * Chooses the same plan as `resolveNewestPlanSnapshotInTx`, but returns it without its text.
     */
    currentPlanOf(clientId: string): CurrentPlan {
      const newest = newestPlanOf(clientId);
      if (!newest) return { state: 'missing' };
      const { planId } = newest.anchor;
      if (!newest.facts) return { state: 'corrupted', planId };
      const { sha256, isExample } = newest.facts;
      return { state: 'ok', planId, sha256, isExample };
    },
  };
}

function factsOf(text: string): PlanFacts {
  const document = parseJson(text);
  const { updatedAtIso = null, origin = null } = isPlainRecord(document) ? document : {};
  return {
    stampedAtIso: isUsablePlanUpdatedAtIso(updatedAtIso) ? updatedAtIso : null,
    isExample: origin === 'example',
    sha256: sha256Prefixed(text),
  };
}

/**
 * Whether `one` counts as newer. A plan whose text contains a usable time always comes before a
 * plan without one.
 */
function isAhead(one: Candidate, other: Candidate): boolean {
  const isStamped = ({ facts }: Candidate) => Boolean(facts?.stampedAtIso);
  if (isStamped(one) !== isStamped(other)) return isStamped(one);
  if (one.updatedAtIso !== other.updatedAtIso) return one.updatedAtIso > other.updatedAtIso;
  if (one.rowUpdatedAtIso !== other.rowUpdatedAtIso) {
    return one.rowUpdatedAtIso > other.rowUpdatedAtIso;
  }
  return one.id < other.id;
}
