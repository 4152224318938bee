import { answer, refuse } from '#archive-parser/records/answers.ts';
import { clientAndPlanChannels } from '#window-bridge/library/clientsAndPlansApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerClientAndPlanHandlers(context: HandlerContext): void {
  const failureCode = 'library-clients-and-plans-failed';
  defineHandlers(context, clientAndPlanChannels, { failureCode }, (store) => ({
    ...store,
    archiveClient: (id) => store.archiveClient(id, true),
    unarchiveClient: (id) => store.archiveClient(id, false),
    async clearArchivedClients() {
      // CRM connections are removed first. If that throws, the clients stay, so that it can be
      // tried again.
      for (const { id, archived } of store.listClients()) {
        if (archived) await context.library.integrations?.removeClient(id);
      }
      return store.deleteArchivedClients();
    },
    getPlanSummary(id) {
      const summary = store.getPlanSummary(id);
      return summary ? answer(summary) : refuse('not_found');
    },
  }));
}
