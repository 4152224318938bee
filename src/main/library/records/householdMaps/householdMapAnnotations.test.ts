/*
 * Tests the annotations of household maps through a whole test library: saving, listing, damage
 * and import. `open` gives each test a client `lee` with one annotation at revision 1 on the part
 * `acct:1`. The later steps of a test build on that revision, so their order matters.
 */
import { expect, test } from 'vitest';
import { testLibrary } from '../../testing/testLibrary.ts';

const ANN = 'ann@firm.test';
/**
 * The spaces around the note are deliberate: the first test expects them to be trimmed.
 */
const KNOWN = { clientId: 'lee', nodeKey: 'acct:1', status: 'confirmed', note: ' From the bank ' };
const CONFLICT = { ok: false, reason: 'revision_conflict' };

function open() {
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const created = library.upsertHouseholdMapAnnotation(KNOWN, ANN);
  if (!created.ok) throw new Error(created.reason);
  return { library, created: created.value };
}

test('a part of the map has one annotation, which each save replaces whole', () => {
  const { library, created } = open();
  expect(created).toMatchObject({ note: 'From the bank', revision: 1, planId: null });
  // Has no `note`, so the accepted save below must leave an empty one instead of keeping "From the
  // bank".
  const next = { clientId: 'lee', nodeKey: 'acct:1', status: 'requested', planId: 'plan' };
  // Without an expected revision, a save cannot replace an annotation that exists.
  expect(library.upsertHouseholdMapAnnotation(next, ANN)).toEqual(CONFLICT);
  expect(library.upsertHouseholdMapAnnotation({ ...next, expectedRevision: 2 }, ANN)).toEqual(
    CONFLICT,
  );
  expect(
    library.upsertHouseholdMapAnnotation({ ...next, expectedRevision: 1 }, null),
  ).toMatchObject({
    value: { id: created.id, note: '', planId: 'plan', revision: 2, actor: null },
  });

  // Nothing is noted on `person:1` yet, so a save that claims to have seen revision 1 conflicts,
  // and the same save without a revision creates the annotation.
  const elsewhere = { ...next, nodeKey: 'person:1' };
  expect(library.upsertHouseholdMapAnnotation({ ...elsewhere, expectedRevision: 1 }, ANN)).toEqual(
    CONFLICT,
  );
  expect(library.upsertHouseholdMapAnnotation(elsewhere, ANN).ok).toBe(true);
  // The annotation saved last comes first.
  expect(library.listHouseholdMapAnnotations('lee')).toMatchObject({
    value: [{ nodeKey: 'person:1' }, { nodeKey: 'acct:1' }],
  });
});

test('a damaged annotation stands in its list, and its part can be annotated again', () => {
  const { library, created } = open();
  const other = library.upsertHouseholdMapAnnotation({ ...KNOWN, nodeKey: 'acct:2' }, ANN);
  const otherId = other.ok ? other.value.id : '';
  // The cell of another annotation is undamaged, but cannot be decrypted in this row.
  library.db.exec(`UPDATE household_map_annotations
    SET body = (SELECT body FROM household_map_annotations WHERE id = '${otherId}')
    WHERE id = '${created.id}'`);
  expect(library.listHouseholdMapAnnotations('lee')).toMatchObject({
    value: [{ id: otherId }, { id: created.id, corrupted: true, status: 'unknown' }],
  });
  const corrupted = { ok: false, reason: 'corrupted' };
  expect(library.deleteHouseholdMapAnnotation(created.id)).toEqual(corrupted);
  // The damaged row still exists, but it does not count as the annotation of `acct:1`, so this
  // save creates a new one.
  expect(library.upsertHouseholdMapAnnotation(KNOWN, ANN)).toMatchObject({ ok: true });
});

test('an annotation that comes back is known, another one on its part is not taken', () => {
  const { library, created } = open();
  expect(library.importHouseholdMapAnnotation({ ...created, colour: 'red' })).toBe('identical');
  // The id is new, but `acct:1` already has a readable annotation.
  expect(library.importHouseholdMapAnnotation({ ...created, id: 'other' })).toBe('conflicts');
  expect(library.importHouseholdMapAnnotation({ ...created, note: 'Other' })).toBe(
    'deliberatelySkipped',
  );
  library.deleteHouseholdMapAnnotation(created.id);
  expect(library.importHouseholdMapAnnotation(created)).toBe('inserted');
  // The import keeps the id, revision and times of the record instead of setting new ones.
  expect(library.loadHouseholdMapAnnotation(created.id)).toEqual({ ok: true, value: created });
});
