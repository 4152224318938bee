import { statSync } from 'node:fs';
import { COMPLETE_EXPORT_MAX_FILE_BYTES } from '#archive-parser/archive/archiveLimits.ts';
import type { CompleteExportSummary } from '#archive-parser/archive/archiveVerification.ts';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { AppWindow } from '#platform/windows.ts';
import {
  completeBackupChannels,
  type ExportReceipt,
  type RestoreFailure,
  type RestoreReceiptAnswer,
  type VerificationReceipt,
} from '#window-bridge/library/completeBackupsApi.ts';
import { nextBackupDestination } from '../export/backupDestination.ts';
import { exportFailureOf, stateAfterExport, updateBackupState } from '../export/backupState.ts';
import { backupStatusOf } from '../export/backupStatus.ts';
import { createCompleteExportFromStore } from '../export/liveExport.ts';
import { cleanupStalePartials } from '../export/stagedFile.ts';
import { chooseFileToOpen } from '../files/chosenFile.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { AppliedRestore } from '../restore/applyRestore.ts';
import { createPreviewTokenStore } from '../restore/previewTokens.ts';
import {
  buildRestoreFailureReceipt,
  persistRestoreFailureReceipt,
  persistRestoreReceipt,
} from '../restore/restoreReceipts.ts';
import { tellPage } from '../windows/tellPage.ts';
import {
  ARCHIVE_FILTERS,
  chooseNewArchive,
  refuseFailures,
  type WholeLibraryContext,
} from './wholeLibrary.ts';

// Loaded when they are first needed, otherwise the window would have to wait for these modules.
const loadVerification = () => import('../restore/verifyPickedArchive.ts');
const loadPreview = () => import('../restore/previewRestore.ts');
const loadApply = () => import('../restore/applyRestore.ts');

export function registerCompleteBackupHandlers(context: WholeLibraryContext): void {
  const { messages, library, advisers, whenStarted } = context;
  const restoring = { library, tokens: createPreviewTokenStore() };
  /** Cancels the preview or restore that is running. */
  let cancellation = new AbortController();

  function restoreRequest(window: AppWindow) {
    cancellation = new AbortController();
    return { window, actor: advisers.actingAdviser(), signal: cancellation.signal };
  }

  handleTrusted(messages, completeBackupChannels, {
    async getBackupStatus() {
      await whenStarted;
      return backupStatusOf(library);
    },

    async createCompleteExport({ window }) {
      await whenStarted;
      if (!library.store) return refuse('storage_error');
      return refuseFailures(library, 'complete-export-manual-failed', async () => {
        cleanupStalePartials((await nextBackupDestination(library)).dir);
        const path = await chooseNewArchive(context, window);
        return path === null ? refuse('canceled') : exportTo(library, path);
      });
    },

    async verifyCompleteExport({ window }) {
      await whenStarted;
      return refuseFailures(library, 'complete-export-verify-failed', async () => {
        const path = await chooseArchive(context, window);
        return path === null ? refuse('canceled') : verifyArchive(library, path);
      });
    },

    async previewCompleteRestore({ window }) {
      await whenStarted;
      if (!library.store) return refuse('storage_error');
      return refuseFailures(library, 'complete-restore-preview-failed', async () => {
        const request = restoreRequest(window);
        const sourcePath = await chooseArchive(context, window);
        if (sourcePath === null) return refuse('canceled');
        assertArchiveFileSize(sourcePath);
        const { previewCompleteRestorePathIsolated } = await loadPreview();
        return previewCompleteRestorePathIsolated(restoring, { ...request, sourcePath });
      });
    },

    async applyCompleteRestore({ window }, { previewToken, confirmations }) {
      await whenStarted;
      const startedAtUtc = new Date().toISOString();
      const request = {
        ...restoreRequest(window),
        previewToken,
        confirmations,
        onActivating: () => tellPage(window, completeBackupChannels.onRestoreActivating),
      };
      const { applyCompleteRestore } = await loadApply();
      const applied = await applyCompleteRestore(restoring, request);
      return withReceiptFile(library, startedAtUtc, applied);
    },

    cancelCompleteRestore: () => cancellation.abort(),
  });
}

async function exportTo(library: LiveLibrary, path: string): Promise<ExportReceipt> {
  const { userDataFolder } = library;
  try {
    const receipt = await createCompleteExportFromStore(library, path, 'manual');
    updateBackupState(userDataFolder, stateAfterExport(receipt));
    return {
      ok: true,
      ...figuresOf(receipt),
      purpose: 'manual',
      destinationKind: 'user-selected',
      fallbackUsed: false,
    };
  } catch (error) {
    const lastExportFailure = exportFailureOf(error);
    // A record that cannot be exported stops the automatic backups too, so the failure is stored. A
    // destination that cannot be written to concerns only this export.
    if (lastExportFailure.storeId) updateBackupState(userDataFolder, { lastExportFailure });
    throw error;
  }
}

function chooseArchive({ dialogs }: WholeLibraryContext, window: AppWindow) {
  return chooseFileToOpen(window, dialogs, ARCHIVE_FILTERS);
}

async function verifyArchive(
  { userDataFolder }: LiveLibrary,
  path: string,
): Promise<VerificationReceipt> {
  try {
    assertArchiveFileSize(path);
    const { verifyPickedArchive } = await loadVerification();
    const archive = await verifyPickedArchive(path, userDataFolder);
    const { createdAtUtc: lastVerifiedAtUtc, purpose } = archive;
    updateBackupState(userDataFolder, { lastVerificationStatus: 'verified', lastVerifiedAtUtc });
    return { ok: true, ...figuresOf(archive), purpose, destinationKind: 'user-selected' };
  } catch (error) {
    updateBackupState(userDataFolder, { lastVerificationStatus: 'failed' });
    throw error;
  }
}

/** Refuses a file that is larger than any archive, so that nobody has to wait until it is read. */
function assertArchiveFileSize(path: string): void {
  const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
  if (size > COMPLETE_EXPORT_MAX_FILE_BYTES) throw new CompleteExportError('resource_limit');
}

function figuresOf(archive: CompleteExportSummary) {
  const { exportId, createdAtUtc, componentCount, logicalCount, totalBytes, manifestSha256 } =
    archive;
  return { exportId, createdAtUtc, componentCount, logicalCount, totalBytes, manifestSha256 };
}

/**
 * Writes a receipt of the restore, or of its failure, into a file beside the library. A restore
 * that was canceled gets none. A restore is valid even if its receipt cannot be written.
 */
function withReceiptFile(
  { userDataFolder, appVersion }: LiveLibrary,
  startedAtUtc: string,
  applied: AppliedRestore,
): RestoreReceiptAnswer | RestoreFailure | Refusal<'canceled'> {
  if (applied.ok) {
    const { receipt } = applied;
    const name = nameOrNull(() => persistRestoreReceipt(userDataFolder, receipt));
    return { ok: true, ...receipt, ...(!name && { warningCode: 'receipt_write_failed' }) };
  }
  if (applied.reason === 'canceled') return refuse('canceled');
  const failure = buildRestoreFailureReceipt({
    reason: applied.reason,
    startedAtUtc,
    failedAtUtc: new Date().toISOString(),
    destinationAppVersion: appVersion,
    activation: applied.activation,
  });
  const failureReceiptName = nameOrNull(() =>
    persistRestoreFailureReceipt(userDataFolder, failure),
  );
  return { ...applied, ...(failureReceiptName && { failureReceiptName }) };
}

function nameOrNull(write: () => string): string | null {
  try {
    return write();
  } catch {
    return null;
  }
}
