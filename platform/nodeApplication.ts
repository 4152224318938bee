import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { createAnnouncer } from './announcer.ts';
import type { Application, ApplicationFacts, QuitRequest } from './application.ts';
import { BrowserProcess } from './chromium/browserProcess.ts';
import type { BrowserWindows } from './chromium/browserWindows.ts';
import { SingleInstance } from './singleInstance.ts';
import { userFolders } from './userFolders.ts';

/** The program's folder, which distinguishes copies of the program in several folders. */
const SOURCES = join(import.meta.dirname, '..');

/**
 * How long the windows may take to close, with the last messages of their pages. After that the
 * program ends anyway.
 */
const WINDOW_CLOSE_TIMEOUT_MS = 5_000;

/** The program as a Node process with a browser of its own. */
export class NodeApplication implements Application {
  readonly facts: ApplicationFacts;
  readonly startArguments = process.argv.slice(2);
  readonly #windows: BrowserWindows;
  readonly #startServices: (browser: Promise<BrowserProcess>) => Promise<void>;
  #userDataFolder: string;
  #browser: BrowserProcess | null = null;
  #starting: Promise<void> | null = null;
  #instance: SingleInstance | null = null;
  #isEnding = false;

  readonly onSecondStart = createAnnouncer<readonly string[]>();
  /** Never announced here. It is for desktops that activate a program which has no window open. */
  readonly onActivate = createAnnouncer<void>();
  readonly onAllWindowsClosed = createAnnouncer<void>();
  readonly onQuitCalled = createAnnouncer<void>();
  readonly onExitCalled = createAnnouncer<number>();
  readonly onQuitRequested = createAnnouncer<QuitRequest>();
  readonly onAboutToQuit = createAnnouncer<void>();
  readonly onExiting = createAnnouncer<number>();
  readonly onWindowCreated: Application['onWindowCreated'];
  readonly onPageGone: Application['onPageGone'];
  readonly onChildGone: Application['onChildGone'];
  readonly onPageLoadFailed: Application['onPageLoadFailed'];

  constructor(
    { name, version }: { name: string; version: string },
    windows: BrowserWindows,
    startServices: (browser: Promise<BrowserProcess>) => Promise<void>,
  ) {
    const folders = userFolders();
    this.facts = {
      name,
      version,
      platform: process.platform,
      packaged: false,
      localDataFolder: folders.localData,
    };
    this.#userDataFolder = join(folders.settings, name);
    this.#windows = windows;
    this.#startServices = startServices;
    this.onWindowCreated = windows.onCreated;
    this.onPageGone = windows.onPageGone;
    this.onChildGone = windows.onChildGone;
    this.onPageLoadFailed = windows.onLoadFailed;
    windows.onAllClosed(() => {
      if (!this.#isEnding) this.onAllWindowsClosed.announce();
    });
    process.once('exit', (code) => {
      this.onExiting.announce(code);
      // The folder is released last, because the next start may use it at once.
      this.#instance?.release();
    });
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => this.quit());
  }

  get userDataFolder(): string {
    return this.#userDataFolder;
  }

  moveUserDataFolder(folder: string): void {
    if (this.#starting) throw new Error('The user-data folder was moved after the start');
    this.#userDataFolder = folder;
  }

  get isReady(): boolean {
    return this.#browser !== null;
  }

  whenReady(): Promise<void> {
    this.#starting ??= this.#start();
    return this.#starting;
  }

  async claimSingleInstance(argumentsToHandOver: readonly string[]): Promise<boolean> {
    const { name, version } = this.facts;
    const ownName = `${name} ${version} from ${SOURCES}`;
    const claimed = await SingleInstance.claim(
      this.#userDataFolder,
      ownName,
      argumentsToHandOver,
      (startArguments) => this.onSecondStart.announce(startArguments),
    );
    if (claimed instanceof SingleInstance) {
      this.#instance = claimed;
      return true;
    }
    process.stderr.write(`${alreadyOpen(name, ownName, claimed)}\n`);
    return false;
  }

  quit(): void {
    this.onQuitCalled.announce();
    // A plan file handed over from now on would be lost. A further start therefore waits until this
    // process has ended.
    this.#instance?.stopTaking();
    let isHeld = false;
    const hold = () => {
      isHeld = true;
    };
    this.onQuitRequested.announce({ hold });
    if (isHeld || this.#isEnding) return;
    this.#isEnding = true;
    this.#closeEverything().finally(() => this.exit());
  }

  exit(code = 0): void {
    this.onExitCalled.announce(code);
    process.exit(code);
  }

  async #start(): Promise<void> {
    const browser = BrowserProcess.start(join(this.#userDataFolder, 'browser-profile'));
    await this.#startServices(browser);
    this.#browser = await browser;
  }

  async #closeEverything(): Promise<void> {
    await Promise.race([this.#windows.closeAll(), wait(WINDOW_CLOSE_TIMEOUT_MS)]);
    this.onAboutToQuit.announce();
    await this.#browser?.close();
  }
}

/**
 * The message of a start that finds the program already open. Without it, the user could take the
 * window of another copy for the one just started.
 */
function alreadyOpen(name: string, ownName: string, owner: string): string {
  if (owner === ownName) return `${name} is already open: its window is in front now.`;
  // The open program may be an earlier version, which answers without its name.
  const other = owner.startsWith(name) ? owner : `Another copy of ${name}`;
  return `${other} is already open: its window is in front now. Close it to start ${ownName}.`;
}
