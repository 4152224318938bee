/*
 * Keeps scans that go through a selection of clients and collect one result for each. A scan is
 * created as running, claimed for a token, filled entry by entry and then ended; recording and
 * ending require the token of the latest claim. Its state lives in a sealed header, which the
 * methods open, copy with changes and write back, while entries have rows of their own. Reads and
 * writes of one scan go through `withScan`, so checks and changes share a transaction. Deletion
 * works on the row alone, without opening the header.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  advancedScanCursor,
  cleanScanEntryResult,
  newScanHeader,
  SCAN_ENDINGS,
  type ScanEnding,
  type ScanEntry,
  type ScanHeaderBody,
  type ScanSession,
  scanCountsOf,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { areDistinct, isTextOf } from '#archive-parser/records/recordKinds.ts';
import {
  MAX_SCAN_CLIENT_ID_CHARS,
  MAX_SCAN_SELECTION,
} from '#archive-parser/records/recordLimits.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { orNull, unlessTooLarge } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { newestIds } from '../../database/recordTable.ts';
import type { annualReviewStore } from './annualReviews.ts';
import type { reviewQueueRows } from './reviewQueueRows.ts';
import type { scanRows } from './scanRows.ts';

type SessionRow = LibraryRow<'scan_sessions'>;
type ReviewQueue = Pick<
  ReturnType<typeof reviewQueueRows>,
  'materializeReviewQueueForOkEntry' | 'hasUnsettledReviewQueueItems'
>;

/**
 * The fleet scans of the library. Only the page that claimed a scan last can write results into it.
 */
