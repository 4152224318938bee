/*
 * Tests pausing, resuming and probing a backend against a real HTTP server on the loopback
 * interface. `runningBackend` holds the instance lock and publishes an endpoint file, so
 * `acquireGuiBackendQuiesce` cannot take the lock and has to ask over HTTP; without it, the lock
 * is free and no request is needed. The server logs requests in `asked`, which shows what was sent
 * and in which order.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { probeBackendHealth } from './backendHealth.ts';
import { acquireGuiBackendQuiesce, resumeBackend } from './backendQuiesce.ts';
import { writeEndpointFile } from './endpointFile.ts';
import { acquireBackendInstanceLock } from './instanceLock.ts';
import { listenWithDurableErrors } from './loopbackServer.ts';
import { sharedPaths } from './sharedPaths.ts';

/**
 * 43 characters lie within the 32 to 128 that `parseEndpointRecord` accepts. With a shorter token
 * the record would be unreadable and no request would be sent.
 */
const TOKEN = 'T'.repeat(43);

function userFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'quiesce-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/**
 * Starts a stand-in for a backend, with a folder of its own. It sends `answer` to every request.
 */
async function runningBackend({
  answer = { ok: true, instanceId: 'a' } as object,
  status = 200,
} = {}) {
  const folder = userFolder();
  // Held until the test ends. A second attempt fails even within this process, because the lock is
  // a listening address and not a process id.
  const lock = await acquireBackendInstanceLock(folder);
  onTestFinished(() => lock?.release());
  const asked: string[] = [];
  const server = createServer(({ method, url, headers }, response) => {
    // The last word tells whether the token from the endpoint file arrived as the bearer token.
    asked.push(`${method} ${url} ${headers.authorization === `Bearer ${TOKEN}`}`);
    response.writeHead(status).end(JSON.stringify(answer));
  });
  onTestFinished(() => void server.close());
  const { port } = await listenWithDurableErrors(server, { onRuntimeError: () => {} });
  const file = sharedPaths(folder).backendEndpoint;
  writeEndpointFile(file, { port, token: TOKEN, pid: process.pid, instanceId: 'a' });
  return { folder, asked, file };
}

test('where no backend runs, none can start until the release, whatever the last one has left', async () => {
  const folder = userFolder();
  // Well-formed, so it would parse, but the free lock is taken before any endpoint is read.
  const left = { port: 1, token: TOKEN, pid: 1, instanceId: 'a' };
  writeEndpointFile(sharedPaths(folder).backendEndpoint, left);
  const quiesced = await acquireGuiBackendQuiesce(folder);
  expect(await acquireBackendInstanceLock(folder)).toBeNull();
  if (quiesced.ok) await quiesced.release();
  const lock = await acquireBackendInstanceLock(folder);
  expect(lock).not.toBeNull();
  lock?.release();
});

test('one that runs is asked to pause, and to go on', async () => {
  const { folder, asked } = await runningBackend();
  const quiesced = await acquireGuiBackendQuiesce(folder);
  // The health check comes first, so that a stranger at the port is not asked to pause.
  expect(asked).toEqual(['GET /health true', 'POST /control/quiesce true']);
  if (quiesced.ok) await quiesced.release();
  expect(asked.slice(2)).toEqual(['POST /control/resume true']);
  await resumeBackend(folder);
  // Two requests to pause, one from `release` and one from `resumeBackend`, which asks without a
  // health check or an earlier pause.
  expect(asked).toHaveLength(4);
});

// The server gives the same answer to the health check and to the pause request, so only the
// result is compared, not the step that failed.
test.each([
  ['refuses', { answer: { ok: false, instanceId: 'a' } }],
  ['does not know the planner', { status: 401 }],
  ['has yet to publish itself while a stranger has the port of the last', { answer: { ok: true } }],
])('one that %s keeps its library', async (_what, answers) => {
  const { folder } = await runningBackend(answers);
  expect(await acquireGuiBackendQuiesce(folder)).toEqual({ ok: false });
});

test('so does one that cannot be found', async () => {
  const { folder, file } = await runningBackend();
  // Valid JSON but no record, so it reads as unreadable; after the deletion below it reads as
  // absent. Both leave no endpoint to ask while the lock is taken.
  writeFileSync(file, 'null');
  expect(await acquireGuiBackendQuiesce(folder)).toEqual({ ok: false });
  rmSync(file);
  expect(await acquireGuiBackendQuiesce(folder)).toEqual({ ok: false });
});

test('a backend is healthy where it answers itself', async () => {
  const { folder, file } = await runningBackend({ answer: { ok: true, instanceId: 'a' } });
  expect(await probeBackendHealth(folder)).toBe('healthy');
  // The published record still says `a`, so an answer from `b` does not match it.
  const stranger = await runningBackend({ answer: { ok: true, instanceId: 'b' } });
  expect(await probeBackendHealth(stranger.folder)).toBe('stale');
  writeFileSync(file, '');
  expect(await probeBackendHealth(folder)).toBe('stale');
  rmSync(file);
  expect(await probeBackendHealth(folder)).toBe('no-endpoint');
});
