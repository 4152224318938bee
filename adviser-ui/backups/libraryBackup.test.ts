import { expect, test, vi } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import type { LibraryStore } from '#main/library/libraryStore.ts';
import { testLibrary } from '#main/library/testing/testLibrary.ts';
import { serializeV2Backup } from '#planner-ui/plans/planBackup.ts';
import { backupAssemblyErrorMessage } from './backupErrors.ts';
import { assembleLibraryBackup } from './libraryBackup.ts';
import { RESTORE_FALLBACK_CLIENT_ID, restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText } from './restoreTexts.ts';

/** Gives the window this library, without the messages between them. */
function open(store: LibraryStore): LibraryStore {
  const methods: Record<string, unknown> = {
    ...store,
    getPlanSummary(id: string) {
      const value = store.getPlanSummary(id);
      return value ? { ok: true, value } : { ok: false, reason: 'not_found' };
    },
    importBaselines: (entries: readonly unknown[], clientIds: readonly string[]) =>
      store.importBaselines(entries, new Set(clientIds)),
  };
  const answersLater = (method: unknown) =>
    typeof method === 'function' ? async (...values: unknown[]) => method(...values) : method;
  const library = Object.fromEntries(
    Object.entries(methods).map(([name, method]) => [name, answersLater(method)]),
  );
  vi.stubGlobal('window', { desktop: { library } });
  return store;
}

/** Two households, one archived, with three plans, earlier versions and a baseline. */
function filledLibrary(): LibraryStore {
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee', notes: 'Calls at 4', tags: ['lake'] });
  library.restoreClient({ id: 'kim', name: 'Kim', archived: true });
  for (const [id, clientId] of [
    ['early', 'lee'],
    ['late', 'lee'],
    ['move', 'kim'],
  ]) {
    const plan = { ...createEmptyPlan({ name: `First ${id}` }), id };
    library.savePlan({ json: JSON.stringify(plan), clientId });
    library.savePlan({ json: JSON.stringify({ ...plan, name: `Now ${id}` }) });
  }
  expect(library.lockBaseline('early', 'Before the move', 'ann@firm.test').ok).toBe(true);
  return library;
}

/** All that a backup covers. When rows were written is no part of it. */
function contentOf(library: LibraryStore) {
  const plans = library.listPlans().toSorted((a, b) => (a.id < b.id ? -1 : 1));
  return {
    clients: library.listClients().map(({ createdAtIso, updatedAtIso, ...client }) => client),
    plans: plans.map(({ id, clientId, name }) => ({ id, clientId, name })),
    texts: plans.map(({ id }) => JSON.parse((library.loadPlan(id) as { value: string }).value)),
    versions: plans.map(({ id }) => library.exportPlanHistory(id)),
    baselines: library.exportBaselines(),
  };
}

test('brings the library back on an empty machine, and a second time changes nothing', async () => {
  const original = open(filledLibrary());
  const backup = await assembleLibraryBackup();
  expect(backup).toMatchObject({ clients: 2, plans: 3, unreadablePlans: 0, lacksVersions: false });

  const restored = open(testLibrary());
  const first = await restoreLibraryBackup(backup.text);
  if (!first.ok) throw new Error(first.reason);
  expect(libraryRestoredText(first.value, 'b.json')).toBe(
    'Restored 2 client(s) and 3 plan(s) with 3 saved version(s) and 1 locked baseline(s) from b.json.',
  );
  const content = contentOf(restored);
  expect(content).toEqual(contentOf(original));

  expect(await restoreLibraryBackup(backup.text)).toMatchObject({
    value: { clients: 2, plans: 3, versions: 0, baselines: { inserted: 0, duplicates: 1 } },
  });
  expect(contentOf(restored)).toEqual(content);
});

test('a plan that was changed since becomes what it was, and the change an earlier version', async () => {
  const library = open(filledLibrary());
  const { text } = await assembleLibraryBackup();
  const plan = JSON.parse((library.loadPlan('late') as { value: string }).value);
  library.savePlan({ json: JSON.stringify({ ...plan, name: 'Newer' }) });
  await restoreLibraryBackup(text);
  expect(library.getPlanSummary('late')?.name).toBe('Now late');
  expect(library.listPlanVersions('late').map(({ name }) => name)).toContain('Newer');
});

test('plans without a client of their own share one, however often they are restored', async () => {
  const library = open(testLibrary());
  const plans = ['Ann', 'Bob'].map((name) => createEmptyPlan({ name }));
  const text = serializeV2Backup(plans);
  expect(await restoreLibraryBackup(text)).toMatchObject({ value: { clients: 1, plans: 2 } });
  library.updateClient(RESTORE_FALLBACK_CLIENT_ID, { name: 'Mine' });
  expect(await restoreLibraryBackup(text)).toMatchObject({ value: { clients: 0, plans: 2 } });
  expect(library.listClients().map(({ name }) => name)).toEqual(['Mine']);
});

test('what cannot be read is counted, or stops the backup', async () => {
  const library = open(filledLibrary());
  const damage = (table: string, id: string) =>
    library.db.prepare(`UPDATE ${table} SET doc = x'00' WHERE id = ?`).run(id);
  damage('plans', 'move');
  const backup = await assembleLibraryBackup();
  expect(backup).toMatchObject({ plans: 2, unreadablePlans: 1 });
  expect(Object.keys(JSON.parse(backup.text).library.planAssignments)).not.toContain('move');

  damage('plan_baselines', library.listBaselines()[0]?.id ?? '');
  const failure = await assembleLibraryBackup().catch(backupAssemblyErrorMessage);
  expect(failure).toMatch(/locked baselines are never silently omitted\.$/);
});

test('a library that is too large loses its earlier versions first, then the backup', async () => {
  const library = open(testLibrary());
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const save = (id: string) => {
    // Letters of three bytes: what counts is the size of the file.
    const notes = '長'.repeat(600_000);
    const plan = { ...createEmptyPlan(), id, notes };
    library.savePlan({ json: JSON.stringify(plan), clientId: 'lee' });
  };
  for (const id of ['a', 'b', 'c']) for (const _ of 'two') save(id);
  const backup = await assembleLibraryBackup();
  expect(backup).toMatchObject({ plans: 3, lacksVersions: true });
  expect(backup.fullness).toBeGreaterThan(0.5);
  for (const id of ['d', 'e', 'f']) save(id);
  const failure = await assembleLibraryBackup().catch(backupAssemblyErrorMessage);
  expect(failure).toMatch(/no incomplete backup was written\.$/);
});

test.each([
  ['complete_backup_use_settings', 'PK\x03\x04'],
  ['no_valid_plans', serializeV2Backup([])],
  ['records_evidence_omitted', withLibrary('text')],
  [
    'records_evidence_omitted',
    withLibrary({ clients: [{ id: 'a', name: 'A' }], planRecords: [{}] }),
  ],
])('refuses with %s before anything is written', async (reason, text) => {
  const library = open(testLibrary());
  expect(await restoreLibraryBackup(text)).toEqual({ ok: false, reason });
  expect(library.listClients()).toEqual([]);
});

function withLibrary(library: unknown): string {
  return JSON.stringify({ ...JSON.parse(serializeV2Backup([createEmptyPlan()])), library });
}
