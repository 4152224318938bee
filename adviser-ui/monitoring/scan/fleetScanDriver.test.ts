import { getEventListeners } from 'node:events';
import { expect, test, vi } from 'vitest';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type {
  ScanEntryResult,
  ScanSession,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import type { PlanScreening } from '#engine/insights/screenPlan.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { type FleetScanDeps, runFleetScan } from './fleetScanDriver.ts';

const SCREENING: PlanScreening = {
  ok: true,
  cards: [],
  cardDetectorVersions: [],
  engineVersion: ENGINE_VERSION,
  projectionStartYear: new Date().getFullYear(),
};

/** A library with one scan of `households` households. `cancel` and `sleep` stop a run of it. */
function begunScan(households: number, changes: Partial<ScanSession> = {}) {
  let session = {
    id: 'scan',
    status: 'running',
    selection: Array.from({ length: households }, (_, place) => `client-${place}`),
    engineVersion: ENGINE_VERSION,
    projectionStartYear: new Date().getFullYear(),
    entryCount: 0,
    entries: {},
    ...changes,
  } as ScanSession;
  const recorded: ScanEntryResult[] = [];
  const deps: FleetScanDeps = {
    claim: async () => answer({ session, runToken: 'mine' }),
    loadPlanSnapshotForScan: async (clientId) => {
      if (clientId === 'client-1') return refuse('not_found');
      if (clientId === 'client-3') throw new Error('the call was lost');
      return answer({
        planId: `plan of ${clientId}`,
        schemaVersion: 7,
        updatedAtIso: '',
        document: clientId,
        sha256: `sha256:${'0'.repeat(64)}`,
      });
    },
    recordEntry: async (_id, _token, entry) => {
      recorded.push(entry);
      session = {
        ...session,
        entryCount: session.entryCount + 1,
        entries: { ...session.entries, [entry.clientId]: entry as never },
      };
      return answer({ ...session, entries: {} });
    },
    complete: async (_id, _token, status) => {
      session = { ...session, status };
      return answer(session);
    },
  };
  const [cancel, sleep] = [new AbortController(), new AbortController()];
  const run = (
    screenPlan: (clientId: string) => Promise<PlanScreening> = async () => SCREENING,
    changed: Partial<FleetScanDeps> = {},
  ) =>
    runFleetScan({
      sessionId: 'scan',
      deps: { ...deps, ...changed },
      signal: cancel.signal,
      suspendSignal: sleep.signal,
      onProgress: () => {},
      pool: { execute: screenPlan, terminate: () => {} },
    });
  return { run, recorded, cancel, sleep, statusNow: () => session.status };
}

test('what fails is a result like others, and the scan comes to its end', async () => {
  const { run, recorded } = begunScan(30);
  const ended = await run(async (clientId) => {
    if (clientId === 'client-2') throw new DOMException('', 'TimeoutError');
    return SCREENING;
  });
  expect(ended.status).toBe('completed');
  expect(Object.keys(ended.entries)).toHaveLength(30);
  const failed = recorded.filter(({ status }) => status === 'failed');
  expect(Object.fromEntries(failed.map(({ clientId, error }) => [clientId, error]))).toEqual({
    'client-1': 'no_active_plan',
    'client-2': 'timeout',
    'client-3': 'screen_failed',
  });
});

test('nothing listens on for the end of a scan that is over, and keeps its results', async () => {
  using joined = vi.spyOn(AbortSignal, 'any');
  await begunScan(3).run();
  const [stop] = joined.mock.results;
  expect(getEventListeners(stop?.value, 'abort')).toEqual([]);
});

test('sleep leaves a scan to the next run, which screens only who is left', async () => {
  const first = begunScan(40);
  const asleep = await first.run(async (clientId) => {
    if (clientId === 'client-20') first.sleep.abort();
    // A failure while the machine sleeps is no result for the household.
    if (first.sleep.signal.aborted) throw new Error('worker lost');
    return SCREENING;
  });
  expect(asleep.status).toBe('running');
  const done = Object.keys(asleep.entries);
  expect(done.length).toBeGreaterThan(10);
  expect(done).not.toContain('client-20');

  const second = begunScan(40, { entries: asleep.entries, entryCount: done.length });
  expect((await second.run()).status).toBe('completed');
  expect(second.recorded.map(({ clientId }) => clientId)).not.toEqual(
    expect.arrayContaining([done[0]]),
  );
  expect(second.recorded).toHaveLength(40 - done.length);
});

test.each([
  ['after sleep had stopped it', true],
  ['while it runs', false],
])('a scan that is cancelled %s is over for good', async (_when, sleepsFirst) => {
  const { run, cancel, sleep, recorded, statusNow } = begunScan(40);
  const cancelled = run(async (clientId) => {
    if (clientId !== 'client-20') return SCREENING;
    if (sleepsFirst) sleep.abort();
    cancel.abort();
    return SCREENING;
  });
  await expect(cancelled).rejects.toMatchObject({ name: 'AbortError' });
  expect(statusNow()).toBe('cancelled');
  expect(recorded.length).toBeGreaterThan(10);
});

test('rules of another year close a scan before anything is screened', async () => {
  const { run, recorded, statusNow } = begunScan(3, { projectionStartYear: 2020 });
  await expect(run()).rejects.toMatchObject({ name: 'FleetScanResumeSupersededError' });
  expect([recorded, statusNow()]).toEqual([[], 'superseded']);
});

test.each([
  ['stale_claim', 'recordEntry failed: stale_claim', 'running'],
  ['provenance_mismatch', 'scan', 'cancelled'],
] as const)('a result refused with %s ends the run', async (reason, message, status) => {
  const { run, statusNow } = begunScan(40);
  const refused = run(undefined, { recordEntry: async () => refuse(reason) });
  await expect(refused).rejects.toThrow(message);
  expect(statusNow()).toBe(status);
});

test('a scan that slept into a New Year is not called paused', async () => {
  const { run, sleep, statusNow } = begunScan(40);
  const refused = run(undefined, {
    recordEntry: async () => {
      sleep.abort();
      return refuse('provenance_mismatch');
    },
  });
  await expect(refused).rejects.toMatchObject({ name: 'FleetScanProvenanceMismatchError' });
  expect(statusNow()).toBe('cancelled');
});
