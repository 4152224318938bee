/*
 * Runs `writePrompts` against the library in memory, with a run that is already out of date, and
 * checks that only the first change is lost.
 */
import { expect, test, vi } from 'vitest';
import { refuse } from '#archive-parser/records/answers.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryHouseholdMaps } from './testing/memoryHouseholdMaps.ts';
import { writePrompts } from './writePrompts.ts';

test('what somebody else has changed meanwhile stays, and stops only the change that met it', async () => {
  const { api, runs } = new MemoryHouseholdMaps();
  const started = await api.createHouseholdMapStencilRun({
    clientId: 'lee',
    stencilId: 'builtin-retiree',
  });
  if (!started.ok) throw new Error('No such stencil');
  const run = started.value;
  const [first, second, third] = run.promptStates.map(({ promptId }) => promptId) as [
    string,
    string,
    string,
  ];
  // This update raises the stored revision, while `run` keeps the old one. The first change below
  // is therefore refused.
  const elsewhere = { promptId: second, state: 'not_applicable', expectedRevision: 1 } as const;
  await api.updateHouseholdMapStencilRunPrompt(run.id, elsewhere);

  const onWritten = vi.fn();
  const written = await writePrompts(
    run,
    [
      { promptId: first, note: 'Met the change' },
      { promptId: second, note: 'At 70' },
      { promptId: third, state: 'confirmed', note: '' },
    ],
    { library: api as unknown as LibraryApi, reload: async () => [...runs.values()], onWritten },
  );
  // The conflict is returned although the later changes succeeded. The second change names no
  // state, so it takes `not_applicable` from the reloaded run, not `pending` from `run`.
  expect(written).toEqual(refuse('revision_conflict'));
  expect(runs.get(run.id)?.promptStates.slice(0, 3)).toMatchObject([
    { state: 'pending', note: '' },
    { state: 'not_applicable', note: 'At 70' },
    { state: 'confirmed' },
  ]);
  // Called for the two stored changes, not for the refused one.
  expect(onWritten).toHaveBeenCalledTimes(2);
});
