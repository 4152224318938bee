import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { createStoreWriteExclusion } from '../../waiting/writeExclusion.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { libraryFile, testLibrary } from '../testing/testLibrary.ts';

const RATE = { question: 'fnv1a64:0123456789abcdef', rate: 0.875, pathCount: 1_000 };

function withPlans(library: LibraryStore): LibraryStore {
  for (const id of ['miller', 'smith']) {
    library.restoreClient({ id, name: id });
    library.savePlan({
      json: JSON.stringify({ id, name: 'Plan', schemaVersion: 7 }),
      clientId: id,
    });
    library.keepPlanRate(id, RATE);
  }
  return library;
}

test('a rate outlives the program, sealed, and counts as no change', () => {
  const file = libraryFile();
  const library = withPlans(testLibrary({ file }));
  const before = [library.getWriteGeneration(), library.getPlanSummary('miller')];
  expect(library.keepPlanRate('miller', { ...RATE, rate: 0.5 })).toEqual({ ok: true, value: null });
  expect([library.getWriteGeneration(), library.getPlanSummary('miller')]).toEqual(before);
  library.close();
  expect(readFileSync(file).includes(RATE.question)).toBe(false);
  expect(testLibrary({ file }).loadPlanRate('miller')).toEqual({ ...RATE, rate: 0.5 });
});

test('a rate goes with its plan, and with the client', () => {
  const library = withPlans(testLibrary());
  library.deletePlan('miller');
  library.deleteClient('smith');
  expect(library.rows(`SELECT key FROM meta WHERE key LIKE 'rate:%'`)).toEqual([]);
  expect(library.keepPlanRate('miller', RATE)).toEqual({ ok: false, reason: 'not_found' });
});

test('what is no rate is not kept, and a damaged one is worked out again', () => {
  const library = withPlans(testLibrary());
  for (const input of [null, { ...RATE, rate: 87.5 }, { ...RATE, question: 1 }]) {
    expect(library.keepPlanRate('miller', input)).toEqual({ ok: false, reason: 'invalid_input' });
  }
  library.db.exec(`UPDATE meta SET value = x'00' WHERE key = 'rate:miller'`);
  expect(library.loadPlanRate('miller')).toBeNull();
});

test('nothing is kept in a library that is being replaced', async () => {
  const writeExclusion = createStoreWriteExclusion();
  const library = withPlans(testLibrary({ writeExclusion }));
  const release = await writeExclusion.acquire();
  expect(() => library.keepPlanRate('miller', RATE)).toThrow('library_busy_restore');
  release();
});
