/*
 * Runs the scan store through a whole test library, with its real tables, review queue and client
 * deletion. Most tests start from `runningScan`, which creates a scan, claims it and hands back
 * `record` and `complete` already tied to its id and token. From there a test records households,
 * ends or deletes the scan, and compares answers, counts and cursor. Damage is simulated by
 * overwriting sealed cells with SQL, past the store.
 */
import { expect, test } from 'vitest';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import { sampleInsightCard } from '#archive-parser/records/testing/sampleInsightCard.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import { made } from '../../testing/adoptedRun.ts';
import { scanResult } from '../../testing/fleetScan.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const refused = (reason: RefusalReason) => ({ ok: false, reason });

/** A running scan of the clients A, B and C. */
function runningScan(library: LibraryStore = testLibrary()) {
  for (const id of ['A', 'B', 'C']) library.restoreClient({ id, name: id });
  const { id } = made(library.createScanSession(['A', 'B', 'C']));
  const { runToken } = made(library.claimScanSession(id));
  // `token` defaults to that of the first claim. A test that claims the scan again must pass the
  // new token itself, or gets `stale_claim`.
  const record = (clientId: string, changes?: object, token = runToken) =>
    library.recordScanEntry(id, token, scanResult(clientId, changes));
  const complete = (status: string, token = runToken) =>
    library.completeScanSession(id, token, status);
  return { library, id, runToken, record, complete };
}

test.each([
  ['nobody', [], false],
  ['somebody twice', ['A', 'A'], false],
  ['too long an id', ['x'.repeat(501)], false],
  ['the longest id', ['x'.repeat(500)], true],
])('a scan of %s', (_, selection, ok) => {
  expect(testLibrary().createScanSession(selection).ok).toBe(ok);
});

test('a scan knows how far it has come, and is complete with its last household', () => {
  const { library, id, record, complete } = runningScan();
  // Results arrive as C, A, B while the selection is A, B, C. The cursor is the last place up to
  // which there is no gap: after C it is -1 because A is missing, after A it is 0, and B closes
  // the gap, so it jumps to 2.
  const cursors = ['C', 'A', 'B'].map((clientId, place) => {
    // B is still missing here, so the scan cannot be completed yet.
    if (place === 2) expect(complete('completed')).toEqual(refused('invalid_state'));
    return made(record(clientId, place === 0 ? { status: 'failed', error: 'timeout' } : {}));
  });
  expect(cursors.map(({ checkpointCursor }) => checkpointCursor)).toEqual([-1, 0, 2]);
  const counts = { entryCount: 3, okCount: 2, failedCount: 1 };
  expect(cursors[2]).toMatchObject({ ...counts, entries: {} });
  // The second result for A changes nothing: the answer equals the one given after the last
  // household, counts included.
  expect(record('A')).toEqual({ ok: true, value: cursors[2] });

  const completed = made(complete('completed'));
  expect(completed).toMatchObject({ ...counts, entries: { C: { error: 'timeout' } } });
  expect(completed).not.toHaveProperty('runToken');
  // Repeating the same ending succeeds even with a wrong token, since the status is compared
  // before the token. A different ending is refused.
  expect(complete('completed', 'other')).toEqual({ ok: true, value: completed });
  expect(complete('cancelled')).toEqual(refused('invalid_state'));
  expect(record('A')).toEqual(refused('invalid_state'));
  expect(library.claimScanSession(id)).toEqual(refused('invalid_state'));
});

test('an entry is refused for the first thing that is wrong with it', () => {
  const { library, id, runToken, record } = runningScan();
  const other = { engineVersion: '0.0.1' };
  expect(record('A', { projectionStartYear: 2025 })).toEqual(refused('provenance_mismatch'));
  // X is outside the selection and the engine is wrong too. The answer names the engine, because
  // provenance is checked before the selection.
  expect(record('X', other)).toEqual(refused('provenance_mismatch'));
  expect(record('X')).toEqual(refused('invalid_input'));
  made(record('A'));
  // A already has an entry, yet a result of another engine is refused instead of being ignored as
  // a repeat.
  expect(record('A', other)).toEqual(refused('provenance_mismatch'));
  expect(record('B', { planDocumentSha256: '' })).toEqual(refused('invalid_input'));
  expect(record('B', { cards: [1], cardDetectorVersions: [] })).toEqual(refused('invalid_input'));
  expect(record('B', { cards: ['x'.repeat(2_000_000)] })).toEqual(refused('cap_reached'));
  // None of the refused results left a trace: just the entry of A is counted.
  expect(library.loadScanSession(id)).toMatchObject({ value: { entryCount: 1 } });

  // The second claim replaces the token, so `record` with its default token is now stale. That is
  // noticed before the wrong engine is.
  const next = made(library.claimScanSession(id));
  expect(record('B', other)).toEqual(refused('stale_claim'));
  expect(record('B', {}, next.runToken).ok).toBe(true);
  expect(library.completeScanSession(id, runToken, 'cancelled')).toEqual(refused('stale_claim'));
});

