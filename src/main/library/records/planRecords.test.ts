/*
 * Checks how plan records are stored, listed, changed, purged and refused, through the public
 * methods of a test library. The sample records build on `first`, and most refusal tests compare
 * the stored state before and after, since a refused change must leave nothing behind. To imitate
 * damage, some tests open the same database file over a second connection and overwrite single
 * cells. This needs a library made from a known file, and the triggers that protect the cells have
 * to be dropped first.
 */
import { DatabaseSync } from 'node:sqlite';
import { describe, expect, it, test } from 'vitest';
import { nextPlanRecordLifecycle } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  PlanRecordBody,
  PlanRecordHistoryEntry,
  PlanRecordLifecycle,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { MAX_PLAN_RECORD_HISTORY } from '#archive-parser/records/recordLimits.ts';
import {
  ANN,
  sampleBody,
  sampleLifecycle,
  sampleSuccessor,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { rowOf } from '../database/recordTable.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { libraryFile, testLibrary } from '../testing/testLibrary.ts';

const refused = (reason: string) => ({ ok: false, reason });
/**
 * Serves as the history entry for a submission, and as raw material for the histories that must be
 * refused.
 */
const entry: PlanRecordHistoryEntry = { kind: 'submitted', actor: ANN, atIso: '2026-02-01' };
const first = sampleBody();

/**
 * Pass `file` if the test opens the database a second time. Both clients are needed because a
 * record of a missing client is refused.
 */
function withClients(file = libraryFile()): LibraryStore {
  const library = testLibrary({ file });
  for (const id of ['lee', 'kim']) library.restoreClient({ id, name: id });
  return library;
}

/**
 * Derives the lifecycle that follows `lifecycle` after a submission, so that its revision and
 * history continue the given one. The casts skip the type checks; the result is not tested for a
 * refusal here.
 */
function submitted(lifecycle: PlanRecordLifecycle): PlanRecordLifecycle {
  const submission = { status: 'pending-approval', submitted: { by: ANN, atIso: '2026-02-01' } };
  return nextPlanRecordLifecycle(lifecycle, entry, submission as never) as PlanRecordLifecycle;
}

test('records are kept, listed without their long texts, and discarded while they are drafts', () => {
  const library = withClients();
  const second = sampleSuccessor('second', first);
  // `first` has to be stored before `second`, which names it as its predecessor.
  const stored = library.insertPlanRecord(first, sampleLifecycle(first, 'approved'));
  library.insertPlanRecord(second, sampleLifecycle(second));
  // Inserting answers with the same record that loading returns later, times included.
  expect(library.loadPlanRecord('first')).toEqual(stored);
  expect(stored).toMatchObject({ value: { kind: 'live', clientId: 'lee', body: first } });

  const listed = library.listPlanRecords({ clientId: 'lee' });
  expect(listed.map(({ id }) => id)).toEqual(['second', 'first']);
  // A listing leaves out the long JSON texts by their keys, while short fields such as the
  // rationale and the results remain, as checked next.
  expect(JSON.stringify(listed)).not.toMatch(/"(json|canonicalInputJson|patchJson)"/);
  expect(listed[0]).toMatchObject({
    predecessorRecordId: 'first',
    body: { payload: { rationale: first.payload.rationale, results: { endYear: 2060 } } },
  });
  const idsOf = (filter: object) => library.listPlanRecords(filter).map(({ id }) => id);
  // A null predecessor is a filter of its own and finds records built on nothing. Leaving the key
  // out, as in the other calls, does not filter by predecessor.
  expect(idsOf({ predecessorRecordId: null })).toEqual(['first']);
  expect(idsOf({ sourcePlanId: 'plan', predecessorRecordId: 'first' })).toEqual(['second']);
  expect(idsOf({ clientId: 'kim' })).toEqual([]);

  // `first` is approved and the revision 9 is wrong as well. The answer shows that the status is
  // checked before the revision.
  expect(library.discardPlanRecordDraft('first', 9)).toEqual(refused('invalid_state'));
  expect(library.discardPlanRecordDraft('second', 2)).toEqual(refused('revision_conflict'));
  expect(library.discardPlanRecordDraft('second', 1)).toMatchObject({ ok: true });
  // The draft is really gone after the discard, so a second attempt finds no record.
  expect(library.discardPlanRecordDraft('second', 1)).toEqual(refused('not_found'));
  expect(idsOf({})).toEqual(['first']);
});

describe('a new record', () => {
  const second = sampleSuccessor('second', first);
  // Pairs a body with a lifecycle made for it, so that a case fails for the reason it names and
  // not for a mismatch of the two.
  const draft = (body: PlanRecordBody) => [body, sampleLifecycle(body)] as const;
  // A record of kim for a plan that is saved below as belonging to lee.
  const strangers = sampleBody({ recordId: 'new', clientId: 'kim', sourcePlanId: 'of-lee' });
  // Names `first` as predecessor but carries the hash of `second`, so the id exists and the
  // content does not agree.
  const claimed = sampleSuccessor('new', { ...first, payloadSha256: second.payloadSha256 });
  // Its predecessor has the id `first` and the client kim, whereas the stored `first` belongs to
  // lee.
  const elsewhere = sampleSuccessor('new', sampleBody({ clientId: 'kim' }));

  // Each case holds the two arguments for the insertion and the expected reason. The last passes
  // null as lifecycle, to show that malformed documents are refused and do not throw.
  it.each<[string, readonly [unknown, unknown], string]>([
    ['of nobody', draft(sampleBody({ recordId: 'new', clientId: 'nobody' })), 'not_found'],
    ['under a taken id', draft(sampleBody({ rationale: 'Other' })), 'conflict'],
    ['built on nothing', draft(sampleSuccessor('new', second)), 'not_found'],
    ['built on another record than it says', draft(claimed), 'invalid_input'],
    ["built on another client's record", draft(elsewhere), 'invalid_input'],
    ["of another client's plan", draft(strangers), 'invalid_input'],
    ["with another record's lifecycle", [second, sampleLifecycle(first)], 'invalid_input'],
    ['that proves nothing', [{ ...second, payloadSha256: '' }, null], 'invalid_input'],
  ])('%s is refused', (_what, documents, reason) => {
    const library = withClients();
    const plan = { ...createEmptyPlan(), id: 'of-lee' };
    // Without this saved plan, the case about another client's plan would have no owner to
    // conflict with.
    library.savePlan({ json: JSON.stringify(plan), clientId: 'lee' });
    library.insertPlanRecord(...draft(first));
    const before = library.exportPlanRecords();
    expect(library.insertPlanRecord(...documents)).toEqual(refused(reason));
    // The export must be the same as before, which shows that the refusal wrote no record.
    expect(library.exportPlanRecords()).toEqual(before);
  });

  it('may be built on one that is missing if it was imported, but not inside other work', () => {
    const library = withClients();
    // `first` is deliberately not stored here. Only the trust `imported-unverified` lets a record
    // name a predecessor that is missing.
    const imported = { ...sampleLifecycle(second), trust: 'imported-unverified' };
    const insert = () => library.insertPlanRecord(second, imported);
    // SQLite ignores a change of `foreign_keys` within a transaction, so the insertion throws
    // instead of failing later on the missing row.
    expect(() => library.transact(insert)).toThrow('must not relax foreign keys');
    expect(insert()).toMatchObject({ value: { predecessorRecordId: 'first' } });
    // Foreign keys are switched off just for the insertion and must be enforced again afterwards.
    expect(library.row('PRAGMA foreign_keys')).toEqual({ foreign_keys: 1 });
  });
});

describe('a stored record', () => {
  const second = sampleSuccessor('second', first);
  // Differs from `second` in record, client and plan, which makes its cells and names useful for
  // every kind of mix-up below.
  const other = sampleBody({ recordId: 'other', clientId: 'kim', sourcePlanId: 'plan-2' });
  // Seals a document for the very place of `second`, so it decrypts without complaint. What must
  // catch it is the parser or the comparison with the row and the other cell.
  const reseal = (column: string, document: object) => (library: LibraryStore) => {
    const text = JSON.stringify(document);
    return [column, library.sealCiphertext('plan_records', 'second', column, text)] as const;
  };
  // Returns the encrypted bytes as they lie in the row, without opening them.
  const cellOf = (library: LibraryStore, id: string, column: 'body' | 'lifecycle') =>
    rowOf(library, 'plan_records', id)?.[column] as Uint8Array;
  // Moves a sealed cell unchanged to a place it was not sealed for: another record, or another
  // column of the same one.
  const copy =
    (column: string, from: 'body' | 'lifecycle', id: string) => (library: LibraryStore) =>
      [column, cellOf(library, id, from)] as const;
  // Changes a plain column and leaves both sealed cells intact, so only the comparison with the
  // row can notice it.
  const rebind = (column: string, value: string) => () => [column, value] as const;

  // The cases go from bytes that cannot be decrypted, through documents sealed correctly but wrong
  // in content, to plain columns that contradict the cells. Each gives the column of `second` to
  // overwrite and its new value.
  it.each<[string, (library: LibraryStore) => readonly [string, Uint8Array | string]]>([
    ['a truncated body', (library) => ['body', cellOf(library, 'second', 'body').slice(0, -1)]],
    ["another record's body", copy('body', 'body', 'first')],
    ["another client's body", copy('body', 'body', 'other')],
    ["another record's lifecycle", copy('lifecycle', 'lifecycle', 'first')],
    ['its body for a lifecycle', copy('lifecycle', 'body', 'second')],
    ["another record's body, sealed for this place", reseal('body', other)],
    ["another record's lifecycle, sealed for it", reseal('lifecycle', sampleLifecycle(other))],
    ['a changed body, sealed for it', reseal('body', { ...second, payload: first.payload })],
    ['a body of a later version', reseal('body', { ...second, formatVersion: 2 })],
    ["another client's name on it", rebind('client_id', 'kim')],
    ['another plan', rebind('source_plan_id', 'plan-2')],
    ['another predecessor', rebind('predecessor_record_id', 'other')],
  ])('with %s is refused, and hides no other', (_what, forge) => {
    const file = libraryFile();
    const library = withClients(file);
    for (const body of [first, second, other]) {
      library.insertPlanRecord(body, sampleLifecycle(body));
    }
    // Makes sure that all three records are readable first, so that the damage found later comes
    // from the overwritten cell.
    expect(library.listPlanRecords().map(({ kind }) => kind)).toEqual(['live', 'live', 'live']);
    const [column, value] = forge(library);
    // `using` closes the second connection when the test ends, also if an expectation fails.
    using intruder = new DatabaseSync(file);
    // While this trigger exists, a stored body cannot be overwritten. Several cases need that, so
    // it is dropped for all of them.
    intruder.exec('DROP TRIGGER plan_records_body_immutable');
    // A column name cannot be a bound parameter, so it is put into the text; it comes from the
    // table of cases above.
    intruder.prepare(`UPDATE plan_records SET ${column} = ? WHERE id = 'second'`).run(value);

    expect(library.loadPlanRecord('second')).toEqual(refused('corrupted'));
    // The damaged record keeps its place in the list and is marked, and its neighbours stay live.
    expect(library.listPlanRecords().map(({ id, kind }) => `${id}: ${kind}`)).toEqual([
      'other: live',
      'second: corrupted',
      'first: live',
    ]);
    // An export is refused as a whole; it does not quietly leave the damaged record out.
    expect(library.exportPlanRecords()).toEqual(refused('corrupted'));
    const damaged = library
      .scanIntegrity()
      .planRecords.filter(({ bodyOk, lifecycleOk }) => !bodyOk || !lifecycleOk);
    // `second` is the only record reported. Its tombstone counts as sound because a live record
    // has none.
    expect(damaged).toMatchObject([{ id: 'second', tombstoneOk: true }]);
  });
});

test('a tombstone that was damaged is told too', () => {
  const file = libraryFile();
  const library = withClients(file);
  library.insertPurgedPlanRecord(sampleTombstone(first), sampleLifecycle(first, 'withdrawn'));
  expect(library.listPlanRecords()).toMatchObject([{ kind: 'purged' }]);
  using intruder = new DatabaseSync(file);
  intruder.exec('DROP TRIGGER plan_records_tombstone_immutable');
  // The lifecycle cell is valid in its own column, but it was sealed for that column and not for
  // `tombstone`.
  intruder.exec('UPDATE plan_records SET tombstone = lifecycle');
  expect(library.loadPlanRecord('first')).toEqual(refused('corrupted'));
  expect(library.listPlanRecords()).toMatchObject([{ id: 'first', kind: 'corrupted' }]);
  // `bodyOk` is true because a purged record has no body, and the lifecycle is still readable by
  // itself. The damage is therefore pinned to the tombstone.
  expect(library.scanIntegrity().planRecords).toEqual([
    { id: 'first', bodyOk: true, lifecycleOk: true, tombstoneOk: false },
  ]);
});

describe('lifecycles', () => {
  const draft = sampleLifecycle(first);
  const next = submitted(draft);
  const second = sampleBody({ recordId: 'second' });

  it('change together or not at all', () => {
    const library = withClients();
    library.insertPlanRecord(first, draft);
    library.insertPlanRecord(second, sampleLifecycle(second));
    const updates = [
      { id: 'first', expectedRevision: 1, next },
      { id: 'second', expectedRevision: 1, next: submitted(sampleLifecycle(second)) },
    ];
    // Expects `second` at revision 2 while it is stored at 1, so this update must fail.
    const stale = { ...next, recordId: 'second', revision: 3 };
    expect(
      library.updatePlanRecordLifecycles([
        updates[0] as never,
        { id: 'second', expectedRevision: 2, next: stale },
      ]),
    ).toEqual(refused('revision_conflict'));
    // The update of `first` was valid and came earlier in the list, yet it is undone together with
    // the stale one.
    expect(library.loadPlanRecord('first')).toMatchObject({ value: { lifecycle: draft } });
    // The same update of `first` now succeeds, next to one that fits `second`.
    expect(library.updatePlanRecordLifecycles(updates)).toMatchObject({
      value: [{ lifecycle: next }, { id: 'second' }],
    });
    expect(library.listPlanRecords()).toMatchObject([
      { lifecycle: { status: 'pending-approval' } },
      { lifecycle: { status: 'pending-approval' } },
    ]);
  });

  // A new lifecycle must raise the revision, keep the record and its content hash, and continue
  // the stored history. The last case replaces the first history entry, which is a change of the
  // past and not an addition to it.
  it.each<[string, PlanRecordLifecycle, string]>([
    ['of the same revision', { ...next, revision: 1 }, 'invalid_input'],
    ['of another content', { ...next, payloadSha256: second.payloadSha256 }, 'invalid_input'],
    ['of another record', { ...next, recordId: 'second' }, 'invalid_input'],
    [
      'with another past',
      { ...next, history: [{ ...entry, kind: 'created' }, entry] },
      'invalid_state',
    ],
  ])('%s are refused', (_what, lifecycle, reason) => {
    const library = withClients();
    library.insertPlanRecord(first, draft);
    expect(library.updatePlanRecordLifecycle('first', 1, lifecycle)).toEqual(refused(reason));
    expect(library.loadPlanRecord('first')).toMatchObject({ value: { lifecycle: draft } });
  });

  it('that are too long stop the change', () => {
    const library = withClients();
    library.insertPlanRecord(first, draft);
    const wordy = { ...entry, actor: { ...ANN, email: 'a'.repeat(320) } };
    // Long entries fill the history so that its text outgrows the cap of the lifecycle cell.
    const history = [...draft.history, ...Array(MAX_PLAN_RECORD_HISTORY - 1).fill(wordy)];
    const update = () => library.updatePlanRecordLifecycle('first', 1, { ...next, history });
    // Text that is too long throws here, unlike the refusals above. The stored draft must survive
    // that as well.
    expect(update).toThrow('plan record lifecycle exceeds cap');
    expect(library.loadPlanRecord('first')).toMatchObject({ value: { lifecycle: draft } });
  });
});

test('a closed record can lose its content once, and keeps its lifecycle', () => {
  const library = withClients();
  const withdrawn = sampleLifecycle(first, 'withdrawn');
  const open = sampleBody({ recordId: 'open' });
  library.insertPlanRecord(first, withdrawn);
  library.insertPlanRecord(open, sampleLifecycle(open, 'approved'));
  // Both records are at revision 3, so the refusal of `open` below comes from its status and not
  // from its revision.
  const purge = { id: 'first', expectedRevision: 3, tombstone: sampleTombstone(first) };
  const ofOpen = { id: 'open', expectedRevision: 3, tombstone: sampleTombstone(open) };
  // The method is used without its library object, so it must not depend on `this`.
  const purgeAll = library.writePlanRecordTombstones;
  // `first` could be purged, but `open` is still approved and stops the whole call. The same
  // record given twice is refused too, and `first` is still live after both.
  expect(purgeAll([purge, ofOpen])).toEqual(refused('invalid_state'));
  expect(purgeAll([purge, purge])).toEqual(refused('invalid_input'));
  expect(library.loadPlanRecord('first')).toMatchObject({ value: { kind: 'live' } });

  expect(purgeAll([purge])).toMatchObject({ value: [{ kind: 'purged', lifecycle: withdrawn }] });
  // The content is gone by now, so a repeated purge is refused for the state of the record,
  // although the revision still matches.
  expect(purgeAll([purge])).toEqual(refused('invalid_state'));
  // A purged record stays in the list at its old place.
  expect(library.listPlanRecords({ clientId: 'lee' })).toMatchObject([
    { id: 'open', kind: 'live' },
    { id: 'first', kind: 'purged' },
  ]);
  const reopened = submitted(withdrawn);
  // After the purge the lifecycle can no longer be moved on; the attempt is refused and the stored
  // one stays as it was.
  expect(library.updatePlanRecordLifecycle('first', 3, reopened)).toEqual(refused('corrupted'));
  expect(library.loadPlanRecord('first')).toMatchObject({ value: { lifecycle: withdrawn } });
});
