/*
 * Answers the window's requests to remove a client or the whole firm. The removal takes two
 * requests: the start checks the typed firm name, exports the library to a chosen file and issues
 * a token, and the deletion must present that token again. Both share one token store, which is
 * made once when the handlers are registered. Preview, retry and recovery stand beside this path.
 * Every request first waits until the program has started, and the heavier modules are loaded on
 * first use.
 */
import { basename } from 'node:path';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { AppWindow } from '#platform/windows.ts';
import {
  type OffboardingScope,
  offboardingChannels,
  type StartedOffboarding,
} from '#window-bridge/library/offboardingApi.ts';
import type { CompleteExportReceipt } from '../export/exportLibrary.ts';
import { createCompleteExportFromStore } from '../export/liveExport.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { hasRow } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import {
  createExportReceiptTokenStore,
  type ExportReceiptSession,
  manifestHashSuffix,
} from '../offboarding/exportReceiptTokens.ts';
import { offboardingServices } from '../offboarding/offboardingServices.ts';
import { expectedTypedName } from '../offboarding/typedConfirmation.ts';
import { chooseNewArchive, refuseFailures, type WholeLibraryContext } from './wholeLibrary.ts';

// Loaded when they are first needed, otherwise the window would have to wait for these modules.
const loadPreview = () => import('../offboarding/previewOffboarding.ts');
const loadDeletion = () => import('../offboarding/deleteAfterExport.ts');
const loadRecovery = () => import('../offboarding/offboardingRecovery.ts');

export function registerOffboardingHandlers(context: WholeLibraryContext): void {
  const { messages, library, whenStarted } = context;
  const services = offboardingServices(library);
  const tokens = createExportReceiptTokenStore();

  /** Exports the library before an offboarding. Null if no file is chosen. */
  async function exportFor(window: AppWindow, scope: OffboardingScope, attestedFirmName: string) {
    const destinationPath = await chooseNewArchive(context, window);
    if (destinationPath === null) return null;
    const receipt = await createCompleteExportFromStore(library, destinationPath, 'offboarding');
    const { exportId, manifestSha256, generation } = receipt;
    const made = { exportId, manifestSha256, generation, destinationPath };
    const fileName = basename(destinationPath);
    // The session ties the token to this window, scope and firm name and to the library's
    // generation at the export, so that a later deletion can be checked against them.
    const session = tokens.issue({ ...made, fileName, window, scope, attestedFirmName });
    return startedWith(session, receipt);
  }

  handleTrusted(messages, offboardingChannels, {
    async previewOffboarding(_sender, scope) {
      await whenStarted;
      const { store } = library;
      if (!store) return refuse('storage_error');
      return refuseFailures(library, 'complete-export-offboarding-failed', async () => {
        const { previewOffboarding } = await loadPreview();
        // The spread comes second, so a refusal from previewOffboarding replaces ok with its own
        // false.
        return { ok: true, ...(await previewOffboarding(library, store, scope)) };
      });
    },

    async startOffboarding({ window }, { scope, attestedFirmName }) {
      await whenStarted;
      const { store } = library;
      // Comes before the check of the store, so an unfinished removal is reported even when the
      // library is closed.
      if (services.journalFile.hasActiveOffboardingSaga()) {
        return refuse('offboarding_retry_required');
      }
      if (!store) return refuse('storage_error');
      return refuseFailures(library, 'complete-export-offboarding-failed', async () => {
        // Goes from left to right: a refusal ends the request before a file is asked for, and null
        // from exportFor means that no file was chosen.
        return (
          refusalOf(store, scope, attestedFirmName) ??
          (await exportFor(window, scope, attestedFirmName)) ??
          refuse('canceled')
        );
      });
    },

    async deleteAfterVerifiedExport({ window }, asked) {
      await whenStarted;
      return refuseFailures(library, 'offboarding-delete-failed', async () => {
        const { deleteAfterVerifiedExport } = await loadDeletion();
        // The window is added after the spread, so the sender's own window counts, whatever the
        // request contains.
        const receipt = await deleteAfterVerifiedExport(services, tokens, { ...asked, window });
        return { ok: true, receipt };
      });
    },

    async retryOffboardingCleanup() {
      await whenStarted;
      return refuseFailures(library, 'offboarding-cleanup-retry-failed', async () => {
        const { retryPendingOffboardingCleanup } = await loadRecovery();
        return { ok: true, receipt: await retryPendingOffboardingCleanup(services) };
      });
    },

    async getOffboardingRecovery() {
      await whenStarted;
      return (await loadRecovery()).lastOffboardingReceipt(services);
    },
  });
}

/**
 * Returns why an offboarding cannot start, or null. The firm's name must be typed for a single
 * client too, because it says in whose name the client is removed.
 */
function refusalOf(
  store: LibraryStore,
  scope: OffboardingScope,
  attestedFirmName: string,
): Refusal | null {
  // The comparison is exact, so "hale & co" does not pass for "Hale & Co".
  if (attestedFirmName !== expectedTypedName(store, { kind: 'firm' })) {
    return refuse('advisor_required');
  }
  // Only a client can be missing; the scope of a firm names no row to look up.
  const isThere = scope.kind === 'firm' || hasRow(store, 'clients', scope.clientId);
  return isThere ? null : refuse('reference_missing');
}

/**
 * Combines the token's session with the figures of the export. The window gets the file's name but
 * not its full path.
 */
function startedWith(
  { token, fileName, exportId, manifestSha256 }: ExportReceiptSession,
  { createdAtUtc, totalBytes, componentCount, logicalCount }: CompleteExportReceipt,
): StartedOffboarding {
  return {
    ok: true,
    exportReceiptToken: token,
    exportId,
    createdAtUtc,
    fileName,
    destinationKind: 'user-selected',
    manifestSha256,
    manifestHashSuffix: manifestHashSuffix(manifestSha256),
    totalBytes,
    componentCount,
    logicalCount,
  };
}
