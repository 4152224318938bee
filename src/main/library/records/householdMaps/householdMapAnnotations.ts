/*
 * Keeps the annotations of household maps and sees to it that a save replaces the readable
 * annotation of its part instead of adding a second. A save looks up the part among the client's
 * annotations and then changes the one it found or inserts a new one. An import makes the same
 * search, but reports a conflict where a save would replace. Client tests come before the writes,
 * as the table does not know the rules for clients.
 */
import { answer, refuse } from '#archive-parser/records/answers.ts';
import {
  applyHouseholdMapAnnotationUpdate,
  cleanUpsertHouseholdMapAnnotation,
  createHouseholdMapAnnotationBody,
  householdMapAnnotationBodyFromRecord,
  householdMapAnnotationFromBody,
  isHouseholdMapAnnotationBody,
  type ListedHouseholdMapAnnotation,
} from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { recordTable } from '../../database/recordTable.ts';
import { clientRefusal } from '../../plans/openClient.ts';
import { householdMapTable } from './householdMapTable.ts';

/**
 * What advisers note about the parts of a household's map. Each part has at most one readable
 * annotation.
 */
export function householdMapAnnotationStore(port: StorePort) {
  const annotations = recordTable(port, {
    ...householdMapTable('annotation'),
    table: 'household_map_annotations',
    store: 'household-map-annotations',
    isBody: isHouseholdMapAnnotationBody,
    view: householdMapAnnotationFromBody,
    // Lists need the full view, because `findByNodeKey` reads `nodeKey` from the list entries.
    summary: (body): ListedHouseholdMapAnnotation => householdMapAnnotationFromBody(body),
    placeholder: unreadableAnnotation,
  });
  /** Searches all annotations of the client, because `nodeKey` is in no plain column. */
  const findByNodeKey = (clientId: string, nodeKey: string) =>
    annotations
      .list({ client_id: clientId })
      .filter((annotation) => !annotation.corrupted && annotation.nodeKey === nodeKey);

  return {
    listHouseholdMapAnnotations: (clientId: unknown) =>
      isRecordId(clientId)
        ? answer(annotations.list({ client_id: clientId }))
        : refuse('invalid_input'),

    loadHouseholdMapAnnotation: (id: unknown) =>
      isRecordId(id) ? annotations.load(id) : refuse('invalid_input'),

    upsertHouseholdMapAnnotation(input: unknown, actor: string | null) {
      const save = cleanUpsertHouseholdMapAnnotation(input);
      if (!save || !isActor(actor)) return refuse('invalid_input');
      // The search and the write share one transaction, so the choice between insert and change
      // rests on the state that is written to.
      return port.transact(() => {
        const reason = clientRefusal(port, save.clientId);
        if (reason) return refuse(reason);
        // Damaged annotations are left out of the search. A part whose one annotation is damaged
        // therefore counts as free and gets a new one beside it.
        const [existing, ...others] = findByNodeKey(save.clientId, save.nodeKey);
        // With two readable annotations on one part, nothing tells which of them the user means to
        // replace.
        if (others.length > 0) return refuse('corrupted');
        if (existing) {
          // Needs no client check of its own, because the client was tested above in the same
          // transaction. `save` still carries `expectedRevision`, which is compared with the
          // stored revision.
          return annotations.change(existing.id, (body, atIso) =>
            applyHouseholdMapAnnotationUpdate(body, save, actor, atIso),
          );
        }
        // An expected revision means that the user saw an annotation here. If it was deleted
        // since, a save with revision 1 must not bring it back as a new one.
        if (save.expectedRevision !== undefined) return refuse('revision_conflict');
        const atIso = port.now().toISOString();
        const id = annotations.freshId();
        if (id === null) return refuse('storage_error');
        return answer(annotations.insert(createHouseholdMapAnnotationBody(id, save, actor, atIso)));
      });
    },

    deleteHouseholdMapAnnotation: (id: unknown) =>
      isRecordId(id)
        ? annotations.discard(id, ({ client_id }) => clientRefusal(port, client_id))
        : refuse('invalid_input'),

    /** Imports one annotation from an archive. */
    importHouseholdMapAnnotation(entry: unknown): ImportOutcome {
      const body = householdMapAnnotationBodyFromRecord(entry);
      if (!body || clientRefusal(port, body.clientId) === 'not_found') return 'deliberatelySkipped';
      const isNew = !annotations.row(body.id);
      // The search is for unknown ids only. A record that is already stored would find itself on
      // its part and be reported as a conflict instead of `identical`.
      if (isNew && findByNodeKey(body.clientId, body.nodeKey).length > 0) return 'conflicts';
      return annotations.take(body);
    },
  };
}

/**
 * Keeps a damaged annotation visible in its list, with ids and times from the plain columns. Its
 * `nodeKey` is in the unreadable body, so the entry cannot say which part it belonged to.
 */
function unreadableAnnotation(
  row: LibraryRow<'household_map_annotations'>,
): ListedHouseholdMapAnnotation {
  return {
    id: row.id,
    clientId: row.client_id,
    nodeKey: '',
    status: 'unknown',
    note: '',
    sourceLabel: '',
    asOfIso: null,
    nodeLabel: '',
    planId: null,
    actor: null,
    revision: 0,
    history: [],
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}
