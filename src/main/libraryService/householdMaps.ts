/*
 * Answers the window's requests for household maps from the store. The entries after the spread
 * replace store functions of the same name, so that the account comes from the main process and
 * not from the window.
 */
import { answer } from '#archive-parser/records/answers.ts';
import { BUILT_IN_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/householdMaps/builtInStencils.ts';
import { householdMapChannels } from '#window-bridge/library/householdMapsApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerHouseholdMapHandlers(context: HandlerContext): void {
  const failureCode = 'library-household-maps-failed';
  // The family is not marked `isSigned`, so `account` can be null here and the call still reaches
  // the store.
  defineHandlers(context, householdMapChannels, { failureCode }, (store, { account }) => ({
    ...store,
    upsertHouseholdMapAnnotation: (input) => store.upsertHouseholdMapAnnotation(input, account),
    createHouseholdMapAction: (input) => store.createHouseholdMapAction(input, account),
    updateHouseholdMapAction: (id, input) => store.updateHouseholdMapAction(id, input, account),
    listBuiltInHouseholdMapStencils: () => answer(BUILT_IN_HOUSEHOLD_MAP_STENCILS),
    createHouseholdMapStencil: (input) => store.createHouseholdMapStencil(input, account),
    updateHouseholdMapStencil: (id, input) => store.updateHouseholdMapStencil(id, input, account),
    createHouseholdMapStencilRun: (input) => store.createHouseholdMapStencilRun(input, account),
    updateHouseholdMapStencilRunPrompt: (id, input) =>
      store.updateHouseholdMapStencilRunPrompt(id, input, account),
    // Passes on the window's arguments in their order and puts the account after them, as the
    // store function's last argument.
    createHouseholdMapActionForStencilPrompt: (...followUp) =>
      store.createHouseholdMapActionForStencilPrompt(...followUp, account),
  }));
}
