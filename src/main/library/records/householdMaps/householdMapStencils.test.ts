/*
 * Tests stencils and the runs started from them, through a whole test library. The first tests
 * cover the built-in stencils and the firm's own list with its names, revisions, limit and damage.
 * The later ones start a run from `builtin-retiree` with `startRun` and follow its prompts, its
 * linked action and its import. Each accepted change raises a revision by one and a refused one
 * does not, so the numbers passed along depend on the order of the steps.
 */
import { expect, test } from 'vitest';
import {
  BUILT_IN_HOUSEHOLD_MAP_STENCILS,
  findBuiltInHouseholdMapStencil,
} from '#archive-parser/records/householdMaps/builtInStencils.ts';
import { isHouseholdMapStencilList } from '#archive-parser/records/householdMaps/stencilRules.ts';
import { setMeta } from '../../../sealedDatabase/libraryMeta.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const ANN = 'ann@firm.test';
const STENCIL = { name: 'Farmer', persona: 'Farmer', prompts: [{ label: 'Who works the land?' }] };
const refused = (reason: string) => ({ ok: false, reason });

/**
 * Unwraps an accepted answer. A refusal fails the test with its reason instead of a later, less
 * clear mismatch.
 */
function valueIn<Value>(answer: { ok: true; value: Value } | { ok: false; reason: string }): Value {
  if (!answer.ok) throw new Error(answer.reason);
  return answer.value;
}

test('the stencils that come with the program are sound, with all their questions', () => {
  expect(isHouseholdMapStencilList(BUILT_IN_HOUSEHOLD_MAP_STENCILS)).toBe(true);
  expect(BUILT_IN_HOUSEHOLD_MAP_STENCILS.map(({ prompts }) => prompts.length)).toEqual([
    8, 8, 8, 8,
  ]);
});

test('a firm writes its own stencils, each under a name of its own', () => {
  const library = testLibrary();
  const created = valueIn(library.createHouseholdMapStencil(STENCIL, ANN));
  expect(created).toMatchObject({ revision: 1, description: '', prompts: [{ category: '' }] });
  // In order: a name that differs only in case, no prompts, a field that only updates take, an
  // unknown field in a prompt, and two prompts with one id.
  for (const unfit of [
    { ...STENCIL, name: 'FARMER' },
    { ...STENCIL, name: 'Other', prompts: [] },
    { ...STENCIL, name: 'Other', expectedRevision: 1 },
    { ...STENCIL, name: 'Other', prompts: [{ label: 'a', answer: 'b' }] },
    {
      ...STENCIL,
      name: 'Other',
      prompts: [
        { id: 'a', label: 'a' },
        { id: 'a', label: 'b' },
      ],
    },
  ]) {
    expect(library.createHouseholdMapStencil(unfit, ANN)).toEqual(refused('invalid_input'));
  }
  // The existing prompt goes back with its id and the new one has none, so the first must come out
  // unchanged.
  const next = { ...STENCIL, prompts: [...created.prompts, { label: 'Who inherits it?' }] };
  const update = (expectedRevision: number) =>
    library.updateHouseholdMapStencil(created.id, { ...next, expectedRevision }, ANN);
  // The stencil is at revision 1, so 2 is refused and 1 accepted. That makes it revision 2, which
  // the deletion below expects.
  expect(update(2)).toEqual(refused('revision_conflict'));
  expect(valueIn(update(1)).prompts[0]).toEqual(created.prompts[0]);
  // Built-in stencils are not in the firm's list, so a deletion does not find them.
  expect(library.deleteHouseholdMapStencil('builtin-retiree', 1)).toEqual(refused('not_found'));
  expect(library.deleteHouseholdMapStencil(created.id, 2).ok).toBe(true);
  expect(library.listHouseholdMapStencils()).toEqual({ ok: true, value: [] });
});

test('a full list takes no more, and a damaged one is never written over', () => {
  const library = testLibrary();
  for (let index = 0; index < 32; index += 1) {
    valueIn(library.createHouseholdMapStencil({ ...STENCIL, name: `Farmer ${index}` }, ANN));
  }
  // An empty input would be invalid, but the full list is reported first.
  expect(library.createHouseholdMapStencil({}, ANN)).toEqual(refused('cap_reached'));

  const key = 'firm_household_map_stencils';
  const body = '{"bodyVersion":2,"stencils":[]}';
  // Puts a body with `bodyVersion` 2 in place of the list. A creation must refuse it and not start
  // over from an empty list.
  setMeta(library, key, library.sealCiphertext('meta', key, 'value', body));
  expect(library.createHouseholdMapStencil(STENCIL, ANN)).toEqual(refused('corrupted'));
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const start = (stencilId: string) =>
    library.createHouseholdMapStencilRun({ clientId: 'lee', stencilId }, ANN);
  // The id is not built in, so the damaged list has to be read, and its damage is reported instead
  // of `not_found`. The built-in stencil below is found without reading the list.
  expect(start('id-1')).toEqual(refused('corrupted'));
  expect(start('builtin-retiree').ok).toBe(true);
});

