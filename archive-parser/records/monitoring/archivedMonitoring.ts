import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { ANNUAL_REVIEW_FORMAT_VERSION, type AnnualReviewBody } from './annualReviewBody.ts';
import { isAnnualReviewBody, withAnnualReviewDigest } from './annualReviewChanges.ts';
import { isReviewQueueBody, type ReviewQueueItemBody } from './reviewQueueItem.ts';
import {
  isScanHeaderBody,
  type ScanEntry,
  type ScanHeaderBody,
  scanEntryFromBody,
} from './scanRecords.ts';

/**
 * Returns a scan in the form that archives use. It has no `runToken`, so the run that was writing
 * to the scan cannot write to a restored copy.
 */
export function archivedScan({
  bodyVersion: _,
  sessionId: id,
  runToken: _token,
  ...scan
}: ScanHeaderBody) {
  return { id, ...scan };
}

export function scanFromArchive(record: JsonRecord): ScanHeaderBody | null {
  const { id, status, selection, engineVersion, projectionStartYear } = record;
  const { entryCount, okCount, failedCount, checkpointCursor, completedAtIso } = record;
  const header = {
    bodyVersion: 1,
    sessionId: id,
    status,
    selection,
    engineVersion,
    projectionStartYear,
    runToken: '',
    entryCount,
    okCount,
    failedCount,
    checkpointCursor: checkpointCursor ?? -1,
    ...(typeof completedAtIso === 'string' && { completedAtIso }),
  };
  return isScanHeaderBody(header) ? header : null;
}

export function scanEntryFromArchive(record: JsonRecord): ScanEntry | null {
  const bodyVersion = record['cardDetectorVersions'] === undefined ? 1 : 2;
  return scanEntryFromBody({ ...record, bodyVersion });
}

/** Reads an item from an archive. Null if its `body` is invalid or does not match its ids. */
export function reviewQueueItemFromArchive(record: unknown): ReviewQueueItemBody | null {
  const body = isPlainRecord(record) ? record['body'] : null;
  if (!isPlainRecord(record) || !isReviewQueueBody(body)) return null;
  const { sessionId, clientId, cardIndex, cardSha256 } = body.source;
  const isOfRecord =
    record['id'] === body.itemId &&
    record['sessionId'] === sessionId &&
    record['clientId'] === clientId &&
    record['cardIndex'] === cardIndex &&
    record['cardSha256'] === cardSha256;
  return isOfRecord ? body : null;
}

/**
 * Reads a review from an archive. Computes its digest again instead of checking it, because anybody
 * who changes an archive can change the digest as well.
 */
export function annualReviewFromArchive(record: JsonRecord): AnnualReviewBody | null {
  const { sealedSha256: _, ...review } = record;
  const content = { formatVersion: ANNUAL_REVIEW_FORMAT_VERSION, ...review };
  const body: unknown = withAnnualReviewDigest(content as unknown as AnnualReviewBody);
  return isAnnualReviewBody(body) ? body : null;
}

/** The members by which an import recognizes a scan that is already there. */
export const SCAN_SESSION_PERSIST_KEYS = [
  'id',
  'createdAtIso',
  'updatedAtIso',
  'status',
  'selection',
  'engineVersion',
  'projectionStartYear',
  'entryCount',
  'okCount',
  'failedCount',
  'checkpointCursor',
  'completedAtIso',
];
export const SCAN_ENTRY_PERSIST_KEYS = [
  'id',
  'sessionId',
  'clientId',
  'createdAtIso',
  'updatedAtIso',
  'planId',
  'planSchemaVersion',
  'planUpdatedAtIso',
  'planDocumentSha256',
  'engineVersion',
  'projectionStartYear',
  'status',
  'error',
  'cards',
  'cardDetectorVersions',
  'screenedAtIso',
];
export const REVIEW_QUEUE_PERSIST_KEYS = [
  'id',
  'sessionId',
  'clientId',
  'cardIndex',
  'cardSha256',
  'createdAtIso',
  'updatedAtIso',
  'body',
];
/**
 * The members by which an import recognizes a review that is already there. `sealedSha256` is not
 * one of them, because every import computes it again.
 */
export const ANNUAL_REVIEW_PERSIST_KEYS = [
  'reviewId',
  'clientId',
  'status',
  'templateSnapshot',
  'sourceCapture',
  'owner',
  'reviewDate',
  'checkOutcomes',
  'completionNarrative',
  'attachments',
  'attachmentSnapshots',
  'completionSummary',
  'actor',
  'finalizedBy',
  'revision',
  'createdAtIso',
  'updatedAtIso',
  'finalizedAtIso',
] as const satisfies readonly (keyof AnnualReviewBody)[];
