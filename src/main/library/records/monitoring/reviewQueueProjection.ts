import { isEffectivelySnoozed } from '#archive-parser/records/monitoring/reviewQueueDates.ts';
import {
  type ReviewQueueItemBody,
  SENTINEL_CARD_INDEX,
} from '#archive-parser/records/monitoring/reviewQueueItem.ts';
import {
  buildProjectedReviewQueueValidity,
  type CurrentPlan,
  projectReviewQueueSource,
  type ReviewQueueItemSummary,
  type ReviewQueueSnapshot,
  resolveReviewQueueSupersession,
  type ScannedHousehold,
  type UsableScan,
} from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { isUsablePlanUpdatedAtIso } from '#archive-parser/records/monitoring/scanRecords.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { rowOf } from '../../database/recordTable.ts';
import { rememberedCells } from '../../database/rememberedCells.ts';
import type { clientStore } from '../../plans/clients.ts';
import type { newestPlanChoice } from '../../plans/newestPlanChoice.ts';
import type { reviewQueueRows } from './reviewQueueRows.ts';
import type { scanRows } from './scanRows.ts';

type ItemRow = LibraryRow<'review_queue_items'>;
/** The plain columns that identify an item, without decrypting it. */
type ItemPlace = Pick<ItemRow, 'id' | 'session_id' | 'card_index' | 'card_sha256'>;

interface Sources {
  readonly clients: Pick<ReturnType<typeof clientStore>, 'openClientMeta'>;
  readonly plans: Pick<ReturnType<typeof newestPlanChoice>, 'currentPlanOf'>;
  readonly scans: ReturnType<typeof scanRows>;
  readonly queue: Pick<ReturnType<typeof reviewQueueRows>, 'openReviewQueueBody'>;
}

type ProjectedItems = Pick<ReviewQueueSnapshot, 'sourceIssueCount' | 'unreadableCount'> & {
  readonly items: ReviewQueueItemSummary[];
};

/** What all findings of a client have in common. */
interface Household {
  readonly clientId: string;
  readonly clientName: string;
  readonly plan: CurrentPlan;
  readonly currentProjectionStartYear: number;
  /** What each scan found in the household, by the scan's id. Null for an unreadable entry. */
  readonly scans: ReadonlyMap<string, ScannedHousehold | null>;
  readonly usable: readonly UsableScan[];
}

