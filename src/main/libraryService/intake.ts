/*
 * Answers the window's requests for intake sessions, migration batches and migration reports. The
 * first two go through `defineHandlers`, which waits for the library, refuses writes during a
 * restore and notes successful ones for the backup. Report saving is registered directly and does
 * its own waiting, refusing and logging.
 */
import { refuse } from '#archive-parser/records/answers.ts';
import {
  intakeChannels,
  migrationChannels,
  migrationReportChannels,
} from '#window-bridge/library/intakeApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { saveMigrationReport } from '../library/records/intake/migrationReports.ts';
import {
  type DesktopHandlerContext,
  defineHandlers,
  type HandlerContext,
} from './defineHandlers.ts';

const failureCode = 'library-intakes-failed';

export function registerIntakeHandlers(context: HandlerContext): void {
  defineHandlers(context, intakeChannels, { failureCode }, (store, { account }) => ({
    listSessions: store.listIntakeSessions,
    loadSession: store.getIntakeSession,
    // `account` is null while no adviser is known, and the store is left to decide on that.
    createSession: (request) => store.createIntakeSession(request, account),
    updateSession: store.updateIntakeSession,
    deleteSession: store.deleteIntakeSession,
    setDecision: store.setIntakeDecision,
    setRefreshTarget: store.setIntakeRefreshTarget,
    approve: store.approveIntakeSession,
  }));
}

export function registerMigrationHandlers(context: DesktopHandlerContext): void {
  defineHandlers(context, migrationChannels, { failureCode }, (store, { account }) => ({
    listBatches: store.listMigrationBatches,
    loadBatch: store.getMigrationBatch,
    createBatch: store.createMigrationBatch,
    recordApproval: (id, entryId) => store.recordMigrationClientApproval(id, entryId, account),
    excludeEntry: (id, entryId, reason) =>
      store.excludeMigrationEntry(id, entryId, reason, account),
    completeBatch: (id) => store.completeMigrationBatch(id, account),
    deleteBatch: store.deleteMigrationBatch,
  }));

  // Saving a report changes nothing in the library, so it is allowed during a restore.
  const { messages, library, whenStarted, dialogs } = context;
  // Also needs the sender's window for the file dialog, which `defineHandlers` does not pass on to
  // its operations.
  handleTrusted(messages, migrationReportChannels, {
    async saveReport({ window }, id, kind) {
      await whenStarted;
      const { store } = library;
      if (!store) return refuse('not_allowed');
      try {
        // The `await` matters: without it a rejected save would leave the `try` block unnoticed,
        // and neither the log entry nor `write_error` would follow.
        return await saveMigrationReport(store, id, kind, window, dialogs);
      } catch (error) {
        library.log('migration-report-save-failed', error);
        return refuse('write_error');
      }
    },
  });
}
