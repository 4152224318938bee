import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { env } from 'node:process';
import type { OutsideAddresses } from './system.ts';

/**
 * An opener that still runs after this time counts as successful, because some run until the
 * browser that they started has ended.
 */
const STARTED_AFTER_MS = 5_000;

type Opener = readonly [command: string, ...args: string[]];

/**
 * Opens web addresses in the user's own browser. An address is passed as an argument of its own,
 * not as a part of a shell command.
 */
export class OutsideBrowser implements OutsideAddresses {
  async open(address: string): Promise<void> {
    const { protocol, href } = new URL(address);
    if (protocol !== 'https:' && protocol !== 'http:') {
      throw new TypeError(`Not a web address: ${address}`);
    }
    for (const [command, ...args] of openers()) {
      if (await hasStarted(command, [...args, href])) return;
    }
    throw new Error(`No browser could be started for ${href}`);
  }
}

function openers(): readonly Opener[] {
  if (process.platform === 'darwin') return [['/usr/bin/open']];
  if (process.platform === 'win32') {
    const system = join(env['SystemRoot'] ?? 'C:\\Windows', 'System32');
    return [[join(system, 'rundll32.exe'), 'url.dll,FileProtocolHandler']];
  }
  return [['gio', 'open'], ['xdg-open']];
}

function hasStarted(command: string, args: readonly string[]): Promise<boolean> {
  const started = Promise.withResolvers<boolean>();
  // Gives the browser a process group of its own, so that it stays open when the program is ended
  // from its terminal.
  const opener = spawn(command, args, { stdio: 'ignore', detached: true });
  opener.on('error', () => started.resolve(false));
  opener.on('exit', (code) => started.resolve(code === 0));
  opener.unref();
  setTimeout(() => started.resolve(true), STARTED_AFTER_MS).unref();
  return started.promise;
}
