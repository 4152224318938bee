/*
 * Goes through the stored scan entries and puts their findings into the review queue, then sets a
 * marker in the library's metadata so that later calls do nothing. Items and marker are written in
 * one transaction, so they are kept or lost together.
 */
import { MAX_SCAN_ENTRY_CARDS } from '#archive-parser/records/recordLimits.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import { LIBRARY_META_KEYS, metaValue, setMeta } from '../../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { rowOf } from '../../database/recordTable.ts';
import type { reviewQueueRows } from './reviewQueueRows.ts';
import type { scanRows } from './scanRows.ts';

/** Adds the findings of earlier scans to a new review queue, once in a library's life. */
export function reviewQueueBackfill(
  port: StorePort,
  { openScanEntryBody }: Pick<ReturnType<typeof scanRows>, 'openScanEntryBody'>,
  queue: Pick<ReturnType<typeof reviewQueueRows>, 'materializeReviewQueueForOkEntry'>,
) {
  const isDone = () => metaValue(port, LIBRARY_META_KEYS.reviewQueueBackfillV13) !== undefined;
  return {
    backfillReviewQueueFromScanEntries(): void {
      if (isDone()) return;
      port.transact(() => {
        let atIso: string | undefined;
        // Entries that already have an item for the same session and client are left out, so
        // nothing is added twice.
        const ids = port.rows<{ id: string }>(
          `SELECT id FROM scan_entries AS entry WHERE NOT EXISTS (
            SELECT 1 FROM review_queue_items AS item
            WHERE item.session_id = entry.session_id AND item.client_id = entry.client_id)`,
        );
        for (const { id } of ids) {
          const row = rowOf(port, 'scan_entries', id) as LibraryRow<'scan_entries'>;
          const entry = orNull(() => openScanEntryBody(row));
          // Unreadable entries are passed over too, and the marker is set all the same.
          if (entry?.status !== 'ok') continue;
          // Too many cards are passed on as null, not cut down to the limit.
          const cards = entry.cards.length <= MAX_SCAN_ENTRY_CARDS ? entry.cards : null;
          const { session_id, client_id } = row;
          // Set at the first usable entry and then shared by the rest.
          atIso ??= port.now().toISOString();
          queue.materializeReviewQueueForOkEntry(
            session_id,
            client_id,
            cards,
            entry.screenedAtIso,
            atIso,
          );
        }
        setMeta(port, LIBRARY_META_KEYS.reviewQueueBackfillV13, '1');
      });
    },
  };
}
