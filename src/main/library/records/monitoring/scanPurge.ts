import {
  advancedScanCursor,
  type ScanCounts,
  type ScanEntry,
  type ScanHeaderBody,
  scanCountsOf,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { scanRows } from './scanRows.ts';

/**
 * Removes a client from all readable scans, inside the caller's transaction, and deletes scans that
 * name no other client. An unreadable scan is deleted, too, if it has an entry of the client or no
 * entries at all. The client's items in the review queue must have been deleted before.
 */
export function purgeClientFromScanSessions(port: StorePort, clientId: string): void {
  const scans = scanRows(port);
  /** The client's entries by the scan's id. Null for an unreadable entry. */
  const ownEntries = new Map(
    port
      .rows<LibraryRow<'scan_entries'>>('SELECT * FROM scan_entries WHERE client_id = ?', clientId)
      .map((row) => [row.session_id, orNull(() => scans.openScanEntryBody(row))]),
  );
  port.stmt('DELETE FROM scan_entries WHERE client_id = ?').run(clientId);

  const at = port.now().toISOString();
  for (const { id } of port.rows<{ id: string }>('SELECT id FROM scan_sessions')) {
    const row = scans.getScanSessionRow(id) as LibraryRow<'scan_sessions'>;
    const header = orNull(() => scans.openScanHeaderBody(row));
    if (!header) {
      // An unreadable scan may name the client. It stays only if it has entries and none of them
      // was the client's.
      if (ownEntries.has(id) || !hasEntries(port, id)) scans.deleteScan(id);
    } else if (ownEntries.has(id) || header.selection.includes(clientId)) {
      const rest = withoutClient(header);
      if (rest.selection.length > 0 || rest.entryCount > 0) scans.writeScanHeader(rest, at);
      else scans.deleteScan(id);
    }
  }

  function withoutClient(header: ScanHeaderBody): ScanHeaderBody {
    const { sessionId, selection, checkpointCursor: cursor } = header;
    const place = selection.indexOf(clientId);
    const rest = selection.filter((selected) => selected !== clientId);
    const isBeforeCursor = place !== -1 && place <= cursor;
    return {
      ...header,
      selection: rest,
      ...countsWithout(ownEntries.get(sessionId), header),
      checkpointCursor: advancedScanCursor(rest, cursor - Number(isBeforeCursor), (selected) =>
        scans.hasScanEntryRow(sessionId, selected),
      ),
    };
  }

  /**
   * Subtracts the deleted entry from the counts. The other entries, of which there can be many, are
   * decrypted and counted only if the deleted one was unreadable.
   */
  function countsWithout(gone: ScanEntry | null | undefined, header: ScanHeaderBody): ScanCounts {
    if (gone === null) {
      return scanCountsOf(Object.values(scans.loadScanEntriesForSession(header.sessionId)));
    }
    const own = scanCountsOf(gone ? [gone] : []);
    return {
      entryCount: header.entryCount - own.entryCount,
      okCount: header.okCount - own.okCount,
      failedCount: header.failedCount - own.failedCount,
    };
  }
}

function hasEntries(port: StorePort, sessionId: string): boolean {
  return port.row('SELECT 1 FROM scan_entries WHERE session_id = ?', sessionId) !== undefined;
}
