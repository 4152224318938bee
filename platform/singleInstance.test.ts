import { fork } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SingleInstance } from './singleInstance.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'instance-test-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

type Take = (startArguments: readonly string[]) => void;

const claim = (args: string[] = [], take: Take = () => {}, where = folder) =>
  SingleInstance.claim(where, 'Planner 1', args, take);

/** Claims the folder, and throws if another process holds it. */
async function hold(...claimed: Parameters<typeof claim>): Promise<SingleInstance> {
  const instance = await claim(...claimed);
  if (typeof instance === 'string') throw new Error(`The folder is held by ${instance}`);
  return instance;
}

test('a second claim hands its arguments to the first, until that one releases the folder', async () => {
  const taken: (readonly string[])[] = [];
  const first = await hold([], (args) => taken.push(args));
  expect(await claim(['--a', 'Pläne.json'])).toBe('Planner 1');
  expect(await claim()).toBe('Planner 1');
  expect(taken).toEqual([['--a', 'Pläne.json'], []]);
  first.release();
  (await hold()).release();
});

test.each(['', '["plan', '{"plan":1}', '[1]'])(
  'takes nothing from a start that sends %j',
  async (text) => {
    const taken = vi.fn();
    const first = await hold([], taken);
    const socket = connect(readFileSync(join(folder, 'instance-address'), 'utf8'));
    socket.end(text);
    socket.resume();
    await once(socket, 'close');
    expect(taken).not.toHaveBeenCalled();
    expect(await claim(['plan.json'])).toBe('Planner 1');
    expect(taken).toHaveBeenCalledWith(['plan.json']);
    first.release();
  },
);

test('a claim that comes while the owner is ending waits for the folder', async () => {
  const taken: (readonly string[])[] = [];
  const ending = await hold([], (args) => taken.push(args));
  ending.stopTaking();
  const next = hold(['plan.json']);
  setTimeout(() => ending.release(), 300);
  (await next).release();
  expect(taken).toEqual([]);
});

test('a killed owner leaves the folder free', async () => {
  const script = join(folder, 'owner.mts');
  writeFileSync(
    script,
    `import { SingleInstance } from ${JSON.stringify(join(import.meta.dirname, 'singleInstance.ts'))};
     await SingleInstance.claim(${JSON.stringify(folder)}, 'Planner 1', [], () => {});
     setInterval(() => {}, 1000);
     process.send('claimed');`,
  );
  const owner = fork(script, { execArgv: [] });
  await once(owner, 'message');
  owner.kill('SIGKILL');
  await once(owner, 'exit');
  (await hold()).release();
});

test.skipIf(process.platform === 'win32')('keeps its folder from other users', async () => {
  const own = join(folder, 'settings', 'program');
  const made = await hold([], undefined, own);
  expect(statSync(own).mode & 0o077).toBe(0);
  made.release();
  // Lets other users read the folder, as they may after it was copied from another disk.
  chmodSync(own, 0o755);
  const first = await hold([], undefined, own);
  expect(statSync(own).mode & 0o077).toBe(0);
  first.release();
});

test('says which folder cannot be used', async () => {
  writeFileSync(join(folder, 'file'), '');
  const inFile = join(folder, 'file', 'user-data');
  await expect(claim([], undefined, inFile)).rejects.toThrow(inFile);
});
