/*
 * Connects the window's channels for scans, the review queue and annual reviews to the open
 * library. Some requests go straight to a store method; others add what the window does not send,
 * such as the account of the acting adviser or the catalog of detectors. Saving a queue report is
 * registered separately, so it waits for the start, looks up the store and turns failures into
 * refusals by itself. Store methods are handed over without their object, so they must not depend
 * on being called on the store.
 */
import { answer, refuse } from '#archive-parser/records/answers.ts';
import { annualReviewChannels } from '#window-bridge/library/annualReviewsApi.ts';
import {
  reviewQueueChannels,
  reviewQueueReportChannels,
} from '#window-bridge/library/reviewQueueApi.ts';
import { scanChannels } from '#window-bridge/library/scansApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { saveReviewQueueReport } from '../library/records/monitoring/reviewQueueReport.ts';
import {
  type DesktopHandlerContext,
  defineHandlers,
  type HandlerContext,
} from './defineHandlers.ts';

/**
 * An empty selection passes the check for unknown clients, since every() is true for no elements,
 * and createScanSession decides about it.
 */
export function registerScanHandlers(context: HandlerContext): void {
  defineHandlers(context, scanChannels, { failureCode: 'pm.scans.failed' }, (store) => ({
    list: () => answer(store.listScanSessions()),
    load: store.loadScanSession,
    loadPlanSnapshotForScan: store.loadPlanSnapshotForScan,
    // Refuses unknown clients, because a result for a client who does not exist would make every
    // archive of the library invalid.
    create: (selection) =>
      selection.every(store.hasClientId)
        ? store.createScanSession(selection)
        : refuse('invalid_input'),
    claim: store.claimScanSession,
    recordEntry: store.recordScanEntry,
    complete: store.completeScanSession,
    delete: store.deleteScanSession,
  }));
}

// Both modules are loaded when they are first needed. Otherwise the window would have to wait until
// all detectors are loaded.
const loadEvaluation = () => import('../library/records/monitoring/reviewQueueEvaluation.ts');
/**
 * The module is loaded only once, but the catalog is asked for anew on each call.
 */
const loadDetectors = async () =>
  (
    await import('../library/records/monitoring/annualReviewDetectors.ts')
  ).getAnnualReviewDetectorCatalog();

export function registerReviewQueueHandlers(context: DesktopHandlerContext): void {
  const failureCode = 'pm.queue.failed';
  // The account comes from the handler context and not from the request, so a change is recorded
  // under the acting adviser.
  defineHandlers(context, reviewQueueChannels, { failureCode }, (store, { account }) => ({
    list: store.listReviewQueue,
    load: store.loadReviewQueueItem,
    prepareEvaluation: async (id) =>
      (await loadEvaluation()).prepareReviewQueueEvaluation(store, id),
    setStatus: (id, input) => store.setReviewQueueStatus(id, input, account),
    assign: (id, input) => store.assignReviewQueue(id, input, account),
    setReviewDate: (id, input) => store.setReviewQueueReviewDate(id, input, account),
    snooze: (id, input) => store.snoozeReviewQueue(id, input, account),
    addNote: (id, input) => store.addReviewQueueNote(id, input, account),
    dismiss: (id, input) => store.dismissReviewQueue(id, input, account),
    resolve: (id, input) => store.resolveReviewQueue(id, input, account),
    reopen: (id, input) => store.reopenReviewQueue(id, input, account),
  }));

  // Saving a report changes nothing in the library, so it is allowed during a restore.
  const { messages, library, whenStarted, dialogs } = context;
  handleTrusted(messages, reviewQueueReportChannels, {
    async saveReport({ window }, ids, kind) {
      // The library may still be opening during the start, so the store is read after this wait
      // and not before.
      await whenStarted;
      const { store } = library;
      if (!store) return refuse('storage_error');
      try {
        // Without the await, a rejected promise would leave this function past the catch, and the
        // caller would get an error and not a refusal.
        return await saveReviewQueueReport(store, ids, kind, window, dialogs);
      } catch {
        // Only the code is written to the log; the error itself is dropped.
        library.log('pm.queue.export_failed');
        return refuse('storage_error');
      }
    },
  });
}

/**
 * Creating a review and creating or changing a template need the detector catalog. It is awaited
 * while the arguments are built, so if it cannot be loaded, the store is not called and nothing
 * changes.
 */
export function registerAnnualReviewHandlers(context: HandlerContext): void {
  const failureCode = 'pm.reviews.failed';
  defineHandlers(context, annualReviewChannels, { failureCode }, (store, { account: actor }) => ({
    getDetectorCatalog: async () => answer(await loadDetectors()),
    listTemplates: store.listFirmAnnualReviewTemplates,
    createTemplate: async (input) =>
      store.createFirmAnnualReviewTemplate(input, { actor, detectors: await loadDetectors() }),
    updateTemplate: async (id, input) =>
      store.updateFirmAnnualReviewTemplate(id, input, { actor, detectors: await loadDetectors() }),
    deleteTemplate: store.deleteFirmAnnualReviewTemplate,

    list: store.listAnnualReviews,
    load: store.loadAnnualReview,
    create: async (input) =>
      store.createAnnualReviewDraft(input, { actor, detectors: await loadDetectors() }),
    updateDraft: (id, input) => store.updateAnnualReviewDraft(id, input, actor),
    setCheckOutcome: (id, checkId, input) =>
      store.setAnnualReviewCheckOutcome(id, checkId, input, actor),
    addSourceAttachment: (id, input) => store.addAnnualReviewSourceAttachment(id, input, actor),
    removeAttachment: (id, input) => store.removeAnnualReviewAttachment(id, input, actor),
    finalize: (id, input) => store.finalizeAnnualReview(id, input, actor),
    discardDraft: store.discardAnnualReviewDraft,
    saveQueueExportAttachment: () => refuse('invalid_input'),
  }));
}
