import type { ChildProcess } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import {
  COMPLETE_EXPORT_PARSER_DEADLINE_MS,
  COMPLETE_EXPORT_PARSER_MAX_HEAP_MB,
} from '#archive-parser/archive/archiveLimits.ts';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import {
  ARCHIVE_PARSER_PROTOCOL_VERSION,
  type ArchiveAdmission,
  isArchiveParserResponse,
} from '#archive-parser/archive/parserProtocol.ts';
import { archiveAdmissionSpoolPath } from '#archive-parser/archive/spoolMetadata.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { openRegularFile } from '../files/regularFile.ts';
import { startArchiveParser } from './parserProcess.ts';
import { discardArchiveAdmission, ensureArchiveAdmissionSpoolRoot } from './spoolFolders.ts';

export interface AdmissionInput {
  readonly archivePath: string;
  /** The folder for spools. It is created if it is missing, but the folder above it must exist. */
  readonly spoolRoot: string;
  readonly deadlineMs?: number;
  readonly maxHeapMb?: number;
  readonly startParser?: typeof startArchiveParser;
  readonly signal?: AbortSignal | undefined;
}

/** An error of its own, because a full disk is no fault of the archive. */
class FullDiskError extends Error {
  constructor() {
    super('The disk has no room for the records of the archive');
  }
}

/**
 * Reads an archive in a separate process, because it may come from an attacker. The caller reads
 * the records from the spool of the returned admission, and then has to discard it. Throws a
 * `CompleteExportError` if the archive is refused. After an error, the spool is already discarded.
 */
export async function admitCompleteArchiveIsolated({
  archivePath,
  spoolRoot,
  deadlineMs = COMPLETE_EXPORT_PARSER_DEADLINE_MS,
  maxHeapMb = COMPLETE_EXPORT_PARSER_MAX_HEAP_MB,
  startParser = startArchiveParser,
  signal,
}: AdmissionInput): Promise<ArchiveAdmission> {
  ensureArchiveAdmissionSpoolRoot(spoolRoot);
  const requestId = randomBytes(16).toString('hex');
  const spoolPath = archiveAdmissionSpoolPath(spoolRoot, requestId);
  await using archive = await openRegularFile(archivePath).catch(() => {
    throw new CompleteExportError('unsupported_format');
  });
  try {
    signal?.throwIfAborted();
    const request = {
      protocolVersion: ARCHIVE_PARSER_PROTOCOL_VERSION,
      requestId,
      spoolRoot,
    } as const;
    const parser = startParser({ request, archiveFile: archive.fd, spoolPath, maxHeapMb });
    return admissionIn(parseJson(await answerOf(parser, deadlineMs, signal)), requestId);
  } catch (error) {
    discardArchiveAdmission(spoolRoot, { capabilityId: requestId });
    signal?.throwIfAborted();
    const isTold = error instanceof CompleteExportError || error instanceof FullDiskError;
    throw isTold ? error : noAnswer();
  }
}

function admissionIn(response: unknown, requestId: string): ArchiveAdmission {
  if (!isArchiveParserResponse(response) || response.requestId !== requestId) {
    throw new CompleteExportError('unsupported_format');
  }
  if (!response.ok) {
    if (response.code === 'storage_error') throw new FullDiskError();
    throw new CompleteExportError(response.code);
  }
  if (response.capability.capabilityId !== requestId) {
    throw new CompleteExportError('unsupported_format');
  }
  return response.capability;
}

/** More characters than any admission has. */
const MAX_ANSWER_LENGTH = 10_000;

/**
 * Returns what the process wrote to its output. Waits until the process has ended, so that it
 * cannot write into the spool afterwards.
 */
async function answerOf(
  parser: ChildProcess,
  deadlineMs: number,
  signal: AbortSignal | undefined,
): Promise<string> {
  const stop = () => parser.kill('SIGKILL');
  const deadline = setTimeout(stop, Math.max(1, deadlineMs));
  deadline.unref();
  signal?.addEventListener('abort', stop, { once: true });
  let answer = '';
  parser.stdout?.setEncoding('utf8').on('data', (text: string) => {
    if (answer.length + text.length > MAX_ANSWER_LENGTH) stop();
    else answer += text;
  });
  const ended = Promise.withResolvers<number | null>();
  parser.on('error', ended.reject);
  parser.once('close', ended.resolve);
  try {
    if ((await ended.promise) !== 0 || answer === '') throw noAnswer();
    return answer;
  } finally {
    clearTimeout(deadline);
    signal?.removeEventListener('abort', stop);
  }
}

/** If the process crashed, ran out of memory or took too long, the archive counts as too large. */
function noAnswer(): CompleteExportError {
  return new CompleteExportError('resource_limit');
}
