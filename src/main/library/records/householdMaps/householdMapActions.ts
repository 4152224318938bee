/*
 * Keeps the follow-up actions of households as records of one table. Input of unknown shape is
 * cleaned or checked first, then the client is tested with `clientRefusal`, and after that the
 * table reads or writes. Creation runs the client test itself inside `port.transact`, while update
 * and delete hand it to the table as `admit`. Deletion also asks the `isNeeded` callback, so this
 * store need not know what refers to an action.
 */
import { answer, refuse } from '#archive-parser/records/answers.ts';
import {
  applyHouseholdMapActionUpdate,
  cleanCreateHouseholdMapAction,
  cleanUpdateHouseholdMapAction,
  createHouseholdMapActionBody,
  householdMapActionBodyFromRecord,
  householdMapActionFromBody,
  isHouseholdMapActionBody,
  type ListedHouseholdMapAction,
} from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { recordTable } from '../../database/recordTable.ts';
import { clientRefusal } from '../../plans/openClient.ts';
import { householdMapTable } from './householdMapTable.ts';

/** The follow-ups that advisers note on the maps of their households. */
export function householdMapActionStore(
  port: StorePort,
  isNeeded: (clientId: string, actionId: string) => boolean,
) {
  const actions = recordTable(port, {
    ...householdMapTable('action'),
    table: 'household_map_actions',
    store: 'household-map-actions',
    isBody: isHouseholdMapActionBody,
    view: householdMapActionFromBody,
    // List entries carry the whole action, as a load does. The wider type makes room for the
    // placeholder of an unreadable row.
    summary: (body): ListedHouseholdMapAction => householdMapActionFromBody(body),
    placeholder: unreadableAction,
  });
  const admit = ({ client_id }: LibraryRow<'household_map_actions'>) =>
    clientRefusal(port, client_id);

  return {
    listHouseholdMapActions: (clientId: unknown) =>
      isRecordId(clientId)
        ? answer(actions.list({ client_id: clientId }))
        : refuse('invalid_input'),

    loadHouseholdMapAction: (id: unknown) =>
      isRecordId(id) ? actions.load(id) : refuse('invalid_input'),

    createHouseholdMapAction(input: unknown, actor: string | null) {
      const action = cleanCreateHouseholdMapAction(input);
      if (!action || !isActor(actor)) return refuse('invalid_input');
      // The client test, the drawing of the id and the insert share one transaction, so the action
      // is written against the same state in which its client was accepted.
      return port.transact(() => {
        const reason = clientRefusal(port, action.clientId);
        if (reason) return refuse(reason);
        const atIso = port.now().toISOString();
        const id = actions.freshId();
        if (id === null) return refuse('storage_error');
        return answer(actions.insert(createHouseholdMapActionBody(id, action, actor, atIso)));
      });
    },

    updateHouseholdMapAction(id: unknown, input: unknown, actor: string | null) {
      const update = cleanUpdateHouseholdMapAction(input);
      if (!update || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return actions.change(
        id,
        (body, atIso) => applyHouseholdMapActionUpdate(body, update, actor, atIso),
        admit,
      );
    },

    // The second check takes `clientId` from the opened body. While `isNeeded` says yes, the
    // action stays and the caller gets `invalid_state`.
    deleteHouseholdMapAction: (id: unknown) =>
      isRecordId(id)
        ? actions.discard(id, admit, ({ clientId }) =>
            isNeeded(clientId, id) ? 'invalid_state' : null,
          )
        : refuse('invalid_input'),

    /** Imports one action from an archive. */
    importHouseholdMapAction(entry: unknown): ImportOutcome {
      const body = householdMapActionBodyFromRecord(entry);
      // A missing client stops the import, but other reasons from `clientRefusal`, which would
      // stop a creation, do not.
      if (!body || clientRefusal(port, body.clientId) === 'not_found') return 'deliberatelySkipped';
      return actions.take(body);
    },
  };
}

/**
 * Stands in a list for a row whose body cannot be read. The ids and times come from plain columns;
 * the other values are fillers, which `corrupted` tells apart from real content.
 */
function unreadableAction(row: LibraryRow<'household_map_actions'>): ListedHouseholdMapAction {
  return {
    id: row.id,
    clientId: row.client_id,
    origin: 'household-map',
    nodeKey: '',
    title: '',
    detail: '',
    sourceLabel: '',
    asOfIso: null,
    status: 'open',
    actor: null,
    revision: 0,
    history: [],
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}
