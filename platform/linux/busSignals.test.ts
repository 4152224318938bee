import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const soon = { timeout: 10_000 };

test.runIf(process.platform === 'linux')(
  'a killed program leaves no listener behind',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'bus-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    // `exec` turns the shell into `sleep` under the same process id, so the number written to
    // `dbus-monitor.pid` stays the one to watch.
    const listener = '#!/bin/sh\necho $$ > "$0.pid"\nexec sleep 60\n';
    writeFileSync(join(folder, 'dbus-monitor'), listener, { mode: 0o755 });
    const listenerId = () => {
      const file = join(folder, 'dbus-monitor.pid');
      return existsSync(file) ? Number(readFileSync(file, 'utf8')) : 0;
    };

    const module = new URL('busSignals.ts', import.meta.url);
    const script = `import { listenToBus } from '${module}'; listenToBus('system', [], () => {});`;
    const program = spawn(process.execPath, ['--input-type=module', '--eval', script], {
      env: { ...process.env, PATH: `${folder}${delimiter}${process.env['PATH']}` },
    });
    // Zero means that the number is not written yet. Killing the program earlier would test
    // nothing.
    await expect.poll(listenerId, soon).toBeGreaterThan(0);
    program.kill('SIGKILL');
    await once(program, 'exit');
    await expect.poll(() => isRunning(listenerId()), soon).toBe(false);
  },
  30_000,
);

/**
 * A process that has ended may stay listed until its parent asks for it, but then its command line
 * is empty.
 */
function isRunning(processId: number): boolean {
  try {
    return readFileSync(`/proc/${processId}/cmdline`, 'utf8') !== '';
  } catch {
    return false;
  }
}
