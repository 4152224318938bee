import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  assertWindowsDurableMoveDirectory,
  assertWindowsDurableMoveDirectorySync,
  durableMoveWindows,
  durableMoveWindowsSync,
} from './windowsDurableMove.ts';
import { resolveWindowsDurableMoveHelper } from './windowsDurableMoveHelper.ts';

const onWindows = process.platform === 'win32';

/**
 * Replaces the helper. It succeeds for the path "free" and never stops writing for "flood". Any
 * other path is the number of the Windows error with which it fails.
 */
const HELPER = `#!/bin/sh
for last; do :; done
case "$1 $last" in
  "--replace free" | "--no-replace free" | "--validate-directory free") exit 0 ;;
  *flood) exec yes >&2 ;;
  *) echo "Windows error $last" >&2; exit 1 ;;
esac
`;

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'durable-move-'));
  writeFileSync(join(folder, 'helper'), HELPER);
  chmodSync(join(folder, 'helper'), 0o755);
});
afterAll(() => rmSync(folder, { recursive: true }));

test.skipIf(onWindows).each([
  ['free', undefined],
  ['80', 'destination_exists'],
  ['183', 'destination_exists'],
  ['50', 'unsupported_destination'],
  ['5', 'move_failed'],
  ['flood', 'move_failed'],
])('a helper that says %s means %s', async (destination, reason) => {
  const findHelper = () => join(folder, 'helper');
  const attempts = [
    async () => durableMoveWindowsSync('source', destination, true, findHelper),
    async () => assertWindowsDurableMoveDirectorySync(destination, findHelper),
    () => durableMoveWindows('source', destination, false, findHelper),
    () => assertWindowsDurableMoveDirectory(destination, findHelper),
  ];
  for (const attempt of attempts) {
    expect(await attempt().catch((error) => error.reason)).toBe(reason);
  }
});

test.skipIf(onWindows)('no other system has a helper', async () => {
  const refusal = { reason: 'helper_unavailable' };
  await expect(durableMoveWindows('a', 'b', true)).rejects.toMatchObject(refusal);
  expect(() => durableMoveWindowsSync('a', 'b', true)).toThrow(expect.objectContaining(refusal));
});

test.each([
  ['no resources', undefined, '/res/app/main', '/repo/build/generated/durable-move.exe'],
  ['the packaged program', '/res', '/res/app', '/res/durable-move.exe'],
  ['a folder of it', '/res', '/res/app/..main', '/res/durable-move.exe'],
  ['a folder beside it', '/res', '/res/application', '/repo/build/generated/durable-move.exe'],
  ['the folder above it', '/res', '/res', '/repo/build/generated/durable-move.exe'],
])('with %s the helper has one place', (_case, resources, moduleFolder, helper) => {
  const find = (exists: (path: string) => boolean) =>
    resolveWindowsDurableMoveHelper(resources, moduleFolder, '/repo', exists);
  expect(find(() => true)).toBe(join(helper));
  expect(() => find((path) => path !== join(helper))).toThrow('helper_unavailable');
});