export function scanSessionStore(
  port: StorePort,
  scans: ReturnType<typeof scanRows>,
  queue: ReviewQueue,
  reviews: Pick<ReturnType<typeof annualReviewStore>, 'isScanOfDraftAnnualReview'>,
) {
  const nowIso = () => port.now().toISOString();

  /** Passes a readable scan to `work`, inside a transaction that is undone if `work` refuses. */
  function withScan<Value>(
    id: string,
    work: (header: ScanHeaderBody, row: SessionRow) => Answer<Value>,
  ): Answer<Value> {
    return port.transact(() => {
      const row = scans.getScanSessionRow(id);
      if (!row) return refuse('not_found');
      const header = orNull(() => scans.openScanHeaderBody(row));
      // A header that cannot be opened ends here as `corrupted`, so `work` can rely on a readable
      // one. Content over a size limit becomes a refusal as well.
      return header ? unlessTooLarge(() => work(header, row)) : refuse('corrupted');
    });
  }

  // Returns the row with its new time, so that callers can build their answer without reading it
  // again. The sealed body in that copy is still the old one; use it for its plain columns.
  function write(header: ScanHeaderBody, row: SessionRow, atIso: string): SessionRow {
    scans.writeScanHeader(header, atIso);
    return { ...row, updated_at: atIso };
  }

  /** Returns a scan with its entries, counted again so that damaged ones count as failed. */
  function withEntries(header: ScanHeaderBody, row: SessionRow): ScanSession {
    const entries = scans.loadScanEntriesForSession(header.sessionId);
    // The order matters: the fresh counts come last and replace those from the header, and
    // `entries` replaces the empty object from `sessionOf`.
    return {
      ...sessionOf(header, row),
      entries,
      ...scanCountsOf(Object.values(entries)),
    };
  }

  return {
    /** Returns the scans without their entries, newest first. */
    listScanSessions: (): ScanSession[] =>
      newestIds(port, 'scan_sessions', 'created_at').map((id) => {
        // The cast relies on a listed id still having its row.
        const row = scans.getScanSessionRow(id) as SessionRow;
        const header = orNull(() => scans.openScanHeaderBody(row));
        // A damaged scan stays in the list as a marked entry, so it neither hides the others nor
        // becomes impossible to find and delete.
        return header ? sessionOf(header, row) : unreadableSession(row);
      }),

    loadScanSession: (id: unknown): Answer<ScanSession> =>
      isId(id)
        ? withScan(id, (header, row) => answer(withEntries(header, row)))
        : refuse('invalid_input'),

    createScanSession(selection: unknown): Answer<ScanSession> {
      if (!isSelection(selection)) return refuse('invalid_input');
      // The clock is read once, so the year of the scan and its creation time come from the same
      // moment.
      const at = port.now();
      const header = newScanHeader({
        sessionId: port.newId(),
        selection: [...selection],
        engineVersion: ENGINE_VERSION,
        projectionStartYear: at.getFullYear(),
      });
      return port.transact(() =>
        unlessTooLarge(() => {
          scans.insertScan(header, at.toISOString());
          // The row is read back because the answer takes its times from the stored columns.
          return answer(sessionOf(header, scans.getScanSessionRow(header.sessionId) as SessionRow));
        }),
      );
    },

    /**
     * Returns a new `runToken`, with which results are written into the scan. The token of an
     * earlier claim becomes invalid.
     */
    claimScanSession(
      id: unknown,
    ): Answer<{ readonly session: ScanSession; readonly runToken: string }> {
      if (!isId(id)) return refuse('invalid_input');
      return withScan(id, (header, row) => {
        // An ended scan cannot be claimed, so its results stay as they are.
        if (header.status !== 'running') return refuse('invalid_state');
        const runToken = port.newId();
        // No earlier token is asked for: whoever claims last takes over. The answer includes the
        // entries so far, from which the new holder can continue.
        const claimed = { ...header, runToken };
        const session = withEntries(claimed, write(claimed, row, nowIso()));
        return answer({ session, runToken });
      });
    },

    /** Stores what a scan found in one household. A second result for that household is ignored. */
    recordScanEntry(id: unknown, runToken: unknown, result: unknown): Answer<ScanSession> {
      const clientId = isPlainRecord(result) ? result['clientId'] : null;
      const entry = cleanScanEntryResult(result);
      // All input is checked before the transaction starts, so malformed input is refused even if
      // the scan does not exist.
      if (!isId(id) || !isId(runToken) || !isId(clientId) || !entry) {
        return refuse('invalid_input');
      }
      return withScan(id, (header, row) => {
        // The order of the checks decides which reason the caller gets: state, token, provenance,
        // selection, and last whether the household already has an entry.
        if (header.status !== 'running') return refuse('invalid_state');
        if (header.runToken !== runToken) return refuse('stale_claim');
        if (!isOfSameMaking(entry, header)) return refuse('provenance_mismatch');
        if (!header.selection.includes(clientId)) return refuse('invalid_input');
        // A repeat succeeds without writing, so a page can send a result again after losing the
        // answer and nothing is counted twice.
        if (scans.hasScanEntryRow(id, clientId)) return answer(sessionOf(header, row));

        const at = nowIso();
        const isOk = entry.status === 'ok';
        // The entry must be stored before the cursor is advanced below, since the cursor looks for
        // entry rows and would otherwise miss this one.
        scans.insertScanEntry({ sessionId: id, clientId, createdAtIso: at }, entry);
        // Findings come from ok entries alone. They are stored in the same transaction, so an
        // entry and its findings appear together or not at all.
        if (isOk) {
          const { cards, screenedAtIso } = entry;
          queue.materializeReviewQueueForOkEntry(id, clientId, cards, screenedAtIso, at);
        }
        // Each new entry adds 1 to `entryCount` and 1 to either `okCount` or `failedCount`. With 2
        // entries, both ok, a failed third gives 3, 2 and 1.
        const next: ScanHeaderBody = {
          ...header,
          entryCount: header.entryCount + 1,
          okCount: header.okCount + Number(isOk),
          failedCount: header.failedCount + Number(!isOk),
          checkpointCursor: advancedScanCursor(
            header.selection,
            header.checkpointCursor,
            (selected) => scans.hasScanEntryRow(id, selected),
          ),
        };
        return answer(sessionOf(next, write(next, row, at)));
      });
    },

    completeScanSession(id: unknown, runToken: unknown, status: unknown): Answer<ScanSession> {
      if (!isId(id) || !isId(runToken) || !isEnding(status)) return refuse('invalid_input');
      return withScan(id, (header, row) => {
        // Asking for the ending the scan already has is a success, whatever the token. The first
        // `completedAtIso` is kept.
        if (header.status === status) return answer(withEntries(header, row));
        if (header.status !== 'running') return refuse('invalid_state');
        if (header.runToken !== runToken) return refuse('stale_claim');
        // A failed household has an entry too, so it does not stand in the way. Only `completed`
        // needs the whole selection; a scan can be cancelled with gaps.
        const isWhole = header.selection.every((clientId) => scans.hasScanEntryRow(id, clientId));
        if (status === 'completed' && !isWhole) return refuse('invalid_state');
        const at = nowIso();
        const completed = { ...header, status, completedAtIso: at };
        return answer(withEntries(completed, write(completed, row, at)));
      });
    },

    /**
     * Deletes a scan with its findings. Refused while a finding is neither resolved nor dismissed,
     * or a draft of an annual review uses the scan.
     */
    deleteScanSession(id: unknown): Answer<null> {
      if (!isId(id)) return refuse('invalid_input');
      return port.transact(() => {
        // The header is left unopened, which lets a damaged scan be deleted. Neither a token nor
        // an ended status is required.
        if (!scans.getScanSessionRow(id)) return refuse('not_found');
        if (queue.hasUnsettledReviewQueueItems(id)) return refuse('invalid_state');
        if (reviews.isScanOfDraftAnnualReview(id)) return refuse('invalid_state');
        scans.deleteScan(id);
        return answer(null);
      });
    },
  };
}

