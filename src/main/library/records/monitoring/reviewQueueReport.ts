/*
 * Builds a CSV or JSON report on selected review queue items and saves it to a file the user
 * picks. The selection is checked first, then the store projects the items once, and the whole
 * text is made from that single projection before a dialog opens. Both formats take their rows
 * from `normalizedRow` and carry a SHA-256 digest of the rows' canonical JSON. Helpers return null
 * when the text outgrows the length limit, and `generateReviewQueueReport` turns that null into a
 * refusal.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, answer, type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { ReviewReportKind } from '#archive-parser/records/monitoring/reviewQueueChoices.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { areDistinct, isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  MAX_AUDIT_REPORT_ITEM_IDS,
  MAX_REPORT_CONTENT_CHARS,
  MAX_REPORT_ITEM_IDS,
} from '#archive-parser/records/recordLimits.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import type { Dialogs, FileFilter } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import { csvLine, UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { chooseFileToSave, writeChosenFile } from '../../../files/chosenFile.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import type { ReviewQueueExportProjection } from './reviewQueue.ts';
import { normalizedRow, REPORT_COLUMNS } from './reviewQueueReportRow.ts';

interface ReviewQueueReport {
  readonly suggestedName: string;
  readonly filter: FileFilter;
  readonly content: string;
}

type Store = Pick<LibraryStore, 'reviewQueueExportProjection'>;

/**
 * Lets the user save a report on these items. It shows them as they were before the file was
 * chosen.
 */
export async function saveReviewQueueReport(
  store: Store,
  itemIds: readonly string[],
  kind: ReviewReportKind,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<WrittenFile | Refusal> {
  // A refused request ends here, before the user is asked for a file.
  const report = generateReviewQueueReport(store, itemIds, kind);
  if (!report.ok) return report;
  const { suggestedName, filter, content } = report.value;
  const path = await chooseFileToSave(window, dialogs, suggestedName, [filter]);
  return path === null ? refuse('canceled') : writeChosenFile(path, content);
}

export function generateReviewQueueReport(
  store: Store,
  itemIds: readonly string[],
  kind: ReviewReportKind,
): Answer<ReviewQueueReport> {
  if (!isReportRequest(itemIds)) return refuse('invalid_input');
  const mostItems = kind === 'audit-json' ? MAX_AUDIT_REPORT_ITEM_IDS : MAX_REPORT_ITEM_IDS;
  // A selection exactly at the limit passes. One item more is refused before the store is asked.
  if (itemIds.length > mostItems) return refuse('cap_reached');
  const projection = store.reviewQueueExportProjection(itemIds);
  if (!projection.ok) return projection;
  const isCsv = kind === 'current-csv';
  const content = isCsv ? currentCsv(projection.value) : auditJson(projection.value, itemIds);
  // Too much text gives the same refusal as too many items.
  if (content === null) return refuse('cap_reached');
  // Takes the day as it is written in the timestamp, without converting it to local time:
  // `2031-04-09T23:30:00.000Z` gives `2031-04-09`.
  const day = projection.value.generatedAtIso.slice(0, 10);
  return answer(
    isCsv
      ? {
          suggestedName: `review-queue-${day}.csv`,
          filter: { name: 'CSV', extensions: ['csv'] },
          content,
        }
      : {
          suggestedName: `review-queue-audit-${day}.json`,
          filter: { name: 'JSON', extensions: ['json'] },
          content,
        },
  );
}

function isReportRequest(itemIds: readonly string[]): boolean {
  // `every` is true for an empty array, so the length needs its own test. One malformed or
  // repeated id refuses the whole selection.
  return itemIds.length > 0 && itemIds.every(isRecordId) && areDistinct(itemIds);
}

/** Null if the report would be too long. */
function currentCsv({ generatedAtIso, items }: ReviewQueueExportProjection): string | null {
  const rows = items.map(normalizedRow);
  // The digest is taken of this JSON and not of the CSV lines, so rows whose JSON is too long are
  // refused even if their CSV would fit.
  const rowsJson = listOf(rows, canonicalJson);
  if (rowsJson === null) return null;
  const report = {
    export_id: randomUUID(),
    generated_at_iso: generatedAtIso,
    export_row_count: rows.length,
    snapshot_sha256: sha256Prefixed(rowsJson),
  };
  // Heads and cells are both drawn from `report` and then `REPORT_COLUMNS`, so they stay aligned
  // when either one changes.
  const heads = [...Object.keys(report), ...REPORT_COLUMNS.map(([name]) => name)];
  // The 2 counts the CR LF after each row.
  const lines = withinReport(rows, 2, (row) =>
    csvLine([...Object.values(report), ...REPORT_COLUMNS.map(([, cellOf]) => cellOf(row))]),
  );
  // An empty array is truthy, so only null skips the text. The last empty string makes `join` end
  // the final row with CR LF.
  return lines && `${UTF8_BYTE_ORDER_MARK}${[csvLine(heads), ...lines, ''].join('\r\n')}`;
}

/**
 * Null if the rows are too long. The ids are hashed from a sorted copy, so selecting the same
 * items in another order gives the same `selectedItemIdsSha256`.
 */
function auditJson(
  { generatedAtIso, currentEngineVersion, items }: ReviewQueueExportProjection,
  itemIds: readonly string[],
): string | null {
  const rows = items.map((item) => ({
    ...normalizedRow(item),
    notes: item.notes,
    history: item.history,
  }));
  // Unlike the digest in the CSV, this one also covers notes and history.
  const rowsJson = listOf(rows, canonicalJson);
  if (rowsJson === null) return null;
  const document = {
    formatVersion: 1,
    reportKind: 'audit-json',
    exportId: randomUUID(),
    generatedAtIso,
    currentEngineVersion,
    rowCount: rows.length,
    selectedItemIdsSha256: sha256Prefixed(canonicalJson(itemIds.toSorted())),
    rowsSha256: sha256Prefixed(rowsJson),
    rows,
  };
  return `${canonicalJson(document)}\n`;
}

/**
 * Null if the rows are too long, and `[]` if there are none. The 1 counts the comma between rows.
 */
function listOf<Row>(rows: readonly Row[], textOf: (row: Row) => string): string | null {
  const texts = withinReport(rows, 1, textOf);
  return texts && `[${texts.join(',')}]`;
}

/** Returns the text of each row, or null if all texts together are too long for a report. */
function withinReport<Row>(
  rows: readonly Row[],
  separatorChars: number,
  textOf: (row: Row) => string,
): string[] | null {
  const texts: string[] = [];
  let chars = 0;
  for (const row of rows) {
    const text = textOf(row);
    // Counts UTF-16 units, not bytes. With a separator of 2, texts of 10 and 20 characters bring
    // the sum to 12 and then 34. The first row that passes the limit ends the loop, so later rows
    // are not rendered.
    chars += text.length + separatorChars;
    if (chars > MAX_REPORT_CONTENT_CHARS) return null;
    texts.push(text);
  }
  return texts;
}
