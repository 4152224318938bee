import { expect, test } from 'vitest';
import type { LibraryStore } from '../libraryStore.ts';
import { libraryFile, TEST_KEY, testLibrary } from '../testing/testLibrary.ts';

/** A library with the actions id-1 to id-4 of one client. */
function fourActions(file = libraryFile()) {
  const library = testLibrary({ file });
  for (const id of ['miller', 'smith']) library.restoreClient({ id, name: id });
  for (const title of ['1', '2', '3', '4']) {
    library.createHouseholdMapAction({ clientId: 'miller', nodeKey: 'person:1', title }, null);
  }
  return library;
}

function listed(library: LibraryStore): unknown {
  const list = library.listHouseholdMapActions('miller');
  return (
    list.ok && list.value.map(({ id, title, corrupted }) => (corrupted ? `${id}: damaged` : title))
  );
}

const stranger = () => {
  const library = testLibrary({ key: TEST_KEY.with(0, 0) });
  return library.sealCiphertext('household_map_actions', 'id-2', 'body', '{}');
};

test.each<[string, (library: LibraryStore) => void, string]>([
  [
    'forged',
    ({ stmt }) =>
      stmt(`UPDATE household_map_actions SET body = ? WHERE id = 'id-2'`).run(new Uint8Array(99)),
    'id-2',
  ],
  [
    'truncated',
    ({ db }) =>
      db.exec(`UPDATE household_map_actions SET body = substr(body, 1, 99) WHERE id = 'id-2'`),
    'id-2',
  ],
  [
    'a text',
    ({ db }) => db.exec(`UPDATE household_map_actions SET body = 'text' WHERE id = 'id-2'`),
    'id-2',
  ],
  [
    'of another row',
    ({ db }) =>
      db.exec(
        `UPDATE household_map_actions SET body = (SELECT body FROM household_map_actions WHERE id = 'id-1') WHERE id = 'id-2'`,
      ),
    'id-2',
  ],
  [
    'of another library',
    ({ stmt }) =>
      stmt(`UPDATE household_map_actions SET body = ? WHERE id = 'id-2'`).run(stranger()),
    'id-2',
  ],
  [
    'of no action',
    ({ stmt, sealCiphertext }) =>
      stmt(`UPDATE household_map_actions SET body = ? WHERE id = 'id-2'`).run(
        sealCiphertext('household_map_actions', 'id-2', 'body', '{}'),
      ),
    'id-2',
  ],
  [
    'in a row with another id',
    ({ db }) => db.exec(`UPDATE household_map_actions SET id = 'moved' WHERE id = 'id-2'`),
    'moved',
  ],
  [
    'in a row with another time',
    ({ db }) => db.exec(`UPDATE household_map_actions SET created_at = '2020' WHERE id = 'id-2'`),
    'id-2',
  ],
])('a record whose cell is %s is refused by name, and the others stay', (_, damage, id) => {
  const file = libraryFile();
  const library = fourActions(file);
  damage(library);
  expect(listed(library)).toEqual(['4', '3', `${id}: damaged`, '1']);
  const corrupted = { ok: false, reason: 'corrupted' };
  expect(library.loadHouseholdMapAction(id)).toEqual(corrupted);
  expect(
    library.updateHouseholdMapAction(id, { expectedRevision: 1, status: 'done' }, null),
  ).toEqual(corrupted);
  expect(library.deleteHouseholdMapAction(id)).toEqual(corrupted);
  expect(library.loadHouseholdMapAction('id-1')).toMatchObject({ ok: true });
});

test('a record that was given to another client is refused there', () => {
  const library = fourActions();
  library.db.exec(`UPDATE household_map_actions SET client_id = 'smith' WHERE id = 'id-2'`);
  expect(listed(library)).toEqual(['4', '3', '1']);
  expect(library.listHouseholdMapActions('smith')).toMatchObject({ value: [{ corrupted: true }] });
});

test('a list shows what is stored, though it remembers what it has read', () => {
  const file = libraryFile();
  const library = fourActions(file);
  const reader = testLibrary({ file, readOnly: true });
  const done = { expectedRevision: 1, detail: 'done' };
  const details = (store: LibraryStore) => {
    const list = store.listHouseholdMapActions('miller');
    return list.ok && list.value.map(({ detail }) => detail);
  };
  const untouched = ['', '', '', ''];
  expect([details(library), details(reader)]).toEqual([untouched, untouched]);
  const undone = () =>
    library.transact(() => {
      library.updateHouseholdMapAction('id-1', done, null);
      expect(details(library)).toEqual(['done', '', '', '']);
      throw new Error('undone');
    });
  expect(undone).toThrow('undone');
  expect(details(library)).toEqual(untouched);
  library.updateHouseholdMapAction('id-1', done, null);
  expect([details(library), details(reader)]).toEqual([
    ['done', '', '', ''],
    ['done', '', '', ''],
  ]);
});

test('records of equal times are listed with the last one first', () => {
  const library = testLibrary({ now: () => new Date(0) });
  library.restoreClient({ id: 'miller', name: 'Miller' });
  for (const title of ['1', '2', '3']) {
    library.createHouseholdMapAction({ clientId: 'miller', nodeKey: 'a', title }, null);
  }
  expect(listed(library)).toEqual(['3', '2', '1']);
});

test('nothing is written over when no id is free', () => {
  const stuck = testLibrary({ newId: () => 'same' });
  stuck.restoreClient({ id: 'miller', name: 'Miller' });
  const action = { clientId: 'miller', nodeKey: 'a', title: 'Ask' };
  expect(stuck.createHouseholdMapAction(action, null)).toMatchObject({ ok: true });
  expect(stuck.createHouseholdMapAction(action, null)).toEqual({
    ok: false,
    reason: 'storage_error',
  });
});
