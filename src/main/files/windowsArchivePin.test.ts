import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openWindowsArchivePin } from './windowsArchivePin.ts';

/** Replaces the helper. Instead of a path, it gets a shell script that writes the answers. */
const HELPER = `#!/bin/sh
eval "$2"
`;
const answering = (...answers: string[]) =>
  `printf 'READY\\r\\n'
   for answer in ${answers.join(' ')}; do read command; test "$command" = VERIFY && echo $answer; done
   read command; test "$command" = CLOSE || exec sleep 60`;

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'archive-pin-'));
  writeFileSync(join(folder, 'helper'), HELPER);
  chmodSync(join(folder, 'helper'), 0o755);
});
afterAll(() => rmSync(folder, { recursive: true }));

const open = (script: string) => openWindowsArchivePin(script, () => join(folder, 'helper'));

test.skipIf(process.platform === 'win32')(
  'answers each question in turn, then lets go',
  async () => {
    const pin = await open(answering('MATCH', 'MISMATCH', 'PERHAPS'));
    const answers = [pin.verifyIdentity(), pin.verifyIdentity(), pin.verifyIdentity()];
    const closed = pin.close();
    expect(await Promise.allSettled(answers)).toMatchObject([
      { value: true },
      { value: false },
      { reason: { reason: 'move_failed' } },
    ]);
    await closed;
    await pin.close();
    await expect(pin.verifyIdentity()).rejects.toMatchObject({ reason: 'move_failed' });
  },
);

test.skipIf(process.platform === 'win32').each([
  ['HELLO first', 'echo HELLO; exec sleep 60', 'move_failed'],
  ['nothing, and ends', 'echo "Windows error 50" >&2', 'unsupported_destination'],
])('is not opened by a helper that says %s', async (_case, script, reason) => {
  await expect(open(script)).rejects.toMatchObject({ reason });
});

test.skipIf(process.platform === 'win32')(
  'a helper that is gone fails every question',
  async () => {
    const pin = await open('echo READY');
    await expect(pin.verifyIdentity()).rejects.toThrow();
    await expect(pin.close()).rejects.toMatchObject({ reason: 'move_failed' });
  },
);

test('a helper that cannot start is told as such', async () => {
  await expect(openWindowsArchivePin('archive', () => folder)).rejects.toMatchObject({
    reason: 'move_failed',
  });
  await expect(openWindowsArchivePin('archive')).rejects.toMatchObject({
    reason: 'helper_unavailable',
  });
});
