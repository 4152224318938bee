/*
 * Records how one household answers the prompts of a stencil. A run is created with the stencil
 * resolved at that moment and then changes prompt by prompt, with the expected revision guarding
 * against lost updates. A prompt can link to an action, which must belong to the same client. This
 * store can also create such an action and its link together, for which it calls the action store
 * through `neighbours`. In the other direction, it can tell whether a run still names an action,
 * which decides if the action may be deleted.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { HouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import {
  applyHouseholdMapStencilRunPromptUpdate,
  cleanCreateHouseholdMapActionForStencilPrompt,
  cleanCreateHouseholdMapStencilRun,
  cleanUpdateHouseholdMapStencilRunPrompt,
  createHouseholdMapStencilRunBody,
  type HouseholdMapStencilRun,
  householdMapStencilRunBodyFromRecord,
  householdMapStencilRunFromBody,
  isHouseholdMapStencilRunBody,
  type ListedHouseholdMapStencilRun,
  namesAction,
} from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { recordTable, rowOf } from '../../database/recordTable.ts';
import { clientRefusal } from '../../plans/openClient.ts';
import type { householdMapStencilStore } from './householdMapStencils.ts';
import { householdMapTable } from './householdMapTable.ts';

/**
 * The calls into other stores that this one depends on: finding a stencil and creating an action.
 * Both answer with a refusal instead of throwing for expected failures, and the callers here pass
 * that refusal on.
 */
interface Neighbours
  extends Pick<ReturnType<typeof householdMapStencilStore>, 'resolveHouseholdMapStencil'> {
  createHouseholdMapAction(input: unknown, actor: string | null): Answer<HouseholdMapAction>;
}

