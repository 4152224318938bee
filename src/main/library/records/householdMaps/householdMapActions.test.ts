import { expect, test } from 'vitest';
import { testLibrary } from '../../testing/testLibrary.ts';

const CLIENT = { id: 'miller', name: 'Miller' };

function withAction() {
  const library = testLibrary();
  library.restoreClient(CLIENT);
  const action = { clientId: 'miller', nodeKey: 'person:1', title: 'Ask for the deed' };
  const created = library.createHouseholdMapAction(action, 'ann@firm.test');
  if (!created.ok) throw new Error(created.reason);
  return { library, action, created: created.value };
}

test('actions are kept, changed, listed by their last change and deleted', () => {
  const { library, action, created } = withAction();
  const second = library.createHouseholdMapAction({ ...action, title: 'Call' }, null);
  const titles = () => {
    const list = library.listHouseholdMapActions('miller');
    return list.ok && list.value.map(({ title, status }) => `${title}: ${status}`);
  };
  expect(titles()).toEqual(['Call: open', 'Ask for the deed: open']);

  const done = { expectedRevision: 1, status: 'done' };
  expect(library.updateHouseholdMapAction(created.id, done, 'bob@firm.test')).toMatchObject({
    ok: true,
    value: { status: 'done', revision: 2, actor: 'bob@firm.test' },
  });
  expect(titles()).toEqual(['Ask for the deed: done', 'Call: open']);
  expect(library.updateHouseholdMapAction(created.id, done, null)).toEqual({
    ok: false,
    reason: 'revision_conflict',
  });

  expect(library.deleteHouseholdMapAction(created.id)).toEqual({ ok: true, value: null });
  expect(library.loadHouseholdMapAction(created.id)).toEqual({ ok: false, reason: 'not_found' });
  expect(titles()).toEqual(['Call: open']);
  expect(second).toMatchObject({ ok: true });
});

test('an archived client keeps its actions as they are', () => {
  const { library, action, created } = withAction();
  library.archiveClient('miller', true);
  const closed = { ok: false, reason: 'invalid_state' };
  expect(library.createHouseholdMapAction(action, null)).toEqual(closed);
  const change = { expectedRevision: 1, status: 'done' };
  expect(library.updateHouseholdMapAction(created.id, change, null)).toEqual(closed);
  expect(library.deleteHouseholdMapAction(created.id)).toEqual(closed);
  expect(library.loadHouseholdMapAction(created.id)).toEqual({ ok: true, value: created });
});

test('an action that comes back is known, another one under its id is not taken', () => {
  const { library, created } = withAction();
  const fresh = testLibrary();
  expect(fresh.importHouseholdMapAction(created)).toBe('deliberatelySkipped');
  fresh.restoreClient(CLIENT);
  expect(fresh.importHouseholdMapAction(created)).toBe('inserted');
  expect(fresh.listHouseholdMapActions('miller')).toEqual(
    library.listHouseholdMapActions('miller'),
  );
  expect(fresh.importHouseholdMapAction({ ...created, colour: 'red' })).toBe('identical');
  expect(fresh.importHouseholdMapAction({ ...created, nodeKey: 'person:2' })).toBe('conflicts');
  expect(fresh.importHouseholdMapAction({ ...created, revision: 7 })).toBe('deliberatelySkipped');
});
