import { householdMapChannels } from '#window-bridge/library/householdMapsApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerHouseholdMapHandlers(context: HandlerContext): void {
  const failureCode = 'library-household-maps-failed';
  defineHandlers(context, householdMapChannels, { failureCode }, (store, { account }) => ({
    ...store,
    createHouseholdMapAction: (input) => store.createHouseholdMapAction(input, account),
    updateHouseholdMapAction: (id, input) => store.updateHouseholdMapAction(id, input, account),
  }));
}
