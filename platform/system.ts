import type { Listen } from './announcer.ts';
import type { AppWindow, Bounds } from './windows.ts';

/** Each method rejects if its question cannot be shown. */
export interface Dialogs {
  openFile(parent: AppWindow | null, options: OpenFileOptions): Promise<OpenFileAnswer>;
  saveFile(parent: AppWindow | null, options: SaveFileOptions): Promise<SaveFileAnswer>;
  showMessage(parent: AppWindow | null, options: MessageBoxOptions): Promise<MessageBoxAnswer>;
}

export interface FileFilter {
  readonly name: string;
  readonly extensions: readonly string[];
}

export interface OpenFileOptions {
  readonly title?: string;
  readonly choose: 'file' | 'folder';
  readonly filters?: readonly FileFilter[];
}

export interface OpenFileAnswer {
  readonly canceled: boolean;
  readonly filePaths: readonly string[];
}

export interface SaveFileOptions {
  readonly defaultName: string;
  readonly filters: readonly FileFilter[];
  /**
   * Whether a name that is taken is refused, instead of asking whether the file may be replaced.
   */
  readonly mustBeNew?: boolean;
}

export interface SaveFileAnswer {
  readonly canceled: boolean;
  readonly filePath?: string;
}

export interface MessageBoxOptions {
  readonly kind: 'error' | 'warning' | 'question';
  readonly title: string;
  readonly message: string;
  readonly detail: string;
  readonly buttons: readonly string[];
  readonly defaultButton: number;
  /**
   * The index of the button that counts as pressed if the user presses none, for example after
   * Escape.
   */
  readonly cancelButton: number;
  /** Closes the box when aborted. The answer is then `cancelButton`. */
  readonly signal?: AbortSignal;
}

export interface MessageBoxAnswer {
  readonly response: number;
}

export interface Displays {
  readonly all: readonly Display[];
  readonly primary: Display;
  readonly onAdded: Listen<Display>;
  readonly onRemoved: Listen<Display>;
  readonly onMetricsChanged: Listen<Display>;
}

export interface Display {
  readonly id: string;
  readonly name: string;
  readonly bounds: Bounds;
}

export interface Power {
  /**
   * Seconds since anyone touched the machine. In doubt the number is too high, so that a lock comes
   * too early rather than too late. Within a minute of the last touch, or after the clock was set
   * back, it may be too low.
   */
  idleSeconds(): number;
  readonly onSuspend: Listen<void>;
  readonly onResume: Listen<void>;
  /** May be announced more than once for the same lock. */
  readonly onScreenLocked: Listen<void>;
  readonly onScreenUnlocked: Listen<void>;
}

export interface Clipboard {
  /** The copied text. On Windows, each `\r\n` in it becomes `\n`. */
  readText(): Promise<string>;
  clear(): Promise<void>;
  /**
   * Clears the clipboard without a promise, for an exit that cannot wait for one. Does nothing
   * while the browser's hidden page is not open.
   */
  clearAtOnce(): void;
}

export interface OutsideAddresses {
  /**
   * Hands a web address to the system's browser. Rejects if that fails, as far as the system tells.
   */
  open(address: string): Promise<void>;
}
