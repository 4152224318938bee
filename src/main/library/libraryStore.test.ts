import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sampleIntake } from '#archive-parser/records/testing/sampleIntake.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { type LibraryStore, openLibraryStore } from './libraryStore.ts';
import { decidedIntakeSession, finalTextOf } from './testing/approvedIntake.ts';
import { withEachStatementFailing } from './testing/failingDatabase.ts';
import { makeLegacy } from './testing/legacyLibrary.ts';
import { TEST_KEY } from './testing/testLibrary.ts';

const plan = (name: string) => JSON.stringify({ ...samplePlan(), name });

function withLibrary<Result>(folder: string, work: (library: LibraryStore) => Result): Result {
  const library = openLibraryStore({
    file: join(folder, 'library.db'),
    key: TEST_KEY,
    now: () => new Date(0),
    newId: randomUUID,
  });
  try {
    return work(library);
  } finally {
    library.close();
  }
}

/**
 * A folder with a library of two clients, one of whom has a plan with a history, a baseline and an
 * intake.
 */
function libraryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'library-store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  withLibrary(folder, (library) => {
    for (const id of ['miller', 'smith']) library.restoreClient({ id, name: id });
    for (const name of ['First', 'Second']) {
      library.savePlan({ json: plan(name), clientId: 'miller' });
    }
    library.lockBaseline('plan', 'Locked', null);
    library.createHouseholdMapAction({ clientId: 'miller', nodeKey: 'a', title: 'Ask' }, null);
    decidedIntakeSession(library, sampleIntake('miller'));
  });
  return folder;
}

/** The content that a person would miss. Also checks that SQLite finds the file undamaged. */
function contentOf(folder: string): string {
  return withLibrary(folder, (library) => {
    expect(library.rows('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
    expect(library.rows('PRAGMA foreign_key_check')).toEqual([]);
    const actions = library.listHouseholdMapActions('miller');
    return JSON.stringify([
      library.listClients(),
      library.listPlans().map(({ id }) => library.loadPlan(id)),
      library.exportPlanHistory('plan'),
      library.exportBaselines().map(({ name, json }) => [name, json]),
      actions.ok && actions.value.map(({ title }) => title),
      library.listIntakeSessions().map(({ status, approvedPlanId }) => [status, approvedPlanId]),
      library.persistedMigrationSkippedRows(),
    ]);
  });
}

const WORKS: Readonly<Record<string, (library: LibraryStore) => void>> = {
  saving: (library) => library.savePlan({ json: plan('Third') }),
  'restoring a version': (library) => {
    const [version] = library.listPlanVersions('plan');
    library.restorePlanVersion('plan', version?.id ?? '');
  },
  'locking a baseline': (library) => library.lockBaseline('plan', 'Again', null),
  'approving an intake': (library) => {
    for (const session of library.listIntakeSessions()) {
      library.approveIntakeSession(session.id, finalTextOf(session));
    }
  },
  'deleting a plan': (library) => library.deletePlan('plan'),
  'deleting a client': (library) => library.deleteClient('miller'),
};

test.each(Object.entries(WORKS))(
  'a failure or a kill while %s leaves a whole library',
  (_, work) => {
    const folder = libraryFolder();
    const before = contentOf(folder);
    const states = new Set<string>();
    const failures = withEachStatementFailing(
      folder,
      (copy, failing) => withLibrary(copy, (library) => failing(() => work(library))),
      (copy) => states.add(contentOf(copy)),
    );
    withLibrary(folder, work);
    expect([...states].sort()).toEqual([...new Set([before, contentOf(folder)])].sort());
    expect(failures).toBeGreaterThan(10);
  },
);

test('a failure or a kill while a library is made or upgraded leaves one that opens', () => {
  const empty = mkdtempSync(join(tmpdir(), 'library-store-'));
  onTestFinished(() => rmSync(empty, { recursive: true }));
  const old = libraryFolder();
  const upgraded = contentOf(old);
  withLibrary(old, (library) => makeLegacy(library, 8));
  for (const [folder, content] of [
    [empty, JSON.stringify([[], [], [], [], [], [], 0])],
    [old, upgraded],
  ] as const) {
    withEachStatementFailing(
      folder,
      (copy, failing) => failing(() => withLibrary(copy, () => {})),
      (copy) => expect(contentOf(copy)).toBe(content),
    );
  }
});
