import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  archivedScan,
  reviewQueueItemFromArchive,
  scanEntryFromArchive,
  scanFromArchive,
} from '#archive-parser/records/monitoring/archivedMonitoring.ts';
import { type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import {
  admitRecord,
  archivedTimes,
  type ImportOutcome,
} from '../library/database/importRecords.ts';
import type { LibraryRow } from '../library/database/librarySchema.ts';
import { hasRow, rowOf } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { reviewQueueRows } from '../library/records/monitoring/reviewQueueRows.ts';
import { scanRows } from '../library/records/monitoring/scanRows.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import { readableOnly, tableStore } from './exportStore.ts';

/** The stores of fleet scans and of what is based on them: the review queue and annual reviews. */
export function monitoringStores(library: LibraryStore) {
  const scans = scanRows(library);
  const queue = reviewQueueRows(library);
  const nowIso = () => library.now().toISOString();

  const loadScan = recordLoader('scan_sessions', (row) =>
    archivedScan(scans.openScanHeaderBody(row)),
  );

  const loadEntry = recordLoader('scan_entries', (row) => ({
    sessionId: row.session_id,
    clientId: row.client_id,
    ...scans.openScanEntryBody(row),
  }));

  const loadItem = recordLoader('review_queue_items', (row) => ({
    sessionId: row.session_id,
    clientId: row.client_id,
    cardIndex: row.card_index,
    cardSha256: row.card_sha256,
    body: queue.openReviewQueueBody(row),
  }));

  return {
    'scan-sessions': tableStore(
      library,
      'scan-sessions',
      'scan_sessions',
      readableOnly(loadScan),
      importScan,
    ),
    'scan-entries': tableStore(library, 'scan-entries', 'scan_entries', loadEntry, importEntry),
    'review-queue-items': tableStore(
      library,
      'review-queue-items',
      'review_queue_items',
      loadItem,
      importItem,
    ),
    'annual-reviews': tableStore(
      library,
      'annual-reviews',
      'annual_reviews',
      library.loadAnnualReview,
      library.importAnnualReview,
    ),
  };

  /**
   * Returns a function that reads a record, with its id and times from the plain columns of its
   * row.
   */
  function recordLoader<Table extends 'scan_sessions' | 'scan_entries' | 'review_queue_items'>(
    table: Table,
    open: (row: LibraryRow<Table>) => object,
  ) {
    return (id: string): Answer<object, 'not_found' | 'corrupted'> => {
      const row = rowOf(library, table, id);
      if (!row) return refuse('not_found');
      const { created_at: createdAtIso, updated_at: updatedAtIso } = row;
      const content = orNull(() => open(row));
      return content ? answer({ id, createdAtIso, updatedAtIso, ...content }) : refuse('corrupted');
    };
  }

  function importScan(record: JsonRecord): ImportOutcome {
    const header = scanFromArchive(record);
    if (!header) return 'deliberatelySkipped';
    const { createdAtIso, updatedAtIso } = archivedTimes(record, nowIso());
    return admitRecord({
      store: 'scan-sessions',
      entry: { ...record, ...archivedScan(header) },
      stored: storedIn(loadScan(header.sessionId)),
      leftOut: timesLeftOut(record),
      insert: () => scans.insertScan(header, createdAtIso, updatedAtIso),
    });
  }

  function importEntry(record: JsonRecord): ImportOutcome {
    const entry = scanEntryFromArchive(record);
    const id = stringField(record, 'id');
    const sessionId = stringField(record, 'sessionId');
    const clientId = stringField(record, 'clientId');
    const isPlaced =
      hasRow(library, 'scan_sessions', sessionId) && hasRow(library, 'clients', clientId);
    if (!entry || id === '' || !isPlaced) return 'deliberatelySkipped';
    const stored = storedIn(loadEntry(id));
    // A scan has at most one entry for each household.
    if (stored === undefined && scans.hasScanEntryRow(sessionId, clientId)) return 'conflicts';
    const place = { id, sessionId, clientId, ...archivedTimes(record, nowIso()) };
    return admitRecord({
      store: 'scan-entries',
      entry: { ...record, ...entry },
      stored,
      leftOut: timesLeftOut(record),
      insert: () => scans.insertScanEntry(place, entry),
    });
  }

  function importItem(record: JsonRecord): ImportOutcome {
    const body = reviewQueueItemFromArchive(record);
    const source = body?.source;
    if (!body || !source || !scans.hasScanEntryRow(source.sessionId, source.clientId)) {
      return 'deliberatelySkipped';
    }
    const stored = storedIn(loadItem(body.itemId));
    // The review queue has at most one item for each finding.
    if (stored === undefined && queue.hasReviewQueueItem(source)) return 'conflicts';
    const { createdAtIso, updatedAtIso } = archivedTimes(record, nowIso());
    return admitRecord({
      store: 'review-queue-items',
      entry: record,
      stored,
      leftOut: timesLeftOut(record),
      insert: () => queue.insertReviewQueueItem(body, createdAtIso, updatedAtIso),
    });
  }
}

/**
 * The stored record with which an import compares: null if it is unreadable, undefined if there is
 * none.
 */
function storedIn(loaded: Answer<object, 'not_found' | 'corrupted'>): object | null | undefined {
  if (loaded.ok) return loaded.value;
  return loaded.reason === 'corrupted' ? null : undefined;
}

function timesLeftOut(record: JsonRecord): string[] {
  return ['createdAtIso', 'updatedAtIso'].filter((name) => stringField(record, name) === '');
}
