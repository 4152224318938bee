import { baselineChannels } from '#window-bridge/library/baselinesApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerBaselineHandlers(context: HandlerContext): void {
  const failureCode = 'library-baselines-failed';
  defineHandlers(context, baselineChannels, { failureCode }, (store, { account }) => ({
    ...store,
    lockBaseline: (planId, name) => store.lockBaseline(planId, name, account),
    archiveBaseline: (id) => store.archiveBaseline(id, true),
    unarchiveBaseline: (id) => store.archiveBaseline(id, false),
  }));
}
