/*
 * Connects the editing of stencil drafts with the library. `useRecordDrafts` holds the drafts and
 * is given the calls that list, save and delete, while this hook adds the built-in stencils and a
 * way to copy them. A copy is stored first and becomes a draft afterwards, whereas a stencil begun
 * with `add` exists only on the screen until it is saved.
 */
import { useState } from 'react';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { HouseholdMapStencil } from '#archive-parser/records/householdMaps/stencilRules.ts';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordDrafts } from '../library/useRecordDrafts.ts';
import {
  draftFromStencil,
  inputFromDraft,
  inputFromStencil,
  newStencilDraft,
  type StencilDraft,
  stencilSaveNotice,
} from './stencilDrafts.ts';

/** The firm's stencils as edited on the screen, and the built-in ones that can be copied. */
export function useFirmStencils(library: LibraryApi, tell: (notice: string | null) => void) {
  const [starters, setStarters] = useState<readonly HouseholdMapStencil[]>([]);
  const stencils = useRecordDrafts({
    async list() {
      const [firm, builtIn] = await Promise.all([
        library.listHouseholdMapStencils(),
        library.listBuiltInHouseholdMapStencils(),
      ]);
      // A failure to read the built-in stencils only leaves `starters` as it was. The answer for
      // the firm's own stencils is returned either way, so these can still be edited.
      if (builtIn.ok) setStarters(builtIn.value);
      return firm;
    },
    draftOf: draftFromStencil,
    send(draft: StencilDraft) {
      const { persisted } = draft;
      const input = inputFromDraft(draft);
      // A draft without a stored stencil is created. Otherwise the revision it was based on goes
      // along, so that the library can refuse with `revision_conflict` instead of overwriting a
      // change made elsewhere.
      return persisted
        ? library.updateHouseholdMapStencil(persisted.id, {
            ...input,
            expectedRevision: persisted.revision,
          })
        : library.createHouseholdMapStencil(input);
    },
    sendRemoval: ({ id, revision }) => library.deleteHouseholdMapStencil(id, revision),
    tell,
    texts: TEXTS,
  });
  return {
    ...stencils,
    starters,
    add: () => stencils.add(newStencilDraft()),
    // The input made from the starter leaves out its id, so the library creates a separate stencil
    // and the built-in one stays as it is.
    copyBuiltIn: (starter: HouseholdMapStencil) =>
      stencils.store(
        starter.id,
        () => library.createHouseholdMapStencil(inputFromStencil(starter)),
        (copy) => {
          addAndFocus(() => stencils.add(draftFromStencil(copy)));
          tell(
            `Copied “${starter.name}” as an editable firm stencil. It is a discovery prompt checklist, not client data.`,
          );
        },
      ),
  };
}

const TEXTS = {
  saved: 'Discovery stencil saved.',
  saveRefusal: stencilSaveNotice,
  removed:
    'Discovery stencil deleted. Existing client checklist runs keep the prompts they already snapped.',
  removalRefusal: (reason: RefusalReason): string =>
    reason === 'revision_conflict'
      ? 'That stencil changed elsewhere. Its saved version has been reloaded.'
      : `Could not delete discovery stencil (${reason}).`,
};
