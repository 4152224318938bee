import {
  createInitialReviewQueueBody,
  isReviewQueueBody,
  type ReviewQueueItemBody,
  SENTINEL_CARD_INDEX,
} from '#archive-parser/records/monitoring/reviewQueueItem.ts';
import {
  cardSha256Of,
  sentinelCardSha256,
} from '#archive-parser/records/monitoring/scannedCards.ts';
import { MAX_REVIEW_QUEUE_BODY_CHARS } from '#archive-parser/records/recordLimits.ts';
import { orNull, SealedRecordError } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { rowOf } from '../../database/recordTable.ts';
import { sealedColumn } from '../../database/sealedColumn.ts';

type ItemRow = LibraryRow<'review_queue_items'>;

/**
 * Reads and writes the rows of the review queue. There is one for each card that a fleet scan found
 * in a household. If a scan that is older than the queue found too many cards in a household, there
 * is a single row instead.
 */
export function reviewQueueRows(port: StorePort) {
  const bodies = sealedColumn(port, 'review_queue_items', 'body', {
    read: (value) => (isReviewQueueBody(value) ? value : null),
    unreadable: 'unsupported review queue body',
    maxChars: MAX_REVIEW_QUEUE_BODY_CHARS,
  });

  function openReviewQueueBody(row: ItemRow): ReviewQueueItemBody {
    const body = bodies.open(row);
    if (!isOfRow(body, row)) throw new SealedRecordError('review queue row binding mismatch');
    return body;
  }

  function insertIfAbsent(
    source: ReviewQueueItemBody['source'],
    screenedAtIso: string,
    now: Date,
    atIso: string,
  ): void {
    const itemId = port.newId();
    const body = createInitialReviewQueueBody({ itemId, source, screenedAtIso, now, atIso });
    insertReviewQueueItem(body, atIso);
  }

  /** Inserts an item, unless there is one for its finding. */
  function insertReviewQueueItem(
    body: ReviewQueueItemBody,
    atIso: string,
    updatedAtIso = atIso,
  ): void {
    const { itemId, source } = body;
    const { sessionId, clientId, cardIndex, cardSha256 } = source;
    port
      .stmt(
        `INSERT INTO review_queue_items
          (id, session_id, client_id, card_index, card_sha256, created_at, updated_at, body)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (session_id, client_id, card_index) DO NOTHING`,
      )
      .run(
        itemId,
        sessionId,
        clientId,
        cardIndex,
        cardSha256,
        atIso,
        updatedAtIso,
        bodies.seal(itemId, body),
      );
  }

  return {
    openReviewQueueBody,
    insertReviewQueueItem,
    hasReviewQueueItem: ({ sessionId, clientId, cardIndex }: ReviewQueueItemBody['source']) =>
      port.row(
        'SELECT 1 FROM review_queue_items WHERE session_id = ? AND client_id = ? AND card_index = ?',
        sessionId,
        clientId,
        cardIndex,
      ) !== undefined,
    getReviewQueueRow: (id: string) => rowOf(port, 'review_queue_items', id),

    writeReviewQueueBody(body: ReviewQueueItemBody, atIso: string): void {
      port
        .stmt('UPDATE review_queue_items SET body = ?, updated_at = ? WHERE id = ?')
        .run(bodies.seal(body.itemId, body), atIso, body.itemId);
    },

    /**
     * Adds what a scan found in a household to the queue, inside the caller's transaction. If
     * `cards` is null, one item without a card is added.
     */
    materializeReviewQueueForOkEntry(
      sessionId: string,
      clientId: string,
      cards: readonly unknown[] | null,
      screenedAtIso: string,
      atIso: string,
    ): void {
      const now = port.now();
      const household = { sessionId, clientId };
      const hashes = cards?.map(cardSha256Of) ?? [];
      for (const [cardIndex, cardSha256] of hashes.entries()) {
        insertIfAbsent({ ...household, cardIndex, cardSha256 }, screenedAtIso, now, atIso);
      }
      if (cards) return;
      const cardSha256 = sentinelCardSha256(sessionId, clientId);
      const noCard = { ...household, cardIndex: SENTINEL_CARD_INDEX, cardSha256 };
      insertIfAbsent(noCard, screenedAtIso, now, atIso);
    },

    /**
     * Whether the scan has findings that are neither resolved nor dismissed. An unreadable item
     * counts as one, because nobody knows what was done about it.
     */
    hasUnsettledReviewQueueItems: (sessionId: string): boolean =>
      port
        .rows<{ id: string }>('SELECT id FROM review_queue_items WHERE session_id = ?', sessionId)
        .some(({ id }) => {
          const row = rowOf(port, 'review_queue_items', id) as ItemRow;
          const status = orNull(() => openReviewQueueBody(row))?.workflow.status;
          return status !== 'resolved' && status !== 'dismissed';
        }),
  };
}

function isOfRow({ itemId, source }: ReviewQueueItemBody, row: ItemRow): boolean {
  return (
    itemId === row.id &&
    source.sessionId === row.session_id &&
    source.clientId === row.client_id &&
    source.cardIndex === row.card_index &&
    source.cardSha256 === row.card_sha256
  );
}
