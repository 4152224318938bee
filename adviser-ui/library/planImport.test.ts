import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { NOTHING_IMPORTED, resolveConflict, summarizeImport } from './planImport.ts';

test.each([
  [{}, 'Nothing to import from a.json.'],
  [{ imported: 1 }, 'Imported 1 plan from a.json.'],
  [
    { imported: 3, replaced: 1, skipped: 2 },
    'Imported 3 plans, replaced 1, skipped 2 from a.json.',
  ],
  [
    { keptBoth: 2, refusals: ['not_found', 'not_found'] },
    'Kept both for 2, could not store 2 (not_found) from a.json.',
  ],
])('sums %o up', (counts, sentence) => {
  expect(summarizeImport({ ...NOTHING_IMPORTED, ...counts }, 'a.json')).toBe(sentence);
});

test('a copy says in its name that it is one, however long that is', () => {
  const incoming = createEmptyPlan({ name: 'x'.repeat(120) });
  const existing = { id: incoming.id, clientId: 'lee', name: '', schemaVersion: 1 };
  const conflict = { incoming, existing: { ...existing, createdAtIso: '', updatedAtIso: '' } };
  const copy = resolveConflict(conflict, 'keep-both', 'fresh')?.plan;
  expect(copy?.id).toBe('fresh');
  expect(copy?.name).toMatch(/^x{109} \(imported\)$/);
  expect(resolveConflict(conflict, 'replace', 'fresh')?.plan).toBe(incoming);
});
