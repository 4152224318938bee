import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';

/**
 * Finds a display for the windows of a test: a virtual one if Xvfb is installed, so that the test
 * neither needs a desktop nor disturbs one, else the desktop's own. `close` ends only a virtual
 * one.
 */
export async function openVirtualDisplay(): Promise<{ name: string; close(): void }> {
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1600x1100x24', '-nolisten', 'tcp'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  const number = await new Promise<string | null>((resolve) => {
    server.once('error', () => resolve(null));
    server.once('exit', () => resolve(null));
    (server.stdio[3] as Readable).once('data', (text) => resolve(String(text).trim()));
  });
  if (number !== null) return { name: `:${number}`, close: () => server.kill() };

  const name = process.env['DISPLAY'];
  if (!name && process.platform === 'linux') {
    throw new Error(
      'Tests of real windows need a display: install Xvfb, or run them in a desktop.',
    );
  }
  return { name: name ?? '', close: () => {} };
}
