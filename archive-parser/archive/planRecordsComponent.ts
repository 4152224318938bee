import { createHash, type Hash } from 'node:crypto';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { planRecordPlace } from '../records/planRecords/planRecordPlace.ts';
import {
  type PackageFacts,
  PLAN_RECORDS_PACKAGE_KIND,
  type PlanRecordPackageRecord,
  planRecordsPackage,
} from '../records/planRecords/planRecordsPackage.ts';
import { jsonDigest } from '../records/recordDigests.ts';
import {
  COMPLETE_EXPORT_MAX_IR_FRAME_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_RECORDS,
} from './archiveLimits.ts';
import { JSON_BYTES, parseJsonBytes } from './componentText.ts';
import type { VisitRecord } from './entryReaders.ts';
import { CompleteExportError } from './exportFailure.ts';

const STORE = { storeId: 'plan-records' };

/**
 * Returns the package of plan records as one JSON text, piece by piece, because all records
 * together may not fit into memory. Members are in alphabetical order, so the digest of the records
 * comes after them.
 */
export function* planRecordsPackageText(
  count: number,
  records: Iterable<PlanRecordPackageRecord>,
  facts: PackageFacts,
): Generator<string> {
  const empty = planRecordsPackage([], facts);
  const [head] = canonicalJson({ ...empty, recordCount: count }).split(RECORDS_MEMBER, 1);
  yield `${head}${RECORDS_MEMBER}`;

  const digest = recordsDigest();
  const selectedRecordIds: string[] = [];
  const clientIds = new Set<string>();
  for (const record of records) {
    const text = digest.add(record);
    yield selectedRecordIds.length > 0 ? `,${text}` : text;
    const place = planRecordPlace('body' in record ? record.body : record.tombstone);
    selectedRecordIds.push(place.recordId);
    clientIds.add(place.clientId);
  }

  const [clientId = null, ...otherClients] = clientIds;
  const tail = canonicalJson({
    recordsSha256: digest.end(),
    scope: { clientId: otherClients.length > 0 ? null : clientId, selectedRecordIds },
    selectedRecordIdsSha256: jsonDigest(selectedRecordIds),
  });
  yield `],${tail.slice(1)}\n`;
}

/**
 * Includes the comma, so that a longer name with the same end does not match, such as
 * `"x\"records"`.
 */
const RECORDS_MEMBER = ',"records":[';

/** Computes the digest of the list of all records, written as canonical JSON. */
function recordsDigest() {
  const hash: Hash = createHash('sha256').update('[');
  let isFirst = true;
  return {
    add(record: unknown): string {
      const text = canonicalJson(record);
      hash.update(isFirst ? text : `,${text}`);
      isFirst = false;
      return text;
    },
    end: () => `sha256:${hash.update(']').digest('hex')}`,
  };
}

/**
 * Reads the text of `planRecordsPackageText` piece by piece and passes each record to `onRecord`.
 * `end` returns the number of records, and throws if the package is invalid, for example because it
 * does not match its own digests.
 */
export function planRecordsPackageReader(onRecord: VisitRecord) {
  const digest = recordsDigest();
  let count = 0;
  const pieces = recordPieces((text) => {
    if (count >= COMPLETE_EXPORT_MAX_JSONL_RECORDS) {
      throw new CompleteExportError('resource_limit', { ...STORE, position: count });
    }
    const record = parseJsonBytes(text, { ...STORE, position: count }) as PlanRecordPackageRecord;
    digest.add(record);
    onRecord(record, count);
    count += 1;
  });
  return {
    read: pieces.read,
    end(): number {
      const rest = pieces.rest();
      const content = parseJsonBytes(rest, STORE);
      assertPackage(content, count, digest.end());
      // The text around the records must be canonical JSON. Another text could contain a member
      // twice, and readers may differ in which value they use.
      if (!rest.equals(Buffer.from(`${canonicalJson(content)}\n`))) throw refusal('schema_invalid');
      return count;
    },
  };
}