/** Stencil runs: the prompts of a stencil, with what came of each for one household. */
export function householdMapStencilRunStore(port: StorePort, neighbours: Neighbours) {
  const runs = recordTable(port, {
    ...householdMapTable('stencil run'),
    table: 'household_map_stencil_runs',
    store: 'household-map-stencil-runs',
    isBody: isHouseholdMapStencilRunBody,
    view: householdMapStencilRunFromBody,
    summary: (body): ListedHouseholdMapStencilRun => householdMapStencilRunFromBody(body),
    placeholder: unreadableRun,
  });
  // Judges by the plain `client_id` column, so it can run before the body is opened.
  const admit = ({ client_id }: LibraryRow<'household_map_stencil_runs'>) =>
    clientRefusal(port, client_id);

  return {
    listHouseholdMapStencilRuns: (clientId: unknown) =>
      isRecordId(clientId) ? answer(runs.list({ client_id: clientId })) : refuse('invalid_input'),

    loadHouseholdMapStencilRun: (id: unknown) =>
      isRecordId(id) ? runs.load(id) : refuse('invalid_input'),

    /**
     * Whether a run refers to the action, or did so earlier. Such an action cannot be deleted,
     * because it shows what came of a prompt.
     */
    isActionOfHouseholdMapStencilRun: (clientId: string, actionId: string): boolean =>
      runs.list({ client_id: clientId }).some((run) => namesAction(run, actionId)),

    createHouseholdMapStencilRun(input: unknown, actor: string | null) {
      const start = cleanCreateHouseholdMapStencilRun(input);
      if (!start || !isActor(actor)) return refuse('invalid_input');
      return port.transact(() => {
        const reason = clientRefusal(port, start.clientId);
        if (reason) return refuse(reason);
        const stencil = neighbours.resolveHouseholdMapStencil(start.stencilId);
        // Passed on as it is, so that a damaged list of stencils is not mistaken for an unknown
        // stencil.
        if (!stencil.ok) return stencil;
        const atIso = port.now().toISOString();
        const id = runs.freshId();
        if (id === null) return refuse('storage_error');
        // The body is built from the stencil itself and not just its id, so later edits of the
        // stencil do not reach this run.
        return answer(
          runs.insert(
            createHouseholdMapStencilRunBody(id, start.clientId, stencil.value, actor, atIso),
          ),
        );
      });
    },

    updateHouseholdMapStencilRunPrompt(id: unknown, input: unknown, actor: string | null) {
      const update = cleanUpdateHouseholdMapStencilRunPrompt(input);
      if (!update || !isRecordId(id) || !isActor(actor)) return refuse('invalid_input');
      return runs.change(
        id,
        (body, atIso) => {
          // This check has to wait until the body is open, because the run's client is known only
          // then.
          const { actionId } = update;
          const action = actionId ? rowOf(port, 'household_map_actions', actionId) : null;
          // Covers two cases with one comparison: an action of another client, and an action that
          // does not exist, whose `client_id` is undefined. An update with no action id, or with
          // null to remove the link, skips it.
          if (actionId && action?.client_id !== body.clientId) return 'invalid_input';
          return applyHouseholdMapStencilRunPromptUpdate(body, update, actor, atIso);
        },
        admit,
      );
    },

    /** Creates an action for a prompt that needs a follow-up, and links it in the run. */
    createHouseholdMapActionForStencilPrompt(
      runId: unknown,
      promptId: unknown,
      input: unknown,
      expectedRevision: unknown,
      actor: string | null,
    ): Answer<{ readonly run: HouseholdMapStencilRun; readonly action: HouseholdMapAction }> {
      const followUp = cleanCreateHouseholdMapActionForStencilPrompt(input);
      if (!followUp || !isRecordId(runId) || !isRecordId(promptId)) return refuse('invalid_input');
      if (!isRevision(expectedRevision) || !isActor(actor)) return refuse('invalid_input');
      // The note belongs to the prompt in the run, so it is kept out of the new action.
      const { note, ...action } = followUp;
      // Covers both writes, the action and its link. The steps up to the revision check only read,
      // so a refusal there leaves nothing behind.
      return port.transact(() => {
        const row = runs.row(runId);
        if (!row) return refuse('not_found');
        const reason = admit(row);
        if (reason) return refuse(reason);
        const body = runs.openOrNull(row);
        if (!body) return refuse('corrupted');
        // The prompt must be in this run's own copy; the present state of the stencil does not
        // matter.
        if (!body.promptSnapshot.some(({ id }) => id === promptId)) return refuse('invalid_input');
        // The update of the run gets the same revision later, but that would be after the action
        // was created. With the run at revision 1, a call that expects 2 ends here and the
        // household's list of actions stays as it was.
        if (body.revision !== expectedRevision) return refuse('revision_conflict');
        // `clientId` comes last and from the run, so the action belongs to the run's household
        // whatever the input held. That is why the link needs no ownership check like the one in
        // `updateHouseholdMapStencilRunPrompt`.
        const created = neighbours.createHouseholdMapAction(
          { ...action, clientId: body.clientId },
          actor,
        );
        if (!created.ok) return created;
        // `note` is left out if none was given, because an update without the key keeps the
        // earlier note of the prompt.
        const link = {
          expectedRevision,
          promptId,
          state: 'follow_up',
          actionId: created.value.id,
          ...(note !== undefined && { note }),
        } as const;
        // `admit` is not passed again, since the row passed it above in this transaction.
        const run = runs.change(runId, (current, atIso) =>
          applyHouseholdMapStencilRunPromptUpdate(current, link, actor, atIso),
        );
        return run.ok ? answer({ run: run.value, action: created.value }) : run;
      });
    },

    deleteHouseholdMapStencilRun: (id: unknown) =>
      isRecordId(id) ? runs.discard(id, admit) : refuse('invalid_input'),

    /** Imports one run from an archive. */
    importHouseholdMapStencilRun(entry: unknown): ImportOutcome {
      const body = householdMapStencilRunBodyFromRecord(entry);
      // An import goes ahead for a client that exists, even where `clientRefusal` gives a reason
      // that would stop a new run.
      if (!body || clientRefusal(port, body.clientId) === 'not_found') return 'deliberatelySkipped';
      return runs.take(body);
    },
  };
}

/**
 * Placeholder for a run whose body cannot be read. The empty arrays let code that walks prompts,
 * states or history treat it like any other entry.
 */
function unreadableRun(
  row: LibraryRow<'household_map_stencil_runs'>,
): ListedHouseholdMapStencilRun {
  return {
    id: row.id,
    clientId: row.client_id,
    stencilId: '',
    stencilName: '',
    persona: '',
    promptSnapshot: [],
    promptStates: [],
    actor: null,
    revision: 0,
    history: [],
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    corrupted: true,
  };
}
