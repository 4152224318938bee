/*
 * Answers the window's requests about plan records, from listing and drafting to approval,
 * retention, import and export. Most requests go to a module that is loaded on demand and gets the
 * store, usually with the acting adviser; what is not replaced here is answered by the store
 * itself. Exporting a package is registered separately, because it follows other rules: it waits
 * for the start, looks up the store itself and turns its own failures into refusals. A finished
 * export is then reported to the connections.
 */
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import {
  planRecordChannels,
  planRecordsPackageChannels,
} from '#window-bridge/library/planRecordsApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { SavedPlanRecordsPackage } from '../planRecords/planRecordsPackage.ts';
import { type DesktopHandlerContext, defineHandlers } from './defineHandlers.ts';

// Loaded when they are first needed, otherwise the window would have to wait for these modules.
// `planRecordCapture.ts` alone loads most of the engine.
const loadVersions = () => import('../planRecords/planRecordVersions.ts');
/**
 * Repeated calls are cheap, because `import()` returns the module that is already loaded.
 */
const loadCapture = () => import('../planRecords/planRecordCapture.ts');
const loadLifecycle = () => import('../planRecords/planRecordLifecycle.ts');
const loadApproval = () => import('../planRecords/planRecordApproval.ts');
const loadRetention = () => import('../planRecords/planRecordRetention.ts');
const loadImport = () => import('../planRecords/planRecordImport.ts');
const loadForks = () => import('../planRecords/planRecordForks.ts');
const loadPackage = () => import('../planRecords/planRecordsPackage.ts');

export function registerPlanRecordHandlers(context: DesktopHandlerContext): void {
  const { messages, library, whenStarted, dialogs, appVersion } = context;
  // Shared by the identity request, new drafts and exported packages, so all three name the same
  // versions.
  const hostVersions = async () => (await loadVersions()).planRecordVersions(appVersion);

  const options = { failureCode: 'library-plan-records-failed', isSigned: true } as const;
  defineHandlers(context, planRecordChannels, options, (store, { adviser }) => {
    // Never null in a change, because changes are refused while no adviser is known.
    const actor = adviser as AdvisorIdentity;
    // The spread must come first: later entries replace store methods of the same name. It copies
    // only own properties, so the store's methods must not sit on a prototype.
    return {
      ...store,
      // The status is taken out of the filter, because it is compared here and not by the store.
      // The default makes a request without a filter list everything.
      listPlanRecords({ status, ...filter } = {}) {
        const records = store.listPlanRecords(filter);
        // The kind has to be tested first, since a corrupted record offers no lifecycle to read.
        // Such records therefore appear only in lists that ask for no status.
        const hasStatus = (record: (typeof records)[number]) =>
          record.kind !== 'corrupted' && record.lifecycle.status === status;
        // With one draft stored, no status gives that draft, `draft` gives it too, and `approved`
        // gives an empty list.
        return answer(status === undefined ? records : records.filter(hasStatus));
      },
      getPlanRecordHostIdentity: async () => answer(await hostVersions()),
      // The modules get the plain `store`, not the object built here, so their calls do not come
      // back through these handlers.
      createPlanRecordDraft: async (capture) =>
        (await loadCapture()).createPlanRecordDraft(store, actor, capture, await hostVersions()),
      submitPlanRecord: async (id, revision) =>
        (await loadLifecycle()).submitPlanRecord(store, actor, id, revision),
      withdrawPlanRecord: async (id, revision) =>
        (await loadLifecycle()).withdrawPlanRecord(store, actor, id, revision),
      approvePlanRecord: async (id, approval) =>
        (await loadApproval()).approvePlanRecord(store, actor, id, approval),
      previewPlanRecordRetention: async () =>
        (await loadRetention()).previewPlanRecordRetention(store),
      applyPlanRecordRetention: async (run) =>
        (await loadRetention()).applyPlanRecordRetention(store, run),
      importPlanRecords: async (entries, clientIds) =>
        (await loadImport()).importPlanRecords(store, actor, entries, clientIds),
      resolveImportedPlanRecordFork: async (id, decision) =>
        (await loadForks()).resolveImportedPlanRecordFork(store, actor, id, decision),
    };
  });

  /**
   * Tells the CRM connections about a saved package. A failure is only logged, because the package
   * is saved all the same.
   */
  async function noteSaved(saved: SavedPlanRecordsPackage): Promise<void> {
    // Without connections the optional chain skips the `catch` as well, and nothing happens.
    // Because a rejection ends here, it cannot turn the finished export into a refusal.
    await library.integrations
      ?.noteSavedPackage(saved)
      .catch(() => library.log('generated-document-receipt-failed', { ok: false }));
  }

  // Saving a package changes no record, so it is allowed during a restore and needs no adviser to
  // sign it.
  handleTrusted(messages, planRecordsPackageChannels, {
    async savePlanRecordsPackage({ window }, ids) {
      await whenStarted;
      // Read for each request and only after the start, because the store can be absent. Reading
      // it at registration would keep a stale value.
      const { store } = library;
      if (!store) return refuse('storage_error');
      try {
        // Loaded inside the `try`, so that a module that fails to load is also logged and answered
        // with `storage_error`.
        const { savePlanRecordsPackage } = await loadPackage();
        const facts = { exporter: await hostVersions() };
        // The `await` is needed: without it a rejected promise would leave the function past the
        // `catch`.
        return await savePlanRecordsPackage(store, ids, facts, window, dialogs, noteSaved);
      } catch (error) {
        library.log('plan-record-export-failed', error);
        return refuse('storage_error');
      }
    },
  });
}
