import type { Listen } from './announcer.ts';
import type { AppWindow } from './windows.ts';

/** The life of the process: from its start arguments to its exit. */
export interface Application {
  readonly facts: ApplicationFacts;
  /** What the program was started with, without the runtime and the script. */
  readonly startArguments: readonly string[];

  readonly userDataFolder: string;
  /** Must be called before `whenReady`, because the browser's profile lies in this folder. */
  moveUserDataFolder(folder: string): void;

  readonly isReady: boolean;
  /** Starts the browser, once. Rejects with a `PlatformUnavailable` where it cannot start. */
  whenReady(): Promise<void>;

  /**
   * Makes this process the only one that uses its user-data folder. If another process already
   * does, that process receives the arguments through `onSecondStart`, and the result is false.
   */
  claimSingleInstance(argumentsToHandOver: readonly string[]): Promise<boolean>;

  /**
   * Asks the program to end. Every call raises `onQuitRequested` anew; when nobody holds the
   * request, the windows close, `onAboutToQuit` follows, and then the process exits.
   */
  quit(): void;
  /** Ends at once: no request, no closing of windows. `onExiting` still comes. */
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
   * Announced once all windows are closed. Listeners must finish before they return, because
   * nothing waits for their promises.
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
  /** Where programs of this user keep caches and downloads. */
  readonly localDataFolder: string;
}

export interface QuitRequest {
  /** Keeps the program running. The listener calls `quit` again once the program may end. */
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
  /** Absent where nobody can tell. */
  readonly exitCode?: number;
}

/** The desktop lacks what the program needs. The message tells the user what to do about it. */
export class PlatformUnavailable extends Error {
  override readonly name = 'PlatformUnavailable';
}
