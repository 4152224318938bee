/*
 * Checks which of a client's plans is chosen as the newest, and what a scan is told if that plan
 * cannot be read. The tests save plans through a test library and look at the choice from outside,
 * by `loadPlanSnapshotForScan`. Damage is done directly in the database, since saving would write
 * sound cells.
 */
import { expect, test } from 'vitest';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const EARLY = '2020-01-01T00:00:00.000Z';
const LATE = '2025-01-01T00:00:00.000Z';

/**
 * A client with these plans, saved in this order. The values are the times that the plans' texts
 * contain.
 */
function clientWith(plans: Readonly<Record<string, string | undefined>>) {
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee' });
  // String keys such as these keep their order of insertion, so the order in the literal is the
  // order of saving.
  for (const [id, updatedAtIso] of Object.entries(plans)) {
    // `JSON.stringify` leaves out a key whose value is undefined, so such a plan's text has no
    // time at all.
    const json = JSON.stringify({ id, name: id, schemaVersion: 7, updatedAtIso });
    library.savePlan({ json, clientId: 'lee' });
  }
  return library;
}

// In the fourth case the ids alone would favour `a`, since the smaller id wins the last tie. That
// `b` is expected shows that the row's own time is compared before the id.
test.each([
  ['the one that says it was changed last', { a: EARLY, b: LATE, c: EARLY }, 'b'],
  ['one with a time before any without, however new that is', { a: EARLY, b: undefined }, 'a'],
  ['one with a time in UTC before others', { a: EARLY, b: '2025-01-01' }, 'a'],
  ['of equal ones the one that was saved last', { a: LATE, b: LATE }, 'b'],
  ['without any time the one that was saved last', { b: undefined, a: undefined }, 'a'],
])('the newest plan is %s', (_, plans, newest) => {
  const snapshot = clientWith(plans).loadPlanSnapshotForScan('lee');
  expect(snapshot).toMatchObject({ ok: true, value: { planId: newest, schemaVersion: 7 } });
});

test('a plan is given as it is stored, and anew once it was saved again', () => {
  const library = clientWith({ a: EARLY });
  const document = JSON.stringify({ id: 'a', name: 'New', schemaVersion: 6, updatedAtIso: LATE });
  // This first load lets the library remember facts about the old text. Without it, the test could
  // not notice outdated facts after the second save.
  library.loadPlanSnapshotForScan('lee');
  library.savePlan({ json: document });
  expect(library.loadPlanSnapshotForScan('lee')).toEqual({
    ok: true,
    value: {
      planId: 'a',
      document,
      schemaVersion: 6,
      updatedAtIso: LATE,
      sha256: sha256Prefixed(document),
    },
  });
});

test('an unreadable plan is told of only where no other tells its time', () => {
  const library = clientWith({ a: undefined, b: LATE });
  const damage = (column: 'doc' | 'meta', id: string) =>
    library.db.exec(`UPDATE plans SET ${column} = x'00' WHERE id = '${id}'`);
  damage('doc', 'a');
  // The damaged plan has no readable time, so the stamped plan `b` comes before it and the damage
  // stays unmentioned.
  expect(library.loadPlanSnapshotForScan('lee')).toMatchObject({ value: { planId: 'b' } });
  library.deletePlan('b');
  const refusal = { ok: false, reason: 'corrupted' };
  // No time can be read from the text of `a`, so the anchor has the time of its row instead.
  const anchor = { planId: 'a', updatedAtIso: expect.stringMatching(/^2026/) };
  expect(library.loadPlanSnapshotForScan('lee')).toEqual({
    ...refusal,
    anchor: { ...anchor, schemaVersion: 7 },
  });
  // The version 7 above came from the metadata. Once that is damaged too, the version falls back
  // to 0.
  damage('meta', 'a');
  expect(library.loadPlanSnapshotForScan('lee')).toEqual({
    ...refusal,
    anchor: { ...anchor, schemaVersion: 0 },
  });
  library.deletePlan('a');
  expect(library.loadPlanSnapshotForScan('lee')).toEqual({ ok: false, reason: 'not_found' });
});
