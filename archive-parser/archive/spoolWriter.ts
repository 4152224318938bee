/*
 * Writes the records of an archive to one frames file per store, then seals them with a metadata
 * file. Records pass through `takeRecord`, which enforces the size limits and hands them to the
 * file of their store. There they are gathered, hashed and written in batches. `finalize` comes
 * after the last record, and its digest of the metadata is what a reader later needs to open the
 * spool. Disposing closes the files in either case.
 */
import { createHash } from 'node:crypto';
import { closeSync, mkdirSync, openSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { sha256Hex } from '../records/recordDigests.ts';
import {
  COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES,
  COMPLETE_EXPORT_MAX_IR_FRAME_BYTES,
  COMPLETE_EXPORT_MAX_IR_METADATA_BYTES,
  COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES,
} from './archiveLimits.ts';
import type { TakeRecord } from './archiveValidation.ts';
import { CompleteExportError } from './exportFailure.ts';
import type { CompleteExportManifest } from './manifest.ts';
import type { ArchiveAdmission } from './parserProtocol.ts';
import {
  FRAME_LENGTH_BYTES,
  framesPath,
  IR_VERSION,
  METADATA_NAME,
  type SpoolMetadata,
} from './spoolMetadata.ts';
import { STORE_IDS, type StoreId } from './stores.ts';

export interface ValidatedIrWriter extends Disposable {
  readonly takeRecord: TakeRecord;
  /**
   * Completes the spool, once the archive has proved valid. A spool without this step cannot be
   * opened.
   */
  finalize(
    manifest: CompleteExportManifest,
  ): Pick<ArchiveAdmission, 'irMetadataSha256' | 'irMetadataByteLength'>;
}

/**
 * Creates the folder of the spool. Its files are not flushed to the disk, because no spool is used
 * again after the program has ended.
 */
export function createValidatedIrWriter(spoolPath: string): ValidatedIrWriter {
  // Throws if the folder exists, so a spool is never mixed with an earlier one.
  mkdirSync(spoolPath, { mode: 0o700 });
  const files = new Map<StoreId, FramesFile>();
  // Counts the frames of all stores, including their length bytes.
  let spooledBytes = 0;
  // Creates the file when a store is first asked for, and returns the same one afterwards.
  const fileOf = (storeId: StoreId) =>
    files.getOrInsertComputed(storeId, () => createFramesFile(framesPath(spoolPath, storeId)));

  return {
    takeRecord(storeId, record) {
      const payload = Buffer.from(JSON.stringify(record));
      const file = fileOf(storeId);
      // For example, `{"name":"Hale"}` has 15 bytes and makes a frame of 19.
      const frameBytes = FRAME_LENGTH_BYTES + payload.length;
      // All limits are checked before anything is counted or gathered, so a refused record leaves
      // no part of a frame behind. The first limit applies to the JSON alone, the other two
      // include the length bytes, as they do in the reader.
      if (
        payload.length > COMPLETE_EXPORT_MAX_IR_FRAME_BYTES ||
        file.byteLength() + frameBytes > COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES ||
        spooledBytes + frameBytes > COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES
      ) {
        throw new CompleteExportError('resource_limit', { storeId });
      }
      spooledBytes += frameBytes;
      file.append(payload);
    },
    finalize(manifest) {
      // Goes through all stores, not only those with records, because the reader expects each of
      // them in this order. Stores without records get an empty file here. Works only once, since
      // `end` closes the hash.
      const components = STORE_IDS.map((storeId) => ({ storeId, ...fileOf(storeId).end() }));
      const metadata: SpoolMetadata = { version: IR_VERSION, manifest, components };
      const bytes = Buffer.from(JSON.stringify(metadata));
      if (bytes.length > COMPLETE_EXPORT_MAX_IR_METADATA_BYTES) {
        throw new CompleteExportError('resource_limit');
      }
      // Written last, when all frames are in their files.
      writeFileSync(join(spoolPath, METADATA_NAME), bytes, NEW_FILE);
      return { irMetadataSha256: sha256Hex(bytes), irMetadataByteLength: bytes.length };
    },
    // Does not flush, so records still gathered in an unfinished spool are dropped. The folder
    // stays.
    [Symbol.dispose]() {
      for (const file of files.values()) file.close();
    },
  };
}

/** Only the owner may read the files, because they contain client data. */
const NEW_FILE = { flag: 'wx', mode: 0o600 } as const;

/**
 * How many bytes are collected before they are written: a few large writes are much faster than one
 * for each record.
 */
const WRITE_BUFFER_BYTES = 256 * 1024;

type FramesFile = ReturnType<typeof createFramesFile>;

function createFramesFile(path: string) {
  const file = openSync(path, NEW_FILE.flag, NEW_FILE.mode);
  const hash = createHash('sha256');
  let logicalCount = 0;
  let byteLength = 0;
  let gathered: Buffer[] = [];
  let gatheredBytes = 0;

  // Keeps the buffer itself, not a copy, so it must not change before the next `flush`.
  // `byteLength` includes bytes not yet written, which the limit checks in `takeRecord` rely on.
  const gather = (bytes: Buffer) => {
    gathered.push(bytes);
    gatheredBytes += bytes.length;
    byteLength += bytes.length;
  };
  // Hashes the very bytes that it writes, in the same order, so the digest needs no second reading
  // of the file. With a descriptor, `writeFileSync` continues at the current position and does not
  // replace earlier batches.
  const flush = () => {
    const bytes = Buffer.concat(gathered);
    hash.update(bytes);
    writeFileSync(file, bytes);
    gathered = [];
    gatheredBytes = 0;
  };
  return {
    byteLength: () => byteLength,
    append(payload: Buffer) {
      const length = Buffer.alloc(FRAME_LENGTH_BYTES);
      length.writeUInt32LE(payload.length);
      gather(length);
      gather(payload);
      logicalCount += 1;
      // Checked after the whole frame, so a batch never ends inside one and may exceed the
      // threshold.
      if (gatheredBytes >= WRITE_BUFFER_BYTES) flush();
    },
    end() {
      flush();
      return { logicalCount, byteLength, sha256: hash.digest('hex') };
    },
    close: () => closeSync(file),
  };
}
