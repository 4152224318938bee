import { preflightCompleteArchiveFromSource } from './archiveValidation.ts';
import { summaryOfArchive } from './archiveVerification.ts';
import { sha256OfSource } from './entryReaders.ts';
import { CompleteExportError } from './exportFailure.ts';
import {
  ARCHIVE_PARSER_PROTOCOL_VERSION,
  type ArchiveAdmission,
  type ArchiveParserRequest,
  type ArchiveParserResponse,
  archiveParserRequest,
} from './parserProtocol.ts';
import type { SeekableSource } from './seekableSource.ts';
import { archiveAdmissionSpoolPath } from './spoolMetadata.ts';
import { createValidatedIrWriter } from './spoolWriter.ts';
import { readZipDirectory } from './zipReader.ts';

/** The `requestId` of the response to an invalid request. */
const NO_REQUEST_ID = '0'.repeat(32);

const DISK_FULL: readonly unknown[] = ['ENOSPC', 'EDQUOT'];

/**
 * Checks an archive and writes its records into a spool. Never throws: every error becomes a
 * response. If the archive is refused, the desktop process deletes the spool.
 */
export function runArchiveParserRequest(
  message: unknown,
  archive: SeekableSource,
): ArchiveParserResponse {
  const request = archiveParserRequest.safeParse(message).data;
  const answer = {
    protocolVersion: ARCHIVE_PARSER_PROTOCOL_VERSION,
    requestId: request?.requestId ?? NO_REQUEST_ID,
  } as const;
  try {
    if (!request) throw new CompleteExportError('unsupported_format');
    return { ...answer, ok: true, capability: admitArchive(request, archive) };
  } catch (error) {
    return { ...answer, ok: false, code: codeOf(error) };
  }
}

function codeOf(error: unknown) {
  if (error instanceof CompleteExportError) return error.code;
  const isDiskFull = error instanceof Error && 'code' in error && DISK_FULL.includes(error.code);
  return isDiskFull ? 'storage_error' : 'unsupported_format';
}

function admitArchive(
  { requestId, spoolRoot }: ArchiveParserRequest,
  archive: SeekableSource,
): ArchiveAdmission {
  // The directory is read first, so that a large file that is no archive is refused without reading
  // all of it.
  readZipDirectory(archive);
  const firstSha256 = sha256OfSource(archive);
  using spool = createValidatedIrWriter(archiveAdmissionSpoolPath(spoolRoot, requestId));
  const validated = preflightCompleteArchiveFromSource(archive, spool.takeRecord);
  const { archiveSha256, manifest } = validated;
  if (archiveSha256 !== firstSha256) {
    throw new CompleteExportError('preview_stale_regenerate_required');
  }
  return {
    capabilityId: requestId,
    archiveSha256,
    ...summaryOfArchive(validated),
    ...spool.finalize(manifest),
  };
}
