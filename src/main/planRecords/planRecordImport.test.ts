/*
 * Exercises the import of plan records from a backup, and the decision on forks that it can
 * create, against a test library. Local records are inserted directly and backup entries go
 * through the importer, so the two sides can differ in status, content or client. The checks
 * compare the returned counts and then the library itself, since an import must leave existing
 * records as they were.
 */
import { describe, expect, it, test } from 'vitest';
import type { PlanRecordStatus } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { isSideBranchFork } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import { storedPlanRecord } from '#archive-parser/records/planRecords/planRecordPlace.ts';
import {
  packageRecordToBackupEntry,
  storedToPackageRecord,
} from '#archive-parser/records/planRecords/planRecordsPackage.ts';
import type {
  PlanRecordBody,
  PlanRecordImportCounts,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import {
  ANN,
  sampleBody,
  sampleLifecycle,
  sampleSuccessor,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { resolveImportedPlanRecordFork } from './planRecordForks.ts';
import { importPlanRecords } from './planRecordImport.ts';

const LEE = new Set(['lee']);
const refused = (reason: string) => ({ ok: false, reason });

/**
 * Stores the records directly, without the importer, so they stand for records made in this
 * library. The client must exist before them.
 */
function withLee(...records: readonly StoredPlanRecord[]): LibraryStore {
  const library = testLibrary();
  library.restoreClient({ id: 'lee', name: 'Lee' });
  for (const { lifecycle, ...record } of records) {
    const body = record.kind === 'live' ? record.body : null;
    // A record that the store refuses fails the test here, not later with a misleading count.
    expect(library.insertPlanRecord(body, lifecycle)).toMatchObject({ ok: true });
  }
  return library;
}

function entryOf(body: PlanRecordBody, status?: PlanRecordStatus): StoredPlanRecord {
  const times = { createdAtIso: '', updatedAtIso: '' };
  return storedPlanRecord(body, sampleLifecycle(body, status), times);
}

/** Imports these entries. Returns the counts that are not zero. */
function imported(library: LibraryStore, entries: readonly unknown[], clients = LEE) {
  const counts = importPlanRecords(library, ANN, entries, clients);
  // A refusal comes back as its reason, which equals no object of counts and so fails the
  // comparison.
  if (!counts.ok) return counts.reason;
  // For example, 3 inserted and 0 of everything else becomes { inserted: 3 }. Comparing with
  // `toEqual` therefore also proves that the other counts are zero.
  return Object.fromEntries(Object.entries(counts.value).filter(([, count]) => count > 0));
}

const first = sampleBody();
const second = sampleSuccessor('second', first);
const third = sampleSuccessor('third', second);
/**
 * Newest first on purpose: `second` builds on `first` and `third` on `second`, so the importer has
 * to turn the order round before it inserts them.
 */
const history = [entryOf(third), entryOf(second, 'approved'), entryOf(first, 'superseded')];

test('records come back with their past, marked as imported, and a second time change nothing', () => {
  const library = withLee();
  expect(imported(library, history)).toEqual({ inserted: 3 });
  const exported = library.exportPlanRecords();
  expect(exported).toMatchObject({
    value: [
      { id: 'third', lifecycle: { status: 'draft', trust: 'imported-unverified' } },
      { id: 'second', lifecycle: { status: 'approved' }, body: second },
      { id: 'first', lifecycle: { status: 'superseded', revision: 3 } },
    ],
  });
  // The stored copies were marked as imported on the way in, but that mark does not make them
  // differ from their source.
  expect(imported(library, history)).toEqual({ duplicates: 3 });
  // The same records must also survive the way through the package format. If the export had
  // failed, the empty list would give no counts and the next check would fail.
  const packed = exported.ok ? exported.value.map(storedToPackageRecord) : [];
  expect(imported(library, packed.map(packageRecordToBackupEntry))).toEqual({ duplicates: 3 });
  expect(library.exportPlanRecords()).toEqual(exported);
});

test('a record may come without the one that it was built on, which may follow', () => {
  const library = withLee();
  expect(imported(library, [entryOf(second)])).toEqual({ inserted: 1 });
  // `second` was stored as a draft and now comes as approved with the same content, so it counts
  // as divergent and is not updated. The other two are new.
  expect(imported(library, history)).toEqual({ inserted: 2, lifecycleDivergent: 1 });
});

describe('an entry', () => {
  const withdrawn = sampleLifecycle(first, 'withdrawn');
  const times = { createdAtIso: '', updatedAtIso: '' };
  // The content is gone, but the lifecycle still carries the digest of `first`, by which the
  // importer recognises it as the same record.
  const purged = storedPlanRecord(sampleTombstone(first), withdrawn, times);
  const live = entryOf(first);

  // Each row holds the end of the test's name, the entry and the expected counts. Differences in
  // history count as divergent and other content under the same id as a conflict. Entries that do
  // not parse, or whose client was not restored, are invalid.
  it.each<[string, unknown, object]>([
    ['that is the same', live, { duplicates: 1 }],
    ['to which more has happened', entryOf(first, 'withdrawn'), { lifecycleDivergent: 1 }],
    ['that has lost its content since', purged, { lifecycleDivergent: 1 }],
    ['of other content', entryOf(sampleBody({ rationale: 'Other' })), { conflicts: 1 }],
    ['of another client', entryOf(sampleBody({ clientId: 'kim' })), { invalid: 1 }],
    ['under another name', { ...live, id: 'other' }, { invalid: 1 }],
    ['with another lifecycle', { ...live, lifecycle: history[0]?.lifecycle }, { invalid: 1 }],
    ['without a kind', { ...live, kind: undefined }, { invalid: 1 }],
    ['that is none', 'record', { invalid: 1 }],
  ])('%s never changes the local record', (_what, entry, counts) => {
    const library = withLee(live);
    // Kim exists in the library, so the entry for that client is turned away only because the
    // restored clients passed to the import are just Lee.
    library.restoreClient({ id: 'kim', name: 'Kim' });
    const before = library.exportPlanRecords();
    expect(imported(library, [entry])).toEqual(counts);
    expect(library.exportPlanRecords()).toEqual(before);
  });

  // The digests match here too. What makes it a conflict is that the local record is purged while
  // the entry still has its content.
  it('cannot bring back a content that was removed here', () => {
    const library = withLee();
    expect(imported(library, [purged])).toEqual({ inserted: 1 });
    expect(imported(library, [entryOf(first, 'withdrawn')])).toEqual({ conflicts: 1 });
  });

  it('needs somebody who imports it', () => {
    // Without a valid importer the whole call is refused, instead of counting the entry as
    // invalid.
    expect(importPlanRecords(withLee(), null, [live], LEE)).toEqual(refused('invalid_input'));
  });
});

describe('an approved record beside another one', () => {
  // Has the same client and plan as `first` and no predecessor either, so once both are approved
  // they compete for the same place.
  const local = sampleBody({ recordId: 'local' });
  // An approved sample is at revision 3. Setting it aside adds a history entry but leaves the
  // revision alone, so 3 is still right after the import.
  const resolve = (
    library: LibraryStore,
    resolution: 'supersede' | 'keep-quarantined',
    revision = 3,
  ) =>
    resolveImportedPlanRecordFork(library, ANN, 'first', {
      expectedRevision: revision,
      resolution,
    });
  const lifecycleOf = (library: LibraryStore, id: string) => {
    const record = library.loadPlanRecord(id);
    if (!record.ok) throw new Error(record.reason);
    return record.value.lifecycle;
  };
  // One entry adds to two counts, because a quarantined record is stored as well.
  const withFork = () => {
    const library = withLee(entryOf(local, 'approved'));
    expect(imported(library, [entryOf(first, 'approved')])).toEqual({
      inserted: 1,
      quarantined: 1,
    });
    return library;
  };

  it('is set aside until an adviser decides for it', () => {
    const library = withFork();
    expect(lifecycleOf(library, 'first').history.at(-1)).toMatchObject({
      kind: 'fork-quarantined',
      competingApprovedRecordId: 'local',
    });
    expect(resolve(library, 'supersede', 2)).toEqual(refused('revision_conflict'));
    expect(resolve(library, 'supersede')).toMatchObject({ value: { id: 'first' } });
    expect(lifecycleOf(library, 'first')).toMatchObject({ status: 'approved', revision: 4 });
    expect(lifecycleOf(library, 'local')).toMatchObject({
      status: 'superseded',
      revision: 4,
      supersession: { supersededByRecordId: 'first' },
    });
    // Revision 4 is the current one, so this refusal comes from the fork being settled, not from a
    // stale revision.
    expect(resolve(library, 'supersede', 4)).toEqual(refused('invalid_state'));
  });

  it('or keeps it aside, and no restore asks again', () => {
    const library = withFork();
    resolve(library, 'keep-quarantined');
    expect(isSideBranchFork(lifecycleOf(library, 'first'))).toBe(true);
    expect(lifecycleOf(library, 'local').status).toBe('approved');
    const exported = library.exportPlanRecords();
    const elsewhere = withLee();
    // Both records arrive as approved, yet none is quarantined: the decision travels in the
    // history, and the importer respects it.
    expect(imported(elsewhere, exported.ok ? exported.value : [])).toEqual({ inserted: 2 });
    expect(lifecycleOf(elsewhere, 'first').history).toEqual(lifecycleOf(library, 'first').history);
  });

  it('cannot replace one that was superseded since', () => {
    const library = withFork();
    const { history, ...head } = lifecycleOf(library, 'local');
    // Keeps the real history and raises the revision from 3 to 4, as if the local record had been
    // superseded after the import.
    const superseded = { ...sampleLifecycle(local, 'superseded'), history, revision: 4 };
    library.updatePlanRecordLifecycle('local', head.revision, superseded);
    expect(resolve(library, 'supersede')).toEqual(refused('conflict'));
    // The competitor is checked before anything is written, so the refused decision leaves the
    // imported record at its old revision.
    expect(lifecycleOf(library, 'first').revision).toBe(3);
  });

  it('is set aside also where nobody can read which one is approved', () => {
    const library = withLee(entryOf(local, 'approved'));
    // A single byte is no readable lifecycle. The local record is the only one in the table at
    // this point, so no condition is needed.
    library.db.exec(`UPDATE plan_records SET lifecycle = x'00'`);
    const counts: Partial<PlanRecordImportCounts> = {
      inserted: 1,
      quarantined: 1,
      corruptHeads: 1,
    };
    expect(imported(library, [entryOf(first, 'approved')])).toEqual(counts);
    // Superseding has to load the unreadable record and fails. Keeping the import aside does not
    // touch that record, so it still works at the same revision.
    expect(resolve(library, 'supersede')).toEqual(refused('corrupted'));
    expect(resolve(library, 'keep-quarantined')).toMatchObject({ ok: true });
  });

  it('is set aside if both come together', () => {
    // Neither has a predecessor, so they keep their order: `local` goes in first and `first` then
    // finds it approved.
    const both = [entryOf(local, 'approved'), entryOf(first, 'approved')];
    expect(imported(withLee(), both)).toEqual({ inserted: 2, quarantined: 1 });
  });
});

// The importer looks for competitors by client and plan together, so an equal plan id alone does
// not make a fork.
test('an approved record competes with no record of another client, though their plans share an id', () => {
  const library = withLee(entryOf(first, 'approved'));
  library.restoreClient({ id: 'kim', name: 'Kim' });
  const ofKim = entryOf(sampleBody({ recordId: 'of-kim', clientId: 'kim' }), 'approved');
  expect(imported(library, [ofKim], new Set(['kim']))).toEqual({ inserted: 1 });
});
