/*
 * Opens a spool and proves its content step by step: the admission holds the digest of the
 * metadata, and the metadata hold the digest of each frames file. The metadata are checked at
 * once, the frames files anew at each reading. Each file is read through the descriptor with which
 * its digest was computed, and closed afterwards even on failure. Content that does not match is
 * reported as stale, and sizes above the total or metadata limit as `resource_limit`.
 */
import { lstatSync } from 'node:fs';
import { join } from 'node:path';
import {
  COMPLETE_EXPORT_MAX_IR_FRAME_BYTES,
  COMPLETE_EXPORT_MAX_IR_METADATA_BYTES,
  COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES,
} from './archiveLimits.ts';
import type { ValidatedArchive } from './archiveValidation.ts';
import type { ComponentReader } from './componentReaders.ts';
import { parseJsonBytes } from './componentText.ts';
import { sha256OfSource } from './entryReaders.ts';
import { CompleteExportError } from './exportFailure.ts';
import { parseCompleteExportManifest, serializeManifestV1 } from './manifest.ts';
import type { ArchiveAdmission } from './parserProtocol.ts';
import { openFileSeekable, readExact, type SeekableSource } from './seekableSource.ts';
import {
  FRAME_LENGTH_BYTES,
  framesPath,
  METADATA_NAME,
  type SpooledComponent,
  type SpoolMetadata,
  spoolMetadata,
} from './spoolMetadata.ts';
import { STORE_IDS } from './stores.ts';

/**
 * Opens the records of an admitted archive. Throws if the spool's metadata is not that of
 * `admission`. The files with the records are checked whenever they are read.
 */
export function openValidatedIrArchive(
  spoolPath: string,
  admission: ArchiveAdmission,
): ValidatedArchive {
  const { manifest, components } = readMetadata(spoolPath, admission);
  const serialized = serializeManifestV1(manifest);
  // Comparing the joined ids rules out missing, repeated and reordered stores at once. A repeated
  // id would otherwise silently replace a component in the map below.
  if (
    serialized.sha256 !== admission.manifestSha256 ||
    components.map(({ storeId }) => storeId).join() !== STORE_IDS.join()
  ) {
    throw staleSpool();
  }
  // The schema limits each component alone, not their sum.
  const spooledBytes = components.reduce((sum, { byteLength }) => sum + byteLength, 0);
  if (spooledBytes > COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES) {
    throw new CompleteExportError('resource_limit');
  }
  return {
    manifest: parseCompleteExportManifest(serialized.bytes),
    manifestSha256: admission.manifestSha256,
    totalBytes: admission.totalBytes,
    components: new Map(
      components.map((component) => [component.storeId, spooledComponent(spoolPath, component)]),
    ),
  };
}

function readMetadata(
  spoolPath: string,
  { irMetadataByteLength, irMetadataSha256 }: ArchiveAdmission,
): SpoolMetadata {
  // Comes before the reading, because `readExact` allocates a buffer of this size.
  if (irMetadataByteLength > COMPLETE_EXPORT_MAX_IR_METADATA_BYTES) {
    throw new CompleteExportError('resource_limit');
  }
  const path = join(spoolPath, METADATA_NAME);
  const source = openProvenFile(path, irMetadataByteLength, irMetadataSha256);
  try {
    // Errors of the parser keep their own code here. Only a value that does not fit the schema
    // becomes a stale spool.
    const value = parseJsonBytes(readExact(source, 0, irMetadataByteLength), {});
    const metadata = spoolMetadata.safeParse(value).data;
    if (!metadata) throw staleSpool();
    return metadata;
  } finally {
    source.close();
  }
}

function spooledComponent(
  spoolPath: string,
  { storeId, logicalCount, byteLength, sha256 }: SpooledComponent,
): ComponentReader {
  return {
    storeId,
    logicalCount,
    // A bad frame or a wrong count is found only after the records before it were visited, so the
    // visits count only once this returns. An empty store has 0 bytes, skips the loop and must
    // have a count of 0.
    forEachRecord(visit) {
      const source = openProvenFile(framesPath(spoolPath, storeId), byteLength, sha256);
      try {
        let position = 0;
        for (let offset = 0; offset < byteLength; position += 1) {
          const { record, end } = readFrame(source, offset);
          // Stands outside `readFrame`, so an error thrown by `visit` reaches the caller
          // unchanged.
          visit(record, position);
          offset = end;
        }
        if (position !== logicalCount) throw staleSpool();
      } finally {
        source.close();
      }
    },
  };
}

function readFrame(source: SeekableSource, offset: number): { record: unknown; end: number } {
  try {
    const start = offset + FRAME_LENGTH_BYTES;
    const length = readExact(source, offset, FRAME_LENGTH_BYTES).readUInt32LE();
    // Four bytes can claim almost 4 GiB, so the length is checked before a buffer is allocated for
    // it.
    if (length > COMPLETE_EXPORT_MAX_IR_FRAME_BYTES) throw staleSpool();
    return { record: parseJsonBytes(readExact(source, start, length), {}), end: start + length };
  } catch {
    // Gives every failure in a frame the same code, including a limit hit by the JSON parser.
    throw staleSpool();
  }
}

/** Opens a file and checks its size and digest, so that the caller sees no data of a wrong file. */
function openProvenFile(path: string, byteLength: number, sha256: string): SeekableSource {
  let source: SeekableSource | undefined;
  try {
    // `lstatSync` does not follow symbolic links, so a link counts as a wrong file.
    if (lstatSync(path).isFile()) {
      source = openFileSeekable(path);
      // The size is compared first, which spares the digest of a file of the wrong length. On
      // success the source stays open, and the caller must close it.
      if (source.byteLength === byteLength && sha256OfSource(source) === sha256) return source;
    }
  } catch {
    // A file that cannot be read is treated like a wrong one.
  }
  source?.close();
  throw staleSpool();
}

function staleSpool(): CompleteExportError {
  return new CompleteExportError('preview_stale_regenerate_required');
}
