/*
 * Plays the desktop for tests, without real windows or a real program to quit. The program gets
 * `platform`, whose methods note in fields of `FakeDesktop` what it asks for. A test fills queues
 * such as `nextResponses` beforehand, and calls `announce` to play an event. `FakeApplication`
 * plays the program's life: the closing of the last window is announced there, the program's own
 * listener then calls `quit`, and listeners of `onQuitRequested` can hold it.
 */
import { createAnnouncer } from '#platform/announcer.ts';
import type { Application, ChildGone, PageGone, QuitRequest } from '#platform/application.ts';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { MessageHandler } from '#platform/messages.ts';
import type { Dialogs, Display, MessageBoxOptions } from '#platform/system.ts';
import type { UpdaterSettings } from '#platform/updater.ts';
import type { AppWindow, WindowOptions } from '#platform/windows.ts';
import { FakeWindow } from './fakeWindow.ts';

/** A row of a table of channels. */
interface Asked {
  readonly channel: string;
}

/**
 * A platform without a real desktop. A test announces its events and reads what the program has
 * asked of it. Parts that no test has needed yet are missing, so that using them fails.
 */
export class FakeDesktop {
  readonly application: FakeApplication;
  readonly openWindows: FakeWindow[] = [];
  /** The program's handlers for requests, by channel. */
  readonly handlers = new Map<string, MessageHandler>();
  /** The program's listeners for messages without an answer, by channel. */
  readonly sentListeners = new Map<string, MessageHandler>();
  /**
   * The displays stand side by side: each is 1600 wide, so the second starts at x 1600. `primary`
   * has the values of the first entry but is another object, so compare them by `id`.
   */
  readonly displays = {
    all: [display('1', 0), display('2', 1600)],
    primary: display('1', 0),
    onAdded: createAnnouncer<Display>(),
    onRemoved: createAnnouncer<Display>(),
    onMetricsChanged: createAnnouncer<Display>(),
  };
  /**
   * `idleSeconds` reads `this.idle` at each call, so a test can change `idle` while the program
   * runs.
   */
  readonly power = {
    idle: 0,
    idleSeconds(): number {
      return this.idle;
    },
    onSuspend: createAnnouncer<void>(),
    onResume: createAnnouncer<void>(),
    onScreenLocked: createAnnouncer<void>(),
    onScreenUnlocked: createAnnouncer<void>(),
  };
  readonly updater = {
    settings: null as UpdaterSettings | null,
    checks: 0,
    configure(settings: UpdaterSettings): void {
      this.settings = settings;
    },
    async check(): Promise<void> {
      this.checks += 1;
    },
    quitAndInstall: () => {},
    onAvailable: createAnnouncer<{ readonly version: string }>(),
    onDownloaded: createAnnouncer<{ readonly version: string; readonly filePath: string }>(),
    onError: createAnnouncer<Error>(),
  };
  allowsPrintPreviews = true;
  readonly openedAddresses: string[] = [];
  /**
   * The message boxes that were shown. Each is answered with the next of `nextResponses`, or
   * canceled if there is none.
   */
  readonly messageBoxes: MessageBoxOptions[] = [];
  readonly nextResponses: number[] = [];
  /**
   * The paths that are chosen in the next file dialogs, one after another. Further dialogs are
   * canceled.
   */
  readonly chosenPaths: string[] = [];

  constructor(userDataFolder: string, startArguments: readonly string[] = []) {
    this.application = new FakeApplication(userDataFolder, startArguments);
  }

  /**
   * Each read builds a new object over the same state, so a copy that a test extends still shares
   * the handlers and windows. The cast hides the missing parts from the type checker.
   */
  get platform(): DesktopPlatform {
    const { application, displays, power, updater, openWindows } = this;
    const platform: Partial<DesktopPlatform> = {
      application,
      displays,
      power,
      updater,
      windows: {
        all: openWindows,
        create: (options) => this.#createWindow(options),
        allowPrintPreviews: (areAllowed) => {
          this.allowsPrintPreviews = areAllowed;
        },
      },
      appScheme: { register: () => {}, handle: () => {} },
      messages: {
        // Both kinds of request share one map, and a later handler for a channel replaces the
        // earlier one.
        handle: (channel, handler) => this.handlers.set(channel, handler),
        handleBlocking: (channel, handler) => this.handlers.set(channel, handler),
        onSent: (channel, listener) => {
          this.sentListeners.set(channel, listener);
          return () => this.sentListeners.delete(channel);
        },
      },
      dialogs: {
        showMessage: async (_parent, options) => {
          this.messageBoxes.push(options);
          // `??` lets a response of 0, the first button, count as an answer. With `nextResponses`
          // at `[2]`, the first box gets 2 and the next one its `cancelButton`.
          return { response: this.nextResponses.shift() ?? options.cancelButton };
        },
        openFile: async () => {
          const filePaths = this.chosenPaths.splice(0, 1);
          return { canceled: filePaths.length === 0, filePaths };
        },
        // Takes from the same list as `openFile`, so a test must queue the paths in the order in
        // which the dialogs open.
        saveFile: async () => {
          const [filePath = ''] = this.chosenPaths.splice(0, 1);
          return { canceled: filePath === '', filePath };
        },
      } satisfies Dialogs,
      outsideAddresses: { open: async (address) => void this.openedAddresses.push(address) },
    };
    return platform as DesktopPlatform;
  }

