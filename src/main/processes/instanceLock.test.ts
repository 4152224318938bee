/*
 * Tests that a folder's lock has at most one holder, first within one process and then among
 * processes that are killed at random moments. `leaveSocket` recreates what a killed holder
 * leaves, so that the recovery path runs without a kill. The last test starts real contenders,
 * which record in a shared file whether they ever met a second holder.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  linkSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { acquireBackendInstanceLock, backendInstanceLockAddress } from './instanceLock.ts';

function userFolder(name = 'planner'): string {
  const parent = mkdtempSync(join(tmpdir(), 'lock-'));
  onTestFinished(() => rmSync(parent, { recursive: true, force: true }));
  const folder = join(parent, name);
  mkdirSync(folder);
  return folder;
}

/** Leaves a socket behind, as a killed lock holder does. */
async function leaveSocket(folder: string): Promise<void> {
  const address = backendInstanceLockAddress(folder);
  mkdirSync(dirname(address), { recursive: true });
  const server = createServer().listen(address);
  await once(server, 'listening');
  // Closing a server deletes its socket file. The hard link keeps the socket, and the rename puts
  // it back at the address, where connections are now refused.
  linkSync(address, `${address}.left`);
  server.close();
  renameSync(`${address}.left`, address);
}

// The second name has 120 characters, which takes the socket path over the limit of 100 bytes, so
// outside Windows the lock moves to the folder under `/tmp`.
test.each(['planner', 'long'.repeat(30)])('a folder has one holder at a time: %s', async (name) => {
  const folder = userFolder(name);
  const lock = await acquireBackendInstanceLock(folder);
  expect(await acquireBackendInstanceLock(join(folder, '.'))).toBeNull();
  lock?.release();
  lock?.release();
  const next = await acquireBackendInstanceLock(folder);
  expect(next).not.toBeNull();
  next?.release();
});

test.runIf(process.platform !== 'win32')(
  'of all that find a dead holder’s socket, one takes over',
  async () => {
    const folder = userFolder();
    for (let round = 0; round < 5; round += 1) {
      await leaveSocket(folder);
      // All four share a pid, so only the random part of the claim's token tells them apart. Those
      // that lose get null and do not wait.
      const all = await Promise.all([1, 2, 3, 4].map(() => acquireBackendInstanceLock(folder)));
      const holders = all.filter((lock) => lock !== null);
      expect(holders).toHaveLength(1);
      // Frees the address, which the next round has to bind again.
      holders[0]?.release();
    }
  },
);

/**
 * A program that takes and releases the lock again and again. While it holds the lock, it also
 * locks a database, which fails if there is a second holder.
 */
const CONTENDER = `
  import { appendFileSync } from 'node:fs';
  import { DatabaseSync } from 'node:sqlite';
  import { setTimeout as wait } from 'node:timers/promises';
  const [module, folder] = process.argv.slice(1);
  const { acquireBackendInstanceLock } = await import(module);
  for (;;) {
    const lock = await acquireBackendInstanceLock(folder);
    if (lock) {
      const database = new DatabaseSync(folder + '/only-one.db');
      let found = '1';
      try {
        database.exec('PRAGMA busy_timeout = 0; BEGIN EXCLUSIVE');
      } catch {
        found = '2';
      }
      appendFileSync(folder + '/found', found);
      await wait(10 * Math.random());
      database.close();
      lock.release();
    }
    await wait(5 * Math.random());
  }
`;

test('there are never two holders, whoever is killed', { timeout: 60_000 }, async () => {
  const folder = userFolder();
  const found = join(folder, 'found');
  const module = join(import.meta.dirname, 'instanceLock.ts');
  // With `--eval`, `process.argv` holds no script path, so `slice(1)` in the contender yields the
  // module and the folder.
  const start = () =>
    spawn(process.execPath, ['--input-type=module', '--eval', CONTENDER, module, folder]);
  const contenders = [start(), start(), start(), start()];
  for (let kills = 0; kills < 20; kills += 1) {
    const holdsBefore = sizeOf(found);
    // Waits until a contender has taken the lock since the last kill. If a killed holder blocked
    // the lock for good, this would loop until the test times out.
    while (sizeOf(found) === holdsBefore) await wait(10);
    // The random delay lets kills hit different moments, such as holding, waiting or recovering.
    await wait(20 * Math.random());
    contenders.shift()?.kill('SIGKILL');
    contenders.push(start());
  }
  for (const contender of contenders) contender.kill('SIGKILL');
  // After the last exit nothing can be appended to the file that is read next.
  await Promise.all(contenders.map((contender) => once(contender, 'exit')));
  // A contender writes `2` if the database is already locked, so a single one proves two holders
  // at once.
  expect(readFileSync(found, 'utf8')).toMatch(/^1+$/);
});

/**
 * The file is missing until the first contender appends to it, which counts as size 0.
 */
const sizeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.size ?? 0;
