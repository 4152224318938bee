import { z } from 'zod';
import type {
  HouseholdMapAction,
  HouseholdMapActionUpdate,
  ListedHouseholdMapAction,
  NewHouseholdMapAction,
} from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type {
  HouseholdMapAnnotation,
  HouseholdMapAnnotationSave,
  ListedHouseholdMapAnnotation,
} from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import type {
  HouseholdMapStencil,
  HouseholdMapStencilInput,
} from '#archive-parser/records/householdMaps/stencilRules.ts';
import type {
  HouseholdMapPromptUpdate,
  HouseholdMapStencilRun,
  ListedHouseholdMapStencilRun,
  NewHouseholdMapFollowUp,
  NewHouseholdMapStencilRun,
} from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const id = z.string();
const revision = z.number();

/**
 * What advisers note on a household's map, and stencils: lists of prompts for conversations with
 * the household.
 */
export const householdMapChannels = {
  listHouseholdMapAnnotations: libraryRead(
    'desktop:library:list-household-map-annotations',
    id,
  ).answers<readonly ListedHouseholdMapAnnotation[]>(),
  /** Stores the annotation of one part of the map. An earlier one is replaced. */
  upsertHouseholdMapAnnotation: libraryWrite(
    'desktop:library:upsert-household-map-annotation',
    recordInput<HouseholdMapAnnotationSave>(),
  ).answers<HouseholdMapAnnotation>(),
  deleteHouseholdMapAnnotation: libraryWrite(
    'desktop:library:delete-household-map-annotation',
    id,
  ).answers<null>(),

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
  /** Returns "invalid_state" if a stencil run refers to the action. */
  deleteHouseholdMapAction: libraryWrite(
    'desktop:library:delete-household-map-action',
    id,
  ).answers<null>(),

  /** Returns the firm's own stencils. */
  listHouseholdMapStencils: libraryRead('desktop:library:list-household-map-stencils').answers<
    readonly HouseholdMapStencil[]
  >(),
  listBuiltInHouseholdMapStencils: libraryRead(
    'desktop:library:list-built-in-household-map-stencils',
  ).answers<readonly HouseholdMapStencil[]>(),
  createHouseholdMapStencil: libraryWrite(
    'desktop:library:create-household-map-stencil',
    recordInput<HouseholdMapStencilInput>(),
  ).answers<HouseholdMapStencil>(),
  updateHouseholdMapStencil: libraryWrite(
    'desktop:library:update-household-map-stencil',
    id,
    recordInput<HouseholdMapStencilInput & { readonly expectedRevision: number }>(),
  ).answers<HouseholdMapStencil>(),
  deleteHouseholdMapStencil: libraryWrite(
    'desktop:library:delete-household-map-stencil',
    id,
    revision,
  ).answers<null>(),

  listHouseholdMapStencilRuns: libraryRead(
    'desktop:library:list-household-map-stencil-runs',
    id,
  ).answers<readonly ListedHouseholdMapStencilRun[]>(),
  createHouseholdMapStencilRun: libraryWrite(
    'desktop:library:create-household-map-stencil-run',
    recordInput<NewHouseholdMapStencilRun>(),
  ).answers<HouseholdMapStencilRun>(),
  updateHouseholdMapStencilRunPrompt: libraryWrite(
    'desktop:library:update-household-map-stencil-run-prompt',
    id,
    recordInput<HouseholdMapPromptUpdate>(),
  ).answers<HouseholdMapStencilRun>(),
  /** The parameters are the run's id, the prompt's id, the new action and the run's revision. */
  createHouseholdMapActionForStencilPrompt: libraryWrite(
    'desktop:library:create-household-map-action-for-stencil-prompt',
    id,
    id,
    recordInput<NewHouseholdMapFollowUp>(),
    revision,
  ).answers<{ readonly run: HouseholdMapStencilRun; readonly action: HouseholdMapAction }>(),
  deleteHouseholdMapStencilRun: libraryWrite(
    'desktop:library:delete-household-map-stencil-run',
    id,
  ).answers<null>(),
};
