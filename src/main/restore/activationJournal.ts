import { basename, dirname, join } from 'node:path';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import type { RestoreFileAccess } from './restoreFiles.ts';
import type { StagedFile, StagingGeneration } from './stagingGeneration.ts';

export const ACTIVATION_JOURNAL_FORMAT = 'corvanta.restore-activation';
const ACTIVATION_JOURNAL_VERSION = 1;

export interface JournaledFile extends StagedFile {
  /** Whether there was a live file before the activation. Undefined if the journal does not say. */
  readonly hadLive?: boolean | undefined;
}

/**
 * Names the files of an activation. While the journal exists, a restored library is replacing the
 * live one.
 */
export interface ActivationJournal {
  readonly library: JournaledFile;
  readonly audit: JournaledFile;
  /** Present only if the restored library has a data key of its own. */
  readonly key?: JournaledFile | undefined;
}

export function writeActivationJournal(
  files: RestoreFileAccess,
  journalPath: string,
  staging: StagingGeneration,
  now: Date,
): ActivationJournal {
  const journaled = ({ live, staging, previous }: StagedFile): JournaledFile => ({
    live,
    staging,
    previous,
    hadLive: files.exists(live),
  });
  const journal: ActivationJournal = {
    library: journaled(staging.library),
    audit: journaled(staging.audit),
    ...(staging.hasFreshKey && { key: journaled(staging.keyWrapper) }),
  };
  const head = {
    format: ACTIVATION_JOURNAL_FORMAT,
    formatVersion: ACTIVATION_JOURNAL_VERSION,
    writtenAtUtc: now.toISOString(),
  };
  files.writeNewFile(journalPath, `${JSON.stringify({ ...head, ...journal })}\n`);
  return journal;
}

/** Null if the journal is damaged or of an unknown format. */
export function readActivationJournal(
  files: RestoreFileAccess,
  journalPath: string,
): ActivationJournal | null {
  const journal = parseJson(files.readText(journalPath));
  if (!isPlainRecord(journal)) return null;
  const { format, formatVersion, library, audit, key } = journal;
  const isReadable =
    format === ACTIVATION_JOURNAL_FORMAT &&
    formatVersion === ACTIVATION_JOURNAL_VERSION &&
    isJournaledFile(library) &&
    isJournaledFile(audit) &&
    (key === undefined || isJournaledFile(key));
  if (!isReadable) return null;
  // Only the file names count. The user's data folder may have been moved or copied, and the paths
  // in the journal would still lead to the old place.
  const beside = (path: string) => join(dirname(journalPath), basename(path));
  const found = ({ live, staging, previous, hadLive }: JournaledFile): JournaledFile => ({
    live: beside(live),
    staging: beside(staging),
    previous: beside(previous),
    hadLive,
  });
  return { library: found(library), audit: found(audit), key: key && found(key) };
}

function isJournaledFile(value: unknown): value is JournaledFile {
  if (!isPlainRecord(value)) return false;
  const { live, staging, previous, hadLive } = value;
  return (
    [live, staging, previous].every((path) => typeof path === 'string' && path !== '') &&
    (hadLive === undefined || typeof hadLive === 'boolean')
  );
}
