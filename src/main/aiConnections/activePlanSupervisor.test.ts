import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  ACTIVE_PLAN_RETRY_DELAYS_MS,
  createActivePlanSupervisor,
  MAX_RUNTIME_RESTARTS,
} from './activePlanSupervisor.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const busy = Object.assign(new Error('listen EADDRINUSE: address in use'), { code: 'EADDRINUSE' });

/** A supervisor whose hosts start and fail as a test says. */
function supervised() {
  const starts: {
    succeed(): Promise<void>;
    fail(): Promise<void>;
    breakDown(): void;
    close: () => void;
  }[] = [];
  const log = vi.fn();
  const supervisor = createActivePlanSupervisor({
    start(onRuntimeError) {
      const { promise, resolve, reject } = Promise.withResolvers<{ close(): void }>();
      const close = vi.fn();
      const settled = async () => void (await vi.advanceTimersByTimeAsync(0));
      starts.push({
        succeed() {
          resolve({ close });
          return settled();
        },
        fail() {
          reject(busy);
          return settled();
        },
        breakDown: () => onRuntimeError(busy),
        close,
      });
      return promise;
    },
    log,
  });
  const newest = () => starts.at(-1) as (typeof starts)[number];
  return { supervisor, starts, newest, log };
}

const wait = (position: number) =>
  vi.advanceTimersByTimeAsync(ACTIVE_PLAN_RETRY_DELAYS_MS[position] ?? 0);

test('tries a failing start again, after longer and longer, until somebody asks anew', async () => {
  const { supervisor, starts, newest, log } = supervised();
  supervisor.start();
  supervisor.start();
  for (const position of ACTIVE_PLAN_RETRY_DELAYS_MS.keys()) {
    await newest().fail();
    expect(supervisor.status()).toEqual({
      state: 'starting',
      attempts: position + 1,
      lastErrorCode: 'EADDRINUSE',
    });
    await wait(position);
  }
  await newest().fail();
  const attempts = ACTIVE_PLAN_RETRY_DELAYS_MS.length + 1;
  expect(starts).toHaveLength(attempts);
  expect(supervisor.status()).toMatchObject({ state: 'failed', attempts });
  const gaveUp = { reason: 'retries-exhausted', attempts, restarts: 0 };
  expect(log).toHaveBeenLastCalledWith('active-plan-bridge-unavailable', gaveUp);

  supervisor.retryNow();
  expect(supervisor.status()).toEqual({
    state: 'starting',
    attempts: 1,
    lastErrorCode: 'EADDRINUSE',
  });
  await newest().succeed();
  expect(supervisor.status()).toEqual({ state: 'running', attempts: 1 });
  supervisor.retryNow();
  expect(starts).toHaveLength(attempts + 1);
});

test('starts a host anew that breaks down, but not for ever', async () => {
  const { supervisor, starts, newest, log } = supervised();
  supervisor.start();
  for (let restarts = 0; restarts < MAX_RUNTIME_RESTARTS; restarts += 1) {
    await newest().succeed();
    newest().breakDown();
    await wait(0);
  }
  await newest().fail();
  await wait(0);
  await newest().succeed();
  const recovered = { attempts: 2, restarts: MAX_RUNTIME_RESTARTS };
  expect(log).toHaveBeenLastCalledWith('active-plan-bridge-recovered', recovered);
  newest().breakDown();
  expect(supervisor.status().state).toBe('failed');
  await vi.runAllTimersAsync();
  expect(starts).toHaveLength(MAX_RUNTIME_RESTARTS + 2);
});

test('never leaves two hosts running, nor one behind', async () => {
  const { supervisor, starts, newest } = supervised();
  supervisor.start();
  supervisor.retryNow();
  const [slow, quick] = starts;
  await quick?.succeed();
  await slow?.succeed();
  expect(slow?.close).toHaveBeenCalledOnce();
  expect(quick?.close).not.toHaveBeenCalled();

  quick?.breakDown();
  await wait(0);
  supervisor.close();
  await newest().succeed();
  expect(newest().close).toHaveBeenCalledOnce();
  supervisor.retryNow();
  expect(starts).toHaveLength(3);
});
