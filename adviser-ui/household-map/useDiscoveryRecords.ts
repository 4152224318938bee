/*
 * Holds the notes and follow-ups of one household in React state and sends changes to the library.
 * Stored records and typed drafts are kept apart: a draft covers the stored note of the same
 * `nodeKey` until it is saved or outdated. Each write goes through `change`, together with a
 * callback that puts the saved record into the state. Updates carry the revision that the user
 * saw, so the library can tell when a record has moved on.
 */
import { useState } from 'react';
import type {
  HouseholdMapAction,
  HouseholdMapActionUpdate,
} from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type { ListedHouseholdMapAnnotation } from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import type { MissingFact } from '#planner-ui/household-map/missingFacts.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { householdMapErrorText } from './discoveryTexts.ts';
import {
  type AnnotationDraft,
  createFollowUpInput,
  type DiscoveryNode,
  draftFromAnnotation,
  storedLabel,
} from './discoveryViewModel.ts';
import { type Discovery, readDiscoveryRecords } from './readDiscovery.ts';

/**
 * The notes and follow-ups of a household, as stored, with the notes that are typed and not saved.
 */
export function useDiscoveryRecords(discovery: Discovery, library: LibraryApi) {
  const { clientId, plan } = discovery;
  const [annotations, setAnnotations] = useState(discovery.annotations);
  const [actions, setActions] = useState(discovery.actions);
  const [drafts, setDrafts] = useState<Drafts>({});
  const [notice, tell] = useState<string | null>(null);

  const reload = async () => {
    const read = await readDiscoveryRecords(library, clientId);
    // A failed read leaves the shown records and the typed text as they are.
    if (!read.ok) return;
    setAnnotations(read.annotations);
    setActions(read.actions);
    // Drops the typed text of notes that somebody else has changed, so that people continue from
    // the stored version.
    const isOutdated = (nodeKey: string) =>
      revisionOf(nodeKey, read.annotations) !== revisionOf(nodeKey, annotations);
    // Compares the revisions just read with those shown before. If a note went from revision 3 to
    // 4, its draft goes; a note that is stored in neither list gives undefined twice, so its draft
    // stays.
    setDrafts((typed) => without(typed, isOutdated));
  };
  const { isBusy, change } = useRecordChanges({ tell, textOf: householdMapErrorText, reload });
  const ofFollowUp = { textOf: followUpErrorText };
  const addAction = (added: HouseholdMapAction) => setActions((others) => [added, ...others]);

  return {
    annotations,
    actions,
    notice,
    tell,
    isBusy,
    change,
    addAction,

    draftOf: ({ nodeKey, annotation }: DiscoveryNode) =>
      drafts[nodeKey] ?? draftFromAnnotation(annotation),
    setDraft: ({ nodeKey }: DiscoveryNode, draft: AnnotationDraft) =>
      setDrafts((others) => ({ ...others, [nodeKey]: draft })),
    // The expected revision is sent only if the item already has a note. An emptied date field is
    // stored as null, not as an empty string.
    saveAnnotation: ({ nodeKey, label, annotation }: DiscoveryNode, draft: AnnotationDraft) =>
      change(
        () =>
          library.upsertHouseholdMapAnnotation({
            ...draft,
            clientId,
            nodeKey,
            asOfIso: draft.asOfIso || null,
            nodeLabel: storedLabel(label),
            planId: plan.id,
            ...(annotation && { expectedRevision: annotation.revision }),
          }),
        (saved) => {
          // Removes the old version by id before adding the saved one, so the same code serves a
          // first save and an update. The saved note moves to the end of the list.
          setAnnotations((others) => [...others.filter(({ id }) => id !== saved.id), saved]);
          // Keeps the typed text if it was edited during the request.
          setDrafts((typed) => without(typed, (key) => typed[key] === draft));
        },
      ),

    // The map item may be absent, in which case the follow-up is built from the fact alone, with
    // null for the note.
    createFollowUp: (fact: MissingFact, node: DiscoveryNode | undefined) =>
      change(
        () =>
          library.createHouseholdMapAction(
            createFollowUpInput(clientId, fact, node?.annotation ?? null),
          ),
        addAction,
        ofFollowUp,
      ),
    // The closed follow-up takes the place of the old one, so the order of the list does not
    // change.
    updateFollowUp: ({ id, revision }: HouseholdMapAction, status: ClosedStatus) =>
      change(
        () => library.updateHouseholdMapAction(id, { expectedRevision: revision, status }),
        (closed) => setActions((all) => all.map((one) => (one.id === id ? closed : one))),
        ofFollowUp,
      ),
  };
}

/** Typed notes by the key of their map item. */
type Drafts = Readonly<Partial<Record<string, AnnotationDraft>>>;

function without(drafts: Drafts, isDone: (nodeKey: string) => boolean): Drafts {
  return Object.fromEntries(Object.entries(drafts).filter(([nodeKey]) => !isDone(nodeKey)));
}

function revisionOf(
  nodeKey: string,
  annotations: readonly ListedHouseholdMapAnnotation[],
): number | undefined {
  // Undefined means that the item has no stored note.
  return annotations.find((annotation) => annotation.nodeKey === nodeKey)?.revision;
}

export type ClosedStatus = Exclude<NonNullable<HouseholdMapActionUpdate['status']>, 'open'>;

export const followUpErrorText: typeof householdMapErrorText = (reason) =>
  householdMapErrorText(reason, 'follow-up');