function startRun(library: LibraryStore) {
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const start = { clientId: 'lee', stencilId: 'builtin-retiree' };
  return valueIn(library.createHouseholdMapStencilRun(start, ANN));
}
const FOLLOW_UP = { nodeKey: 'stencil:re-rmd', title: 'Ask the custodian', note: 'By May' };

test('a run keeps the questions as they were, and what each answer was', () => {
  const library = testLibrary();
  const run = startRun(library);
  expect(run.promptSnapshot).toEqual(findBuiltInHouseholdMapStencil(run.stencilId)?.prompts);
  const answerPrompt = (expectedRevision: number, update: object) =>
    library.updateHouseholdMapStencilRunPrompt(
      run.id,
      { expectedRevision, promptId: 're-rmd', ...update },
      ANN,
    );
  expect(answerPrompt(1, { state: 'confirmed', note: 'In 2030' }).ok).toBe(true);
  // The second update has no note, so "In 2030" stays while the state goes back to `pending`.
  expect(valueIn(answerPrompt(2, { state: 'pending' })).promptStates[1]).toEqual({
    promptId: 're-rmd',
    state: 'pending',
    note: 'In 2030',
    actionId: null,
  });
  expect(answerPrompt(2, { state: 'confirmed' })).toEqual(refused('revision_conflict'));
  // The two updates have brought the run to revision 3, so the revision is right here and the
  // refusal comes from the action id, which no action has.
  expect(answerPrompt(3, { state: 'confirmed', actionId: 'none' })).toEqual(
    refused('invalid_input'),
  );
  // Refused because this run has no prompt with that id.
  expect(answerPrompt(3, { state: 'confirmed', promptId: 'bo-debt' })).toEqual(
    refused('invalid_input'),
  );
});

test('a follow-up is made with its link or not at all, and stays while a run remembers it', () => {
  const library = testLibrary();
  const run = startRun(library);
  const followUp = (revision: number) =>
    library.createHouseholdMapActionForStencilPrompt(run.id, 're-rmd', FOLLOW_UP, revision, ANN);
  expect(followUp(2)).toEqual(refused('revision_conflict'));
  // The refused call must not leave an action without a link.
  expect(library.listHouseholdMapActions('lee')).toEqual({ ok: true, value: [] });

  const { run: linked, action } = valueIn(followUp(1));
  expect(linked.promptStates[1]).toEqual({
    promptId: 're-rmd',
    state: 'follow_up',
    note: 'By May',
    actionId: action.id,
  });
  // Linking took the run from revision 1 to 2. Null removes the link from the prompt, but the
  // history of the run still names the action.
  const unlink = { expectedRevision: 2, promptId: 're-rmd', state: 'confirmed', actionId: null };
  expect(library.updateHouseholdMapStencilRunPrompt(run.id, unlink, ANN).ok).toBe(true);
  expect(library.deleteHouseholdMapAction(action.id)).toEqual(refused('invalid_state'));
  // Once the run is gone, nothing names the action any more and it can be deleted.
  expect(library.deleteHouseholdMapStencilRun(run.id).ok).toBe(true);
  expect(library.deleteHouseholdMapAction(action.id).ok).toBe(true);
});

test('a run comes back only with states that its history explains', () => {
  const library = testLibrary();
  const run = startRun(library);
  const [first, ...others] = run.promptStates;
  // Deleted first, so that the imports below are judged by their own content and not against a
  // stored copy.
  library.deleteHouseholdMapStencilRun(run.id);
  // In order: a state that no change in the history led to, prompt states out of order, and a
  // history that repeats its first entry to match revision 2.
  for (const forged of [
    { ...run, promptStates: [{ ...first, state: 'confirmed' }, ...others] },
    { ...run, promptStates: [...others, first] },
    { ...run, revision: 2, history: [...run.history, ...run.history] },
  ]) {
    expect(library.importHouseholdMapStencilRun(forged)).toBe('deliberatelySkipped');
  }
  // Unknown fields, on the run or in its history, do not stop an import. They are dropped, as the
  // load below equals the original run.
  const later = { ...run, colour: 'red', history: [{ ...run.history[0], device: 'tablet' }] };
  expect(library.importHouseholdMapStencilRun(later)).toBe('inserted');
  expect(library.loadHouseholdMapStencilRun(run.id)).toEqual({ ok: true, value: run });
});