test('examples stay in their own year', () => {
  // The clock makes 2031 the year of the scan. 2026 passes as the fixed year of examples, while
  // 2030 is neither of the two.
  const { record } = runningScan(testLibrary({ now: () => new Date(2031, 5, 1) }));
  expect(record('A', { projectionStartYear: 2026 }).ok).toBe(true);
  expect(record('B', { projectionStartYear: 2031 }).ok).toBe(true);
  expect(record('C', { projectionStartYear: 2030 })).toEqual(refused('provenance_mismatch'));
});

test('a household that failed has no cards, and a damaged entry counts as failed', () => {
  const { library, id, record } = runningScan();
  made(record('A', { status: 'corrupted', cards: [1] }));
  made(record('B'));
  // The header still counts B as ok after this, because only the body of the entry is damaged.
  library.db.exec(`UPDATE scan_entries SET body = x'00' WHERE client_id = 'B'`);
  // Loading opens the entries and counts again, which gives 0 ok and 2 failed. The list further
  // down does not open them and keeps the stored 1 and 1.
  const { entries, ...counts } = made(library.loadScanSession(id));
  expect(counts).toMatchObject({ okCount: 0, failedCount: 2 });
  expect(entries['A']).toMatchObject({ status: 'corrupted', error: 'plan_corrupted' });
  expect(entries['A']).not.toHaveProperty('cards');
  expect(entries['B']).toMatchObject({ status: 'failed', unreadable: true });
  expect(library.listScanSessions()).toMatchObject([{ okCount: 1, failedCount: 1 }]);
});

test('a scan can be deleted once nobody has to look at what it found', () => {
  const { library, id, record } = runningScan();
  made(record('A', { cards: [sampleInsightCard()] }));
  // The open finding is what prevents deletion. The scan is still running when it is deleted
  // below, so its status does not matter.
  expect(library.deleteScanSession(id)).toEqual(refused('invalid_state'));
  const [item] = made(library.listReviewQueue()).items;
  const reason = { expectedRevision: 0, reason: 'not-applicable' };
  made(library.dismissReviewQueue(item?.id, reason, null));
  expect(library.deleteScanSession(id)).toEqual({ ok: true, value: null });
  expect(made(library.listReviewQueue()).items).toEqual([]);

  const { id: damaged } = made(library.createScanSession(['A']));
  // No condition is needed, as the first scan is gone and this is the only row.
  library.db.exec(`UPDATE scan_sessions SET body = x'00'`);
  expect(library.listScanSessions()).toMatchObject([{ corrupted: true, status: 'cancelled' }]);
  expect(library.loadScanSession(damaged)).toEqual(refused('corrupted'));
  expect(library.deleteScanSession(damaged)).toEqual({ ok: true, value: null });
});

test('a client who goes leaves every scan, and a scan goes with its last client', () => {
  const { library, id, record, complete } = runningScan();
  for (const clientId of ['A', 'B', 'C']) made(record(clientId, { cards: [sampleInsightCard()] }));
  made(complete('completed'));
  // This scan names B alone, so it must vanish together with B.
  made(library.createScanSession(['B']));
  const running = made(library.createScanSession(['C', 'B', 'A']));
  const { runToken } = made(library.claimScanSession(running.id));
  // B stays without an entry, which holds the cursor at 0. Once B leaves the selection, C and A
  // are adjacent and the cursor becomes 1.
  for (const clientId of ['C', 'A']) {
    made(library.recordScanEntry(running.id, runToken, scanResult(clientId)));
  }
  library.deleteClient('B');
  expect(library.listScanSessions()).toMatchObject([
    { id: running.id, status: 'running', selection: ['C', 'A'], okCount: 2, checkpointCursor: 1 },
    { id, status: 'completed', selection: ['A', 'C'], okCount: 2, checkpointCursor: 1 },
  ]);
  expect(made(library.listReviewQueue()).items.map(({ clientId }) => clientId)).toEqual(['A', 'C']);

  // The entries of C can no longer say whether they were ok, yet the counts must still come out as
  // 1 entry, 1 ok and 0 failed.
  library.db.exec(`UPDATE scan_entries SET body = x'00' WHERE client_id = 'C'`);
  library.deleteClient('C');
  const rest = { selection: ['A'], entryCount: 1, okCount: 1, failedCount: 0 };
  expect(library.listScanSessions()).toMatchObject([rest, rest]);

  // If a scan is unreadable, only its entries tell which clients it names.
  library.db.exec(`UPDATE scan_sessions SET body = x'00'`);
  library.deleteClient('A');
  expect([library.listScanSessions(), made(library.listReviewQueue()).items]).toEqual([[], []]);
});
