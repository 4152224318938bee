import { type ChildProcess, spawn } from 'node:child_process';
import { channel } from 'node:diagnostics_channel';
import { accessSync, constants, mkdirSync, readlinkSync, rmSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { PlatformUnavailable } from '../application.ts';
import { usingFolder } from '../usingFolder.ts';
import { forbidLookups } from './browserLookups.ts';
import { CRASH_FOLDER, forbidRecords } from './browserMemory.ts';
import { DevtoolsConnection } from './devtoolsConnection.ts';
import { findBrowser, NO_BROWSER } from './findBrowser.js';
import { handToRunningBrowser } from './runningBrowser.ts';

/** Where hidden windows stand. Chromium has no window that is open and not on the desktop. */
export const OFF_SCREEN = -32_000;

/** Announces each connected browser to whoever was loaded into the process ahead of the program. */
const connected = channel('platform.browser-connected');

const START_TIMEOUT_MS = 30_000;
const ORPHAN_TIMEOUT_MS = 10_000;
const END_TIMEOUT_MS = 2_000;
const CLOSE_TIMEOUT_MS = 5_000;

/** The browser's own exit code for it. */
const PROFILE_IN_USE = 21;

/** An installed Chromium with a profile of its own, steered over the debugging pipe. */
export class BrowserProcess {
  readonly connection: DevtoolsConnection;
  readonly #executable: string;
  readonly #profileFolder: string;
  readonly #switches: readonly string[];
  readonly #ended: Promise<void>;
  readonly #child: ChildProcess;

  static async start(profileFolder: string): Promise<BrowserProcess> {
    const executable = findBrowser();
    if (executable === null) throw new PlatformUnavailable(NO_BROWSER);
    usingFolder(profileFolder, () => {
      mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
      accessSync(profileFolder, constants.W_OK);
      removeStaleProfileLock(profileFolder);
      forbidRecords(profileFolder);
      forbidLookups(profileFolder);
    });

    const giveUpAt = Date.now() + ORPHAN_TIMEOUT_MS;
    for (;;) {
      const browser = new BrowserProcess(executable, profileFolder);
      if (await browser.#answers()) {
        connected.publish(browser.connection);
        return browser;
      }
      // The browser of a killed run notices within moments that it is alone. Until it has left the
      // profile, a new one greets it, finds the profile taken or hangs. Any other end is a failure.
      const isPassing = [0, PROFILE_IN_USE, null].includes(await browser.#exitCode());
      if (!isPassing || Date.now() > giveUpAt) throw cannotStart(executable);
      await wait(200);
    }
  }

  private constructor(executable: string, profileFolder: string) {
    this.#executable = executable;
    this.#profileFolder = profileFolder;
    this.#switches = browserSwitches(profileFolder);
    this.#child = spawn(
      executable,
      [...this.#switches, '--remote-debugging-pipe', '--no-startup-window'],
      {
        stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
        // In a group of its own: Ctrl+C in the terminal ends the program, which then ends the browser.
        detached: true,
        // A crash would leave a piece of the page's memory among those of the person's own browser,
        // which could send it to its maker. In this folder it finds no place.
        env: { ...process.env, BREAKPAD_DUMP_LOCATION: join(profileFolder, CRASH_FOLDER) },
      },
    );
    this.#ended = new Promise((resolve) => {
      this.#child.once('exit', () => resolve());
      this.#child.once('error', () => resolve());
    });
    const [, , , toBrowser, fromBrowser] = this.#child.stdio;
    this.connection = new DevtoolsConnection(toBrowser as Writable, fromBrowser as Readable);
  }

  /**
   * Opens a window without tabs and address bar. It comes as a new page of the connection, or
   * `failed` is told that it never will.
   */
  openWindow(address: string, failed: (exitCode: number) => void): void {
    const switches = [...this.#switches, `--app=${address}`];
    handToRunningBrowser(this.#profileFolder, [this.#executable, ...switches]).then((isTaken) => {
      if (!isTaken) this.#launchAgain(switches, failed);
    });
  }

  /** A second launch hands its command line to the running browser and ends, half a second later. */
  #launchAgain(switches: readonly string[], failed: (exitCode: number) => void): void {
    const launcher = spawn(this.#executable, switches, { stdio: 'ignore', detached: true });
    launcher.once('error', () => failed(1));
    // Without a running browser it becomes one itself, which nobody steers or closes.
    this.#ended.then(() => launcher.kill('SIGKILL'));
    launcher.once('exit', (code) => {
      if (code !== 0) failed(code ?? 1);
    });
    launcher.unref();
  }

  /** Lets the browser write its profile to the end; one that hangs is stopped. */
  async close(): Promise<void> {
    this.connection.browser.send('Browser.close').catch(() => {});
    await Promise.race([this.#ended, wait(CLOSE_TIMEOUT_MS, undefined, { ref: false })]);
    this.#child.kill('SIGKILL');
  }

  /** How it ended by itself; null where it had to be stopped. */
  async #exitCode(): Promise<number | null> {
    // Its pipe closes a moment before it ends.
    await Promise.race([this.#ended, wait(END_TIMEOUT_MS, undefined, { ref: false })]);
    this.#child.kill('SIGKILL');
    return this.#child.exitCode;
  }

  #answers(): Promise<boolean> {
    const greeting = this.connection.browser.send('Browser.getVersion');
    const answered = greeting.then(
      () => true,
      () => false,
    );
    const tooLate = wait(START_TIMEOUT_MS, false, { ref: false });
    return Promise.race([answered, this.#ended.then(() => false), tooLate]);
  }
}

/** What any browser of the program is started with, whatever it shows. */
export function browserSwitches(profileFolder: string): string[] {
  return [
    `--user-data-dir=${profileFolder}`,
    `--window-position=${OFF_SCREEN},${OFF_SCREEN}`,
    // Plan data stays on the machine: the way out, also to this machine's own servers, leads through
    // a port on which nobody answers. Other switches for that put a warning above every page.
    '--proxy-server=127.0.0.1:9',
    '--proxy-bypass-list=<-loopback>',
    // A call to another browser would go past that port.
    '--webrtc-ip-handling-policy=disable_non_proxied_udp',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-domain-reliability',
    '--disable-sync',
    '--no-pings',
    // A planner asks none of a browser's own questions.
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-extensions',
    // A page that was left while it opened its database would be kept, and block it for all others.
    '--disable-features=BackForwardCache,Translate,MediaRouter,PasswordManagerOnboarding,AutofillServerCommunication',
    // The profile holds no passwords; without this the desktop would ask to unlock its keyring.
    '--password-store=basic',
    '--use-mock-keychain',
    // Chromium refuses its sandbox to root. Everyone else keeps it.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
  ];
}

/**
 * A killed browser leaves a lock that names its machine and process. Under another machine name
 * (a laptop in another network) the next browser would take the profile for somebody else's.
 */
function removeStaleProfileLock(profileFolder: string): void {
  const lock = join(profileFolder, 'SingletonLock');
  let owner: string;
  try {
    owner = readlinkSync(lock);
  } catch {
    return;
  }
  const [, host, processId] = /^(.*)-(\d+)$/.exec(owner) ?? [];
  if (host !== hostname() || !isRunning(Number(processId))) rmSync(lock, { force: true });
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}

function cannotStart(executable: string): PlatformUnavailable {
  const withoutDisplay =
    process.platform === 'linux' && !process.env['DISPLAY'] && !process.env['WAYLAND_DISPLAY'];
  return new PlatformUnavailable(
    withoutDisplay
      ? 'There is no display to open a window on: start the program from a desktop session.'
      : `The window could not be opened: ${executable} does not start.`,
  );
}
