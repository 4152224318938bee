import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { probeBackendHealth } from '../processes/backendHealth.ts';
import { BACKEND_ARGUMENT, BACKEND_EXIT_ALREADY_RUNNING } from '../processes/backendRole.ts';
import { readEndpointFile } from '../processes/endpointFile.ts';
import { bearer, fetchJsonWithTimeout, loopbackUrl } from '../processes/loopbackRequest.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { shouldIdleExit } from './runMcpBackend.ts';
import { closedPlanner } from './testing/closedPlanner.ts';

const ROOT = join(import.meta.dirname, '../../..');

async function home() {
  const { userDataFolder, keyringFile, environment } = await closedPlanner();
  const endpointFile = sharedPaths(userDataFolder).backendEndpoint;

  function startBackend(): ChildProcess {
    const entry = join(ROOT, 'src/main/entry.ts');
    const NODE_COMPILE_CACHE = join(ROOT, 'node_modules/.cache/compiled');
    const env = { PATH: process.env['PATH'], NODE_COMPILE_CACHE, ...environment };
    const backend = spawn(process.execPath, [entry, BACKEND_ARGUMENT], { env });
    onTestFinished(() => void backend.kill('SIGKILL'));
    return backend;
  }
  async function untilHealthy(): Promise<void> {
    while ((await probeBackendHealth(userDataFolder)) !== 'healthy') await wait(20);
  }
  async function listClients(): Promise<unknown> {
    const read = readEndpointFile(endpointFile);
    if (read.kind !== 'ok') throw new Error(read.kind);
    const { port, token } = read.endpoint;
    const request = { headers: bearer(token), timeoutMs: 5_000 };
    return (await fetchJsonWithTimeout(loopbackUrl(port, '/library/clients'), request))?.body;
  }
  return { userDataFolder, endpointFile, keyringFile, startBackend, untilHealthy, listClients };
}

test('with the planner closed, one backend serves its library', { timeout: 60_000 }, async () => {
  const { userDataFolder, endpointFile, startBackend, untilHealthy, listClients } = await home();
  const killed = startBackend();
  await untilHealthy();
  expect(await listClients()).toMatchObject({ ok: true, clients: [{ name: 'Lee' }] });

  const second = startBackend();
  expect(await once(second, 'exit')).toEqual([BACKEND_EXIT_ALREADY_RUNNING, null]);
  expect(await probeBackendHealth(userDataFolder)).toBe('healthy');

  killed.kill('SIGKILL');
  await once(killed, 'exit');
  expect(await probeBackendHealth(userDataFolder)).toBe('stale');
  const next = startBackend();
  await untilHealthy();
  expect(await listClients()).toMatchObject({ ok: true });
  next.kill('SIGTERM');
  expect(await once(next, 'exit')).toEqual([0, null]);
  expect([endpointFile, sharedPaths(userDataFolder).backendLock].filter(existsSync)).toEqual([]);
});

test('makes no key, which would keep the planner from its own', async () => {
  const { keyringFile, startBackend, untilHealthy, listClients } = await home();
  rmSync(keyringFile);
  startBackend();
  await untilHealthy();
  expect(await listClients()).toMatchObject({ ok: false, error: 'LIBRARY_UNAVAILABLE' });
  expect(existsSync(keyringFile)).toBe(false);
});

test('ends half an hour after the last question', () => {
  expect([1_800_000, 1_800_001].map((nowMs) => shouldIdleExit(0, nowMs))).toEqual([false, true]);
});
