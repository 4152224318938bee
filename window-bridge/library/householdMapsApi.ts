import { z } from 'zod';
import type {
  HouseholdMapAction,
  HouseholdMapActionUpdate,
  ListedHouseholdMapAction,
  NewHouseholdMapAction,
} from '#archive-parser/records/householdMapActionRules.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const id = z.string();

/** What advisers note on the map of a household. */
export const householdMapChannels = {
  listHouseholdMapActions: libraryRead('desktop:library:list-household-map-actions', id).answers<
    readonly ListedHouseholdMapAction[]
  >(),
  createHouseholdMapAction: libraryWrite(
    'desktop:library:create-household-map-action',
    recordInput<NewHouseholdMapAction>(),
  ).answers<HouseholdMapAction>(),
  updateHouseholdMapAction: libraryWrite(
    'desktop:library:update-household-map-action',
    id,
    recordInput<HouseholdMapActionUpdate>(),
  ).answers<HouseholdMapAction>(),
  deleteHouseholdMapAction: libraryWrite(
    'desktop:library:delete-household-map-action',
    id,
  ).answers<null>(),
};
