/*
 * Stores fleet scans in two tables, with the content in a sealed body and the ids and times in
 * plain columns that SQL can select by. A body is sealed together with the id of its row and
 * validated when it is opened. The open functions throw for a body they cannot accept, while the
 * methods that read many entries put a substitute in its place, so one damaged row does not hide
 * the rest. No method starts a transaction, so a caller whose changes belong together has to
 * provide one.
 */
import type { ScannedHousehold } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { scannedHousehold } from '#archive-parser/records/monitoring/scannedCards.ts';
import {
  isScanHeaderBody,
  type ScanEntry,
  type ScanHeaderBody,
  scanEntryBody,
  scanEntryFromBody,
  unreadableScanEntry,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import {
  MAX_SCAN_ENTRY_BODY_CHARS,
  MAX_SCAN_HEADER_BODY_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { orNull, SealedRecordError } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { rowOf } from '../../database/recordTable.ts';
import { rememberedCells } from '../../database/rememberedCells.ts';
import { sealedColumn } from '../../database/sealedColumn.ts';

type SessionRow = LibraryRow<'scan_sessions'>;
type EntryRow = LibraryRow<'scan_entries'>;

/** Where an entry is stored. Only an entry from an archive already has `id` and `updatedAtIso`. */
interface ScanEntryPlace {
  readonly id?: string;
  readonly sessionId: string;
  readonly clientId: string;
  readonly createdAtIso: string;
  readonly updatedAtIso?: string;
}

const UNREADABLE_HEADER = 'unsupported scan session header body';

/** Reads and writes the rows of fleet scans: one for each scan, and one for each of its results. */
export function scanRows(port: StorePort) {
  const headers = sealedColumn(port, 'scan_sessions', 'body', {
    read: (value) => (isScanHeaderBody(value) ? value : null),
    unreadable: UNREADABLE_HEADER,
    maxChars: MAX_SCAN_HEADER_BODY_CHARS,
  });
  // Entries are stored in another form than the one used in memory: `scanEntryBody` converts them
  // on insertion and `scanEntryFromBody` on reading. The two must stay in step.
  const entries = sealedColumn(port, 'scan_entries', 'body', {
    read: scanEntryFromBody,
    unreadable: 'unsupported scan entry body',
    maxChars: MAX_SCAN_ENTRY_BODY_CHARS,
  });
  const households = rememberedCells<ScannedHousehold>();

  function openScanHeaderBody(row: SessionRow): ScanHeaderBody {
    const header = headers.open(row);
    // The header repeats the id of its scan. A valid header that sits in the row of another scan
    // is rejected with the same error as an unsupported one.
    if (header.sessionId !== row.id) throw new SealedRecordError(UNREADABLE_HEADER);
    return header;
  }

  const openScanEntryBody = (row: EntryRow): ScanEntry => entries.open(row);

  return {
    openScanHeaderBody,
    openScanEntryBody,
    getScanSessionRow: (id: string) => rowOf(port, 'scan_sessions', id),
    getScanEntryRow: (sessionId: string, clientId: string) =>
      port.row<EntryRow>(
        'SELECT * FROM scan_entries WHERE session_id = ? AND client_id = ?',
        sessionId,
        clientId,
      ),
    // Does not open the body, so an unreadable entry counts as present.
    hasScanEntryRow: (sessionId: string, clientId: string) =>
      port.row(
        'SELECT 1 FROM scan_entries WHERE session_id = ? AND client_id = ?',
        sessionId,
        clientId,
      ) !== undefined,

    insertScan(header: ScanHeaderBody, atIso: string, updatedAtIso = atIso): void {
      const { sessionId } = header;
      port
        .stmt('INSERT INTO scan_sessions (id, created_at, updated_at, body) VALUES (?, ?, ?, ?)')
        .run(sessionId, atIso, updatedAtIso, headers.seal(sessionId, header));
    },

    // Replaces the whole body and leaves `created_at` alone. If there is no row with this id,
    // nothing is written and no error is raised.
    writeScanHeader(header: ScanHeaderBody, atIso: string): void {
      const { sessionId } = header;
      port
        .stmt('UPDATE scan_sessions SET body = ?, updated_at = ? WHERE id = ?')
        .run(headers.seal(sessionId, header), atIso, sessionId);
    },

    // A new id is drawn only if the place has none. It is settled before the body is sealed,
    // because the row and the seal must use the same id. Without `updatedAtIso`, the entry starts
    // with both times equal.
    insertScanEntry(
      { id = port.newId(), sessionId, clientId, createdAtIso, updatedAtIso }: ScanEntryPlace,
      entry: ScanEntry,
    ): void {
      port
        .stmt(
          `INSERT INTO scan_entries (id, session_id, client_id, created_at, updated_at, body)
          VALUES (?, ?, ?, ?, ?, ?)`,
        )
        .run(
          id,
          sessionId,
          clientId,
          createdAtIso,
          updatedAtIso ?? createdAtIso,
          entries.seal(id, scanEntryBody(entry)),
        );
    },

    /** Returns the entries of a scan by client id. Damaged entries count as failed. */
    loadScanEntriesForSession(sessionId: string): Record<string, ScanEntry> {
      // Only the ids are listed up front. Each row is then fetched by itself, so the bodies are
      // not all loaded by one query.
      const ids = port.rows<{ id: string }>(
        'SELECT id FROM scan_entries WHERE session_id = ? ORDER BY rowid',
        sessionId,
      );
      return Object.fromEntries(
        ids.map(({ id }) => {
          // The cast relies on the id having just been read from the same table, with nothing
          // asynchronous in between.
          const row = rowOf(port, 'scan_entries', id) as EntryRow;
          const entry = orNull(() => openScanEntryBody(row));
          // The time comes from the plain column, which can still be read when the body cannot.
          return [row.client_id, entry ?? unreadableScanEntry(row.updated_at)];
        }),
      );
    },

    /**
     * Returns what each scan found in a household, by the scan's id. Null for an unreadable entry.
     */
    scansOfClient(clientId: string): Map<string, ScannedHousehold | null> {
      const ids = port.rows<{ id: string }>(
        'SELECT id FROM scan_entries WHERE client_id = ?',
        clientId,
      );
      // A scan without an entry for this client is absent from the map, whereas an unreadable
      // entry is present as null.
      return new Map(
        ids.map(({ id }) => {
          const row = rowOf(port, 'scan_entries', id) as EntryRow;
          // Opening the body is wrapped in a function, so it is decrypted only if `households`
          // calls for it.
          const read = () => scannedHousehold(openScanEntryBody(row));
          return [row.session_id, households(id, row.body, read)];
        }),
      );
    },

    // Deletes the scan with its entries and queue items. The dependent rows go first, so no step
    // leaves one that names a scan already gone. Outside a transaction, a failure midway would
    // leave a scan without some of its results.
    deleteScan(sessionId: string): void {
      port.stmt('DELETE FROM review_queue_items WHERE session_id = ?').run(sessionId);
      port.stmt('DELETE FROM scan_entries WHERE session_id = ?').run(sessionId);
      port.stmt('DELETE FROM scan_sessions WHERE id = ?').run(sessionId);
    },
  };
}
