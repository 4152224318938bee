import { expect, test } from 'vitest';
import { LIBRARY_META_KEYS, metaValue, setMeta } from '../../sealedDatabase/libraryMeta.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { legacyCell } from '../testing/legacyCell.ts';
import { makeLegacy } from '../testing/legacyLibrary.ts';
import { libraryFile, TEST_KEY, testLibrary } from '../testing/testLibrary.ts';
import { PLAN_RECORD_TRIGGERS } from './librarySchema.ts';
import { LIBRARY_SCHEMA_VERSION } from './schemaMigration.ts';

const plan = (id: string, name = 'Plan') => JSON.stringify({ id, name, schemaVersion: 7 });

/**
 * The file of a library with a client, a plan with a draft, and an action, as an older version left
 * it.
 */
function legacyFile(version: number, change: (library: LibraryStore) => void = () => {}): string {
  const file = libraryFile();
  const library = testLibrary({ file });
  library.restoreClient({ id: 'miller', name: 'Miller' });
  library.savePlan({ json: plan('a', 'Old'), clientId: 'miller' });
  library.savePlan({ json: plan('a', 'New') });
  library.savePlanDraft('a', plan('a', 'Draft'));
  library.createHouseholdMapAction({ clientId: 'miller', nodeKey: 'person:1', title: 'Ask' }, null);
  makeLegacy(library, version);
  change(library);
  library.close();
  return file;
}

const contentOf = (library: LibraryStore) => ({
  clients: library.listClients(),
  plans: library.listPlans(),
  text: library.loadPlan('a'),
  draft: library.loadPlanDraft('a'),
  versions: library.exportPlanHistory('a'),
  actions: library.listHouseholdMapActions('miller'),
});

test('every cell is bound to its place, and the rules of plan records stand again', () => {
  const upgraded = testLibrary({ file: legacyFile(17) });
  expect(contentOf(upgraded)).toMatchObject({
    clients: [{ name: 'Miller' }],
    plans: [{ id: 'a', name: 'New' }],
    text: { value: plan('a', 'New') },
    draft: { value: plan('a', 'Draft') },
    versions: [{ json: plan('a', 'Old') }],
    actions: { value: [{ title: 'Ask' }] },
  });
  expect(metaValue(upgraded, LIBRARY_META_KEYS.schemaVersion)).toBe(String(LIBRARY_SCHEMA_VERSION));
  expect(upgraded.persistedMigrationSkippedRows()).toBe(0);
  const triggers = upgraded.rows<{ name: string }>(
    `SELECT name FROM sqlite_schema WHERE type = 'trigger' ORDER BY name`,
  );
  expect(triggers.map(({ name }) => name)).toEqual(Object.keys(PLAN_RECORD_TRIGGERS));
});

test('an older file gets the columns that came later', () => {
  const file = legacyFile(17, ({ db }) => db.exec('ALTER TABLE clients DROP COLUMN archived'));
  expect(testLibrary({ file }).listClients()).toMatchObject([{ name: 'Miller', archived: false }]);
});

test('another key changes nothing in an older file', () => {
  const file = legacyFile(17);
  expect(() => testLibrary({ file, key: TEST_KEY.with(0, 0) })).toThrow('not the key');
  expect(testLibrary({ file }).listClients()).toMatchObject([{ name: 'Miller' }]);
});

test('rows that cannot be taken along stay, and are counted once until an upgrade takes all', () => {
  const damage = legacyCell(TEST_KEY.with(0, 0), 'sealed with another key');
  const file = legacyFile(17, ({ stmt }) =>
    stmt('UPDATE plans SET meta = ?1, doc = ?1').run(damage),
  );
  const events: unknown[] = [];
  const logger = { log: (...event: unknown[]) => events.push(event) };
  const upgraded = testLibrary({ file, logger });
  expect(upgraded.persistedMigrationSkippedRows()).toBe(1);
  expect(events).toEqual([['library-migration-skipped-rows', { count: 1 }]]);
  expect(upgraded.row('SELECT doc FROM plans')).toEqual({ doc: new Uint8Array(damage) });
  expect(upgraded.listClients()).toMatchObject([{ name: 'Miller' }]);

  upgraded.stmt('DELETE FROM plans').run();
  setMeta(upgraded, LIBRARY_META_KEYS.schemaVersion, '17');
  upgraded.close();
  const again = testLibrary({ file });
  expect(again.persistedMigrationSkippedRows()).toBe(0);
  expect(again.listHouseholdMapActions('miller')).toMatchObject({ value: [{ title: 'Ask' }] });
});

test('in version 1, a plan takes the id that its text names, unless that is taken', () => {
  const upgraded = testLibrary({
    file: legacyFile(1, ({ stmt }) => {
      const add = (id: string, text: string) =>
        stmt(
          `INSERT INTO plans (id, client_id, meta, doc, created_at, updated_at)
          VALUES (?, 'miller', ?, ?, '', '')`,
        ).run(
          id,
          legacyCell(TEST_KEY, JSON.stringify({ name: id, schemaVersion: 1 })),
          legacyCell(TEST_KEY, text),
        );
      add('row-b', plan('b'));
      add('row-of-a', plan('a'));
      add('row-without', plan(' '));
      add('row-of-text', 'no JSON');
    }),
  });
  const texts = upgraded.listPlans().map(({ id, name }) => [id, name, upgraded.loadPlan(id)]);
  expect(Object.fromEntries(texts.map(([id, ...rest]) => [id, rest]))).toMatchObject({
    a: ['New', { value: plan('a', 'New') }],
    b: ['row-b', { value: plan('b') }],
    'row-of-a': ['row-of-a', { value: plan('a') }],
    'row-without': ['row-without', { value: plan(' ') }],
    'row-of-text': ['row-of-text', { value: 'no JSON' }],
  });
});

test('since version 9, checklists may share their adoption', () => {
  const file = legacyFile(8, ({ db, stmt }) => {
    db.exec('CREATE UNIQUE INDEX one_adoption ON tax_checklists (adoption_identity)');
    stmt(
      `INSERT INTO tax_checklists VALUES ('first', 'miller', 'a', 'adoption', ?, 'then', 'then')`,
    ).run(legacyCell(TEST_KEY, 'body'));
  });
  const upgraded = testLibrary({ file });
  const first = upgraded.row<{ body: Uint8Array }>('SELECT * FROM tax_checklists');
  expect(first).toMatchObject({ id: 'first', adoption_identity: 'adoption', created_at: 'then' });
  expect(upgraded.openCiphertext('tax_checklists', 'first', 'body', first?.body)).toBe('body');
  upgraded.db.exec(`INSERT INTO tax_checklists SELECT 'second', client_id, plan_id,
    adoption_identity, body, created_at, updated_at FROM tax_checklists`);
});
