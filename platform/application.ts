import type { Listen } from './announcer.ts';
import type { AppWindow } from './windows.ts';

/** The life of the process: from its start arguments to its exit. */
export interface Application {
  readonly facts: ApplicationFacts;
  /** The command-line arguments after the script. */
  readonly startArguments: readonly string[];

  readonly userDataFolder: string;
  /** Must be called before `whenReady`, because the browser's profile lies in this folder. */
  moveUserDataFolder(folder: string): void;

  readonly isReady: boolean;
  /**
   * Starts the browser at the first call. Rejects with a `PlatformUnavailable` if it cannot start.
   */
  whenReady(): Promise<void>;

  /**
   * Claims the user-data folder for this process. The result is false if another process holds the
   * folder and has received the arguments through its `onSecondStart`. If that process accepts no
   * arguments, for example because it is ending, this one waits for the folder.
   */
  claimSingleInstance(argumentsToHandOver: readonly string[]): Promise<boolean>;

  /**
   * Asks the program to end. Every call announces `onQuitRequested`. If no listener holds the
   * request, the windows close, `onAboutToQuit` follows, and then the process exits.
   */
  quit(): void;
  /**
   * Ends the process at once, without `onQuitRequested` and without closing the windows first.
   * `onExiting` still comes.
   */
  exit(code?: number): void;

  readonly onSecondStart: Listen<readonly string[]>;
  readonly onActivate: Listen<void>;
  readonly onWindowCreated: Listen<AppWindow>;
  readonly onAllWindowsClosed: Listen<void>;
  readonly onPageGone: Listen<PageGone>;
  readonly onChildGone: Listen<ChildGone>;
  readonly onPageLoadFailed: Listen<AppWindow>;

  readonly onQuitCalled: Listen<void>;
  readonly onExitCalled: Listen<number>;
  readonly onQuitRequested: Listen<QuitRequest>;
  /**
   * Announced after `quit`, once all windows are closed or have taken too long to close. Listeners
   * must finish before they return, because nothing waits for their promises.
   */
  readonly onAboutToQuit: Listen<void>;
  /**
   * Announced last, after `quit` as well as after `exit`. Listeners must finish before they return,
   * because nothing waits for their promises.
   */
  readonly onExiting: Listen<number>;
}

export interface ApplicationFacts {
  readonly name: string;
  readonly version: string;
  readonly platform: NodeJS.Platform;
  /** False when the program runs from its sources. */
  readonly packaged: boolean;
  /** The folder in which programs store local data of this user, such as caches. */
  readonly localDataFolder: string;
}

export interface QuitRequest {
  /** Stops this `quit`. The listener calls `quit` again once the program may end. */
  hold(): void;
}

export type PageGoneReason =
  | 'clean-exit'
  | 'abnormal-exit'
  | 'killed'
  | 'crashed'
  | 'oom'
  | 'launch-failed'
  | 'integrity-failure';

export interface PageGone {
  readonly window: AppWindow;
  readonly reason: PageGoneReason;
  readonly exitCode: number;
}

export interface ChildGone {
  readonly type: string;
  readonly reason: PageGoneReason | 'unknown';
  /**
   * Missing for the browser's helper processes. 0 if the browser has crashed or hangs, because
   * its exit code is unknown then.
   */
  readonly exitCode?: number;
}

/** The program cannot start. The message tells the user why, and often what to do about it. */
export class PlatformUnavailable extends Error {
  override readonly name = 'PlatformUnavailable';
}