/** Determines whether findings still hold, from their scans, the current plans and newer scans. */
export function reviewQueueProjection(port: StorePort, { clients, plans, scans, queue }: Sources) {
  const bodies = rememberedCells<ReviewQueueItemBody>();

  /**
   * Returns the items with these ids, or all items if `ids` is null, oldest first. Must run inside
   * the caller's transaction. Unless the plan is an example, a finding no longer holds if it was
   * calculated for another year than `judgedStartYear`. An annual review passes the year of its
   * scan, so that findings of last year still hold.
   */
  function projectReviewQueueItems(
    ids: readonly string[] | null,
    at: Date,
    judgedStartYear = at.getFullYear(),
  ): ProjectedItems {
    const wanted = ids && new Set(ids);
    const items: ReviewQueueItemSummary[] = [];
    let unreadableCount = 0;
    const isSuperseded = supersededScans();
    for (const clientId of clientsOf(ids)) {
      const places = port.rows<ItemPlace>(
        `SELECT id, session_id, card_index, card_sha256 FROM review_queue_items
        WHERE client_id = ? ORDER BY session_id, card_index`,
        clientId,
      );
      const household = householdOf(clientId, places, isSuperseded, judgedStartYear);
      for (const { id } of places) {
        if (wanted && !wanted.has(id)) continue;
        const item = summaryOf(rowOf(port, 'review_queue_items', id) as ItemRow, household, at);
        if (item) items.push(item);
        else unreadableCount += 1;
      }
    }
    return {
      items: items.sort((one, other) => compareTexts(one.createdAtIso, other.createdAtIso)),
      sourceIssueCount: items.filter(({ sourceIssue }) => sourceIssue).length,
      unreadableCount,
    };
  }

  function clientsOf(ids: readonly string[] | null): Iterable<string> {
    if (!ids) {
      return port
        .rows<{ client_id: string }>(
          'SELECT DISTINCT client_id FROM review_queue_items ORDER BY client_id',
        )
        .map(({ client_id }) => client_id);
    }
    return new Set(
      ids.flatMap((id) => {
        const found = port.row<{ client_id: string }>(
          'SELECT client_id FROM review_queue_items WHERE id = ?',
          id,
        );
        return found ? [found.client_id] : [];
      }),
    );
  }

  /**
   * Whether a scan is marked as superseded. A missing or unreadable scan counts as superseded, too.
   * Each scan is decrypted only once.
   */
  function supersededScans(): (sessionId: string) => boolean {
    const answers = new Map<string, boolean>();
    return (sessionId) =>
      answers.getOrInsertComputed(sessionId, () => {
        const row = scans.getScanSessionRow(sessionId);
        const header = row && orNull(() => scans.openScanHeaderBody(row));
        return !header || header.status === 'superseded';
      });
  }

  function householdOf(
    clientId: string,
    places: readonly ItemPlace[],
    isSuperseded: (sessionId: string) => boolean,
    judgedStartYear: number,
  ): Household {
    const client = rowOf(port, 'clients', clientId);
    const plan = plans.currentPlanOf(clientId);
    const isExample = plan.state === 'ok' && plan.isExample;
    const found = scans.scansOfClient(clientId);
    return {
      clientId,
      clientName: (client && orNull(() => clients.openClientMeta(client))?.name) ?? '',
      plan,
      currentProjectionStartYear: isExample ? EXAMPLE_FIXED_YEAR : judgedStartYear,
      scans: found,
      usable: [...found].flatMap(([sessionId, scan]) => {
        const isUsable =
          scan?.cards && isUsablePlanUpdatedAtIso(scan.screenedAtIso) && !isSuperseded(sessionId);
        if (!isUsable) return [];
        const own = places.filter(({ session_id }) => session_id === sessionId);
        const detectorToItemId = indexScanEntryQueueRows(scan, own);
        return [{ sessionId, screenedAtIso: scan.screenedAtIso, detectorToItemId }];
      }),
    };
  }

  /** Null for an item that cannot be read. */
  function summaryOf(row: ItemRow, household: Household, at: Date): ReviewQueueItemSummary | null {
    const body = bodies(row.id, row.body, () => queue.openReviewQueueBody(row));
    if (!body) return null;
    const { clientId, clientName, plan, currentProjectionStartYear } = household;
    const { sessionId, cardIndex, cardSha256 } = body.source;
    const { reasons, ...source } = projectReviewQueueSource({
      cardIndex,
      cardSha256,
      household: household.scans.get(sessionId) ?? null,
      plan,
      currentProjectionStartYear,
    });
    const supersession = resolveReviewQueueSupersession({ sessionId, ...source }, household.usable);
    const validity = buildProjectedReviewQueueValidity(reasons, plan, supersession);
    const { status, assignee, reviewDate, snoozedUntil, ...outcome } = body.workflow;
    return {
      id: row.id,
      sessionId,
      clientId,
      clientName,
      cardIndex,
      cardSha256,
      detectorId: source.detectorId,
      status,
      assignee,
      reviewDate,
      snoozedUntil,
      card: source.card,
      isSnoozed: isEffectivelySnoozed(snoozedUntil, at),
      ...outcome,
      validity,
      sourcePlanId: source.sourcePlanId,
      screenedAtIso: source.screenedAtIso,
      planDocumentSha256: source.planDocumentSha256,
      scanEngineVersion: source.scanEngineVersion,
      projectionStartYear: source.projectionStartYear,
      sourceIssue:
        cardIndex === SENTINEL_CARD_INDEX ||
        validity.state === 'source-error' ||
        source.card.state === 'invalid',
      noteCount: body.notes.length,
      revision: body.revision,
      createdAtIso: row.created_at,
      updatedAtIso: row.updated_at,
    };
  }

  return { projectReviewQueueItems };
}

/**
 * Maps the id of each detector to the item with its finding in this scan, or to the first item if
 * there are several.
 */
function indexScanEntryQueueRows(
  { cards }: ScannedHousehold,
  places: readonly ItemPlace[],
): ReadonlyMap<string, string> {
  const items = new Map<string, string>();
  for (const { id, card_index, card_sha256 } of places) {
    const found = cards?.[card_index];
    if (found?.cardSha256 !== card_sha256 || found.card.state !== 'valid') continue;
    items.getOrInsert(found.card.detectorId, id);
  }
  return items;
}

function compareTexts(one: string, other: string): number {
  if (one === other) return 0;
  return one < other ? -1 : 1;
}