/**
 * The same limits apply to scan ids, tokens and client ids: text of 1 to
 * `MAX_SCAN_CLIENT_ID_CHARS` characters.
 */
const isId = (value: unknown): value is string => isTextOf(value, 1, MAX_SCAN_CLIENT_ID_CHARS);

/**
 * A client must not appear twice, because a household has one entry at most: with A selected
 * twice, `entryCount` would stop at 1 for a selection of 2.
 */
function isSelection(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length > 0 &&
    value.length <= MAX_SCAN_SELECTION &&
    value.every(isId) &&
    areDistinct(value)
  );
}

const isEnding = (value: unknown): value is ScanEnding =>
  SCAN_ENDINGS.includes(value as ScanEnding);

/**
 * Whether an entry was made with the engine and the year of its scan. Also true for
 * `EXAMPLE_FIXED_YEAR`, because examples are always calculated for that year.
 */
function isOfSameMaking(entry: ScanEntry, scan: ScanHeaderBody): boolean {
  // A scan of 2031 takes entries for 2031 and for the fixed year, but the engine version must
  // match in both cases.
  const { engineVersion, projectionStartYear: year } = entry;
  return (
    engineVersion === scan.engineVersion &&
    (year === scan.projectionStartYear || year === EXAMPLE_FIXED_YEAR)
  );
}

/** Leaves out `runToken`, with which any page could write into the scan. */
function sessionOf(
  { bodyVersion: _version, sessionId, runToken: _token, ...header }: ScanHeaderBody,
  { created_at, updated_at }: SessionRow,
): ScanSession {
  // The remaining header fields are passed on as they are, so a field added to the header reaches
  // callers unless it is taken out above. `entries` is empty here; `withEntries` fills it.
  return {
    id: sessionId,
    createdAtIso: created_at,
    updatedAtIso: updated_at,
    ...header,
    entries: {},
  };
}

/**
 * Built from the plain columns, as nothing else can be read. `cancelled` keeps the scan from
 * looking as if it were running, the cursor -1 says that no household is done, and `corrupted`
 * tells it from a scan that was really cancelled.
 */
function unreadableSession({ id, created_at, updated_at }: SessionRow): ScanSession {
  return {
    id,
    createdAtIso: created_at,
    updatedAtIso: updated_at,
    status: 'cancelled',
    selection: [],
    engineVersion: '',
    projectionStartYear: 0,
    entries: {},
    ...scanCountsOf([]),
    checkpointCursor: -1,
    corrupted: true,
  };
}
