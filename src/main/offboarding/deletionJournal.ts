import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord, isTextList } from '#engine/foundation/jsonValues.ts';
import type {
  OffboardingCleanupResult,
  OffboardingScope,
} from '#window-bridge/library/offboardingApi.ts';
import type { GenerationPair } from '../export/exportSnapshot.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import { createNodeRestoreFileAccess, type RestoreFileAccess } from '../restore/restoreFiles.ts';

const DELETION_JOURNAL_FILENAME = 'offboarding-deletion.json';
export const DELETION_INTENT_FORMAT = 'corvanta.offboarding-intent';

/**
 * The phases of a deletion in their order. The deletion of a single client skips the four in the
 * middle, from `ledger-deleted` to `cleanup-pending`.
 */
const PHASES = [
  'intent',
  'library-deleted',
  'ledger-deleted',
  'files-deleted',
  'key-rotated',
  'cleanup-pending',
  'recounted',
] as const;

/**
 * Records how far a deletion has come. While `DELETION_JOURNAL_FILENAME` exists, a confirmed
 * deletion is not complete.
 */
export interface DeletionIntentJournal {
  readonly format: typeof DELETION_INTENT_FORMAT;
  readonly formatVersion: 1 | 2 | 3;
  readonly writtenAtUtc: string;
  /**
   * The id of the export that the deletion relies on. The names, hashes and paths below belong to
   * that export, too.
   */
  readonly exportId: string;
  readonly generation: GenerationPair;
  readonly scope: OffboardingScope;
  readonly phase: (typeof PHASES)[number];
  readonly fileName?: string;
  readonly filePathCategory: string;
  readonly fileNameHash: string;
  readonly fileNameExtension: string;
  readonly manifestSha256: string;
  readonly countsBefore: Readonly<Record<string, number>>;
  readonly archivePath?: string;
  /** The ids of the plans to delete. Their `PlanCopies` are deleted, too. */
  readonly planIds?: readonly string[];
  readonly pendingCleanup?: readonly OffboardingCleanupResult[];
  readonly cleanupResults?: readonly OffboardingCleanupResult[];
}

/**
 * The file operations of a deletion. Each change is flushed to the disk before the next one begins,
 * as far as the system allows that.
 */
export interface OffboardingFiles
  extends Pick<RestoreFileAccess, 'exists' | 'readText' | 'writeNewFile' | 'remove'> {
  replaceFile(path: string, text: string): void;
}

export function createNodeOffboardingFiles(): OffboardingFiles {
  return { ...createNodeRestoreFileAccess(), replaceFile: replaceFileDurableSync };
}

export type DeletionJournalFile = ReturnType<typeof deletionJournalIn>;

export function deletionJournalIn(userDataFolder: string, files: OffboardingFiles) {
  const path = join(userDataFolder, DELETION_JOURNAL_FILENAME);
  return {
    /** True even if the journal cannot be read. */
    hasActiveOffboardingSaga: () => files.exists(path),
    assertNoActiveOffboardingSaga(): void {
      if (files.exists(path)) throw new CompleteExportError('offboarding_retry_required');
    },
    /** Throws `EEXIST` if there is a journal already. */
    create: (journal: DeletionIntentJournal) => files.writeNewFile(path, textOf(journal)),
    /** Stores what has changed in the journal, and returns the new journal. */
    advance(
      journal: DeletionIntentJournal,
      reached: Partial<DeletionIntentJournal>,
    ): DeletionIntentJournal {
      const next = { ...journal, ...reached };
      files.replaceFile(path, textOf(next));
      return next;
    },
    /** Null if there is no journal, or if it is damaged or of an unknown format. */
    read: () =>
      files.exists(path) ? parseDeletionIntentJournal(parseJson(files.readText(path))) : null,
    remove: () => files.remove(path),
  };
}

function textOf(journal: DeletionIntentJournal): string {
  return `${JSON.stringify(journal)}\n`;
}

export function parseDeletionIntentJournal(raw: unknown): DeletionIntentJournal | null {
  if (!isPlainRecord(raw) || raw['format'] !== DELETION_INTENT_FORMAT) return null;
  const { formatVersion, phase, scope, generation, archivePath, archiveVerification } = raw;
  const { pendingCleanup, cleanupResults, planIds } = raw;
  const isReadable =
    (formatVersion === 1 || formatVersion === 2 || formatVersion === 3) &&
    typeof raw['exportId'] === 'string' &&
    typeof raw['writtenAtUtc'] === 'string' &&
    PHASES.some((known) => known === phase) &&
    [pendingCleanup, cleanupResults].every((rows) => rows === undefined || isCleanupList(rows)) &&
    (phase !== 'cleanup-pending' || (formatVersion >= 2 && pendingCleanup !== undefined)) &&
    isPlainRecord(generation) &&
    typeof generation['library'] === 'number' &&
    isOffboardingScope(scope) &&
    ((phase !== 'files-deleted' && phase !== 'key-rotated') ||
      (formatVersion === 3 && scope.kind === 'firm')) &&
    (archivePath === undefined || (typeof archivePath === 'string' && archivePath !== '')) &&
    [undefined, 'pass', 'archive_integrity_lost'].some((known) => known === archiveVerification) &&
    (planIds === undefined || isTextList(planIds));
  return isReadable ? (raw as unknown as DeletionIntentJournal) : null;
}

export function isOffboardingScope(value: unknown): value is OffboardingScope {
  if (!isPlainRecord(value)) return false;
  const { kind, clientId } = value;
  return kind === 'firm' || (kind === 'client' && typeof clientId === 'string');
}

function isCleanupList(value: unknown): boolean {
  return Array.isArray(value) && value.every(isCleanupResult);
}

function isCleanupResult(value: unknown): boolean {
  if (!isPlainRecord(value)) return false;
  const { kind, ok, detail } = value;
  return (
    typeof kind === 'string' &&
    typeof ok === 'boolean' &&
    (detail === undefined || typeof detail === 'string')
  );
}
