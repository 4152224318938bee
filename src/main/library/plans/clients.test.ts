import { expect, test } from 'vitest';
import type { LibraryStore } from '../libraryStore.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });

test('a client is made, changed, archived and deleted', () => {
  const library = testLibrary();
  const created = library.createClient({ name: ' Miller ', tags: ['a', ' b'] });
  const id = 'id-1';
  expect(created).toEqual({
    ok: true,
    value: {
      id,
      name: 'Miller',
      notes: '',
      tags: ['a', ' b'],
      archived: false,
      createdAtIso: '2026-01-01T12:00:01.000Z',
      updatedAtIso: '2026-01-01T12:00:01.000Z',
    },
  });
  expect(library.updateClient(id, { notes: 'Calls on Mondays' })).toMatchObject({
    ok: true,
    value: { name: 'Miller', notes: 'Calls on Mondays', tags: ['a', ' b'] },
  });
  expect(library.updateClient(id, { tags: [] })).toMatchObject({ value: { tags: [] } });
  expect(library.archiveClient(id, true)).toMatchObject({
    ok: true,
    value: { archived: true, notes: 'Calls on Mondays', createdAtIso: '2026-01-01T12:00:01.000Z' },
  });
  expect(library.deleteClient(id)).toEqual({ ok: true, value: null });
  expect(library.deleteClient(id)).toEqual(refusal('not_found'));
  expect(library.archiveClient(id, true)).toEqual(refusal('not_found'));
  expect(library.updateClient(id, {})).toEqual(refusal('not_found'));
});

test('a name has to be there, and short enough to be typed when the client goes', () => {
  const library = testLibrary();
  const longName = 'x'.repeat(121);
  for (const name of ['  ', longName]) {
    expect(library.createClient({ name })).toEqual(refusal('invalid_input'));
  }
  expect(library.restoreClient({ id: 'a', name: longName })).toMatchObject({ ok: true });
  expect(library.updateClient('a', { name: longName, notes: 'x' })).toMatchObject({ ok: true });
  expect(library.updateClient('a', { name: `${longName}x` })).toEqual(refusal('invalid_input'));
  expect(library.updateClient('a', { name: 'Miller' })).toMatchObject({ ok: true });
});

test('a client that comes back replaces its record, but not its past', () => {
  const library = testLibrary();
  library.restoreClient({ id: 'a', name: 'Miller', archived: true });
  const again = library.restoreClient({ id: 'a', name: 'Miller-Smith', archived: 'true' });
  expect(again).toMatchObject({ ok: true, value: { name: 'Miller-Smith', archived: false } });
  expect(library.listClients()).toMatchObject([{ createdAtIso: '2026-01-01T12:00:01.000Z' }]);
  library.restoreClient({ id: 'a', name: 'Unreadable client' });
  expect(library.listClients()).toMatchObject([{ name: 'Miller-Smith' }]);
});

test('a damaged client is listed as such, and can be archived but not changed', () => {
  const library = testLibrary();
  library.restoreClient({ id: 'a', name: 'Miller' });
  library.restoreClient({ id: 'b', name: 'Smith' });
  library.db.exec(`UPDATE clients SET meta = (SELECT meta FROM clients WHERE id = 'b')`);
  expect(library.listClients()).toMatchObject([
    { id: 'a', name: 'Unreadable client', corrupted: true },
    { id: 'b', name: 'Smith' },
  ]);
  expect(() => library.updateClient('a', {})).toThrow('authentication failed');
  expect(library.archiveClient('a', true)).toMatchObject({ value: { archived: true } });
});

test('a client takes along all that is kept of it, and nothing of others', () => {
  const library = testLibrary();
  for (const clientId of ['miller', 'smith']) {
    library.restoreClient({ id: clientId, name: clientId });
    const plan = { id: `plan-${clientId}`, name: 'Plan', schemaVersion: 7 };
    for (const name of ['Old', 'New']) {
      library.savePlan({ json: JSON.stringify({ ...plan, name }), clientId });
    }
    library.savePlanDraft(plan.id, JSON.stringify(plan));
    library.createHouseholdMapAction({ clientId, nodeKey: 'person:1', title: 'Ask' }, null);
    addRecordsOf(library, clientId);
  }
  const countsBefore = countRows(library);
  library.archiveClient('miller', true);
  expect(library.deleteArchivedClients()).toEqual({ ok: true, value: { deleted: 1 } });
  expect(library.deleteArchivedClients()).toEqual({ ok: true, value: { deleted: 0 } });
  for (const [table, before] of Object.entries(countsBefore)) {
    const now = countRows(library)[table];
    expect([table, now]).toEqual([table, table === 'meta' ? (before as number) - 1 : 1]);
  }
  expect(library.listPlans()).toMatchObject([{ id: 'plan-smith' }]);
});

/** Adds one row each to the annual reviews, tax checklists and plan records. */
function addRecordsOf({ db }: LibraryStore, clientId: string): void {
  db.exec(`
    INSERT INTO annual_reviews VALUES ('${clientId}', '${clientId}', '', '', x'00');
    INSERT INTO tax_checklists VALUES ('${clientId}', '${clientId}', '', '', x'00', '', '');
    INSERT INTO plan_records (id, client_id, source_plan_id, body, lifecycle, created_at, updated_at)
      VALUES ('${clientId}', '${clientId}', '', x'00', x'00', '', '');`);
}

function countRows({ rows, row }: LibraryStore): Record<string, number> {
  const tables = rows<{ name: string }>(`SELECT name FROM sqlite_schema WHERE type = 'table'`);
  const counts = tables.map(({ name }) => {
    const count = row<{ count: number }>(`SELECT count(*) AS count FROM ${name}`)?.count ?? 0;
    return [name, count] as const;
  });
  return Object.fromEntries(counts.filter(([, count]) => count > 0));
}
