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

/** A scan as archives hold it. Nobody may go on with the run that had it. */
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

/** The item, if it is the one that its record names. */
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

/** Sealed anew: whoever made the archive could have sealed anything. */
export function annualReviewFromArchive(record: JsonRecord): AnnualReviewBody | null {
  const { sealedSha256: _, ...review } = record;
  const content = { formatVersion: ANNUAL_REVIEW_FORMAT_VERSION, ...review };
  const body: unknown = withAnnualReviewDigest(content as unknown as AnnualReviewBody);
  return isAnnualReviewBody(body) ? body : null;
}

/** What makes two of them the same one. */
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
/** Without the seal, which every import makes anew. */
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
