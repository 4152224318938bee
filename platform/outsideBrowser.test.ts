import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { OutsideBrowser } from './outsideBrowser.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'openers-'));
  vi.stubEnv('PATH', folder);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

function putOpener(name: string, exitCode: number): void {
  const script = `#!/bin/sh\nprintf '%s|' "$@" > '${folder}/opened'\nexit ${exitCode}\n`;
  writeFileSync(join(folder, name), script, { mode: 0o755 });
}

const ADDRESS = `https://example.com/a%20b?x=1&y=$(touch%20z);#part`;
const outside = new OutsideBrowser();

test.runIf(process.platform === 'linux')(
  'tries one opener after the other, with the exact address',
  async () => {
    await expect(outside.open(ADDRESS)).rejects.toThrow('No browser could be started');
    putOpener('gio', 2);
    putOpener('xdg-open', 0);
    await outside.open(ADDRESS);
    expect(readFileSync(join(folder, 'opened'), 'utf8')).toBe(`${ADDRESS}|`);
  },
);

test('opens nothing but web addresses', async () => {
  putOpener('gio', 0);
  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', '--help']) {
    await expect(outside.open(address)).rejects.toThrow(TypeError);
  }
  expect(existsSync(join(folder, 'opened'))).toBe(false);
});