function assertPackage(content: unknown, count: number, recordsSha256: string): void {
  const scope = isPlainRecord(content) ? content['scope'] : null;
  if (!isPlainRecord(content) || !isPlainRecord(scope)) throw refusal('schema_invalid');
  if (content['formatVersion'] !== 1 || content['packageKind'] !== PLAN_RECORDS_PACKAGE_KIND) {
    throw refusal('unsupported_format');
  }
  const { records } = content;
  const { selectedRecordIds } = scope;
  // `recordPieces` took out all records. Any that are left were hidden from it, for example by an
  // escaped letter in the name `records`.
  const isTakenOut = Array.isArray(records) && records.length === 0;
  if (!isTakenOut || !Array.isArray(selectedRecordIds)) throw refusal('schema_invalid');
  if (content['recordCount'] !== count) throw refusal('count_mismatch');
  const isProven =
    content['recordsSha256'] === recordsSha256 &&
    content['selectedRecordIdsSha256'] === jsonDigest(selectedRecordIds);
  if (!isProven) throw refusal('component_hash_mismatch');
}

function refusal(code: CompleteExportError['code']): CompleteExportError {
  return new CompleteExportError(code, STORE);
}

/** Cuts the items out of the member `records` of a JSON text, and keeps the rest of it. */
function recordPieces(onItem: (text: Buffer) => void) {
  const rest = textPiece();
  const item = textPiece();
  let depth = 0;
  let isInString = false;
  let isEscaped = false;
  let isInRecords = false;
  let items = 0;

  function endItem(isLast: boolean): void {
    const text = item.take();
    const isEmptyList = isLast && items === 0 && text.toString('latin1').trim() === '';
    if (isEmptyList) return;
    onItem(text);
    items += 1;
  }

  return {
    rest: rest.take,
    read(chunk: Buffer): void {
      let start = 0;
      const cut = (end: number) => {
        (isInRecords ? item : rest).add(chunk.subarray(start, end));
        start = end;
      };
      for (let at = 0; at < chunk.length; at += 1) {
        const byte = chunk[at];
        if (isInString) {
          if (isEscaped) isEscaped = false;
          else if (byte === JSON_BYTES.backslash) isEscaped = true;
          else if (byte === JSON_BYTES.quote) isInString = false;
          continue;
        }
        switch (byte) {
          case JSON_BYTES.quote:
            isInString = true;
            break;
          case JSON_BYTES.openList:
          case JSON_BYTES.openObject:
            depth += 1;
            if (depth !== 2 || byte !== JSON_BYTES.openList || isInRecords) break;
            if (!rest.wouldEndWith(RECORDS_MEMBER, chunk.subarray(start, at + 1))) break;
            cut(at + 1);
            isInRecords = true;
            break;
          case JSON_BYTES.comma:
            if (!isInRecords || depth !== 2) break;
            cut(at);
            endItem(false);
            start = at + 1;
            break;
          case JSON_BYTES.closeList:
          case JSON_BYTES.closeObject:
            if (isInRecords && depth === 2) {
              cut(at);
              endItem(true);
              isInRecords = false;
            }
            depth -= 1;
            break;
        }
      }
      cut(chunk.length);
    },
  };
}

/** Joins a text that arrives in pieces. Throws if it grows longer than a record may be. */
function textPiece() {
  let pieces: Buffer[] = [];
  let byteLength = 0;
  return {
    add(piece: Buffer): void {
      byteLength += piece.length;
      if (byteLength > COMPLETE_EXPORT_MAX_IR_FRAME_BYTES) throw refusal('resource_limit');
      pieces.push(Buffer.from(piece));
    },
    wouldEndWith(ending: string, piece: Buffer): boolean {
      const tails = [...pieces.slice(-1), piece].map((part) => part.subarray(-ending.length));
      return Buffer.concat(tails).toString('latin1').endsWith(ending);
    },
    take(): Buffer {
      const text = Buffer.concat(pieces);
      pieces = [];
      byteLength = 0;
      return text;
    },
  };
}
