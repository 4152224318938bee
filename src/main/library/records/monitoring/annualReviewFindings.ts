import type { AnnualReviewBody } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import { isCardOfTemplate } from '#archive-parser/records/monitoring/annualReviewCapture.ts';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { scannedHousehold } from '#archive-parser/records/monitoring/scannedCards.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import type { reviewQueueProjection } from './reviewQueueProjection.ts';
import type { reviewQueueRows } from './reviewQueueRows.ts';
import type { scanRows } from './scanRows.ts';

type ItemRow = LibraryRow<'review_queue_items'>;

export interface FindingSources {
  readonly scans: Pick<ReturnType<typeof scanRows>, 'getScanEntryRow' | 'openScanEntryBody'>;
  readonly queue: Pick<ReturnType<typeof reviewQueueRows>, 'openReviewQueueBody'>;
  readonly projection: ReturnType<typeof reviewQueueProjection>;
}

/**
 * Returns the current state of the findings in a review's scan that its template covers. Refused if
 * one of them is missing, or if an unreadable one may belong to them: the review would be finalized
 * without it.
 */
export function findingsOfAnnualReview(
  port: StorePort,
  { scans, queue, projection }: FindingSources,
  { clientId, sourceCapture, templateSnapshot }: AnnualReviewBody,
  at: Date,
): readonly ReviewQueueItemSummary[] | 'corrupted' {
  const { sessionId, projectionStartYear, detectorAttempts } = sourceCapture;
  const rows = port.rows<ItemRow>(
    'SELECT * FROM review_queue_items WHERE session_id = ? AND client_id = ? ORDER BY card_index',
    sessionId,
    clientId,
  );
  const captured = detectorAttempts.flatMap(({ observation }) =>
    observation.state === 'findings' ? observation.findings : [],
  );
  const isThere = ({ cardIndex, cardSha256 }: (typeof captured)[number]) =>
    rows.some((row) => row.card_index === cardIndex && row.card_sha256 === cardSha256);
  if (!captured.every(isThere)) return 'corrupted';

  const isOutOfScope = (row: ItemRow): boolean => {
    const entryRow = scans.getScanEntryRow(sessionId, clientId);
    const entry = entryRow && orNull(() => scans.openScanEntryBody(entryRow));
    const found = entry && scannedHousehold(entry).cards?.[row.card_index];
    return (
      found?.cardSha256 === row.card_sha256 &&
      found.card.state === 'valid' &&
      !isCardOfTemplate(found.card, templateSnapshot)
    );
  };
  const isReadable = (row: ItemRow) => orNull(() => queue.openReviewQueueBody(row)) !== null;
  if (!rows.every((row) => isReadable(row) || isOutOfScope(row))) return 'corrupted';

  // The findings are judged by the year of the scan, so that they still hold when the review is
  // finalized in the next year.
  const ids = rows.map(({ id }) => id);
  const { items } = projection.projectReviewQueueItems(ids, at, projectionStartYear);
  return items.filter(({ card }) => isCardOfTemplate(card, templateSnapshot));
}