  /** Sends a request as a page of the program does, and returns the answer. */
  ask(window: AppWindow, { channel }: Asked, ...values: readonly unknown[]): unknown {
    const sender = { window, frameAddress: 'planner://app/' };
    // A channel without a handler gives `undefined`, not an error.
    return this.handlers.get(channel)?.(sender, ...values);
  }

  #createWindow(options: WindowOptions): AppWindow {
    const window = new FakeWindow(options);
    this.openWindows.push(window);
    window.onClosed(() => {
      this.openWindows.splice(this.openWindows.indexOf(window), 1);
      if (this.openWindows.length === 0) this.application.onAllWindowsClosed.announce();
    });
    // By now the window is listed and its closing is followed, so a listener can rely on both. The
    // caller of `create` gets the window only after this.
    this.application.onWindowCreated.announce(window);
    return window;
  }
}

function display(id: string, x: number): Display {
  return { id, name: `Display ${id}`, bounds: { x, y: 0, width: 1600, height: 1200 } };
}

export class FakeApplication implements Application {
  readonly facts: Application['facts'];
  readonly startArguments: readonly string[];
  userDataFolder: string;
  isReady = false;
  isFirstInstance = true;
  /** How the program ended: by a quit that nobody held, or with this exit code. */
  ended: 'quit' | number | null = null;

  readonly onSecondStart = createAnnouncer<readonly string[]>();
  readonly onActivate = createAnnouncer<void>();
  readonly onWindowCreated = createAnnouncer<AppWindow>();
  readonly onAllWindowsClosed = createAnnouncer<void>();
  readonly onPageGone = createAnnouncer<PageGone>();
  readonly onChildGone = createAnnouncer<ChildGone>();
  readonly onPageLoadFailed = createAnnouncer<AppWindow>();
  readonly onQuitCalled = createAnnouncer<void>();
  readonly onExitCalled = createAnnouncer<number>();
  readonly onQuitRequested = createAnnouncer<QuitRequest>();
  readonly onAboutToQuit = createAnnouncer<void>();
  readonly onExiting = createAnnouncer<number>();

  constructor(userDataFolder: string, startArguments: readonly string[]) {
    this.userDataFolder = userDataFolder;
    this.startArguments = startArguments;
    // As `packaged` is true, `startDesktop` does not import the setup, and errors are not copied
    // to standard error.
    this.facts = {
      name: 'Corvanta Kestrix',
      version: '1.0.0',
      platform: process.platform,
      packaged: true,
      localDataFolder: userDataFolder,
    };
  }

  /**
   * `facts.localDataFolder` keeps the folder given at construction.
   */
  moveUserDataFolder(folder: string): void {
    this.userDataFolder = folder;
  }
  async whenReady(): Promise<void> {
    this.isReady = true;
  }
  async claimSingleInstance(): Promise<boolean> {
    return this.isFirstInstance;
  }

  /**
   * A listener must call `hold` before `announce` returns, because the flag is read right after
   * it. A held quit leaves `ended` as it was, and the program has to call `quit` again.
   * `onAboutToQuit` and `onExiting` are not announced here; a test does that itself.
   */
  quit(): void {
    let isHeld = false;
    const hold = () => {
      isHeld = true;
    };
    this.onQuitRequested.announce({ hold });
    if (!isHeld) this.ended ??= 'quit';
  }
  exit(code = 0): void {
    // The first end counts: after a quit that nobody held, `exit(1)` leaves 'quit' in place. An
    // `exit(0)` is kept too, since 0 is not null.
    this.ended ??= code;
  }
}
