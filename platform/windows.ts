import type { Listen } from './announcer.ts';

export interface Windows {
  /** The window exists at once and is hidden until `show`. Its page starts with `load`. */
  create(options: WindowOptions): AppWindow;
  readonly all: readonly AppWindow[];
  /**
   * Allows or forbids print previews. A preview covers its window and keeps showing what is to be
   * printed, whatever the page shows meanwhile. Forbidding previews also closes the open ones.
   */
  allowPrintPreviews(areAllowed: boolean): void;
}

export interface WindowOptions {
  /** Without a position, the window is centered on the primary display. */
  readonly bounds: { readonly x?: number; readonly y?: number } & Size;
  readonly minimumSize?: Size;
  /**
   * The path of the bridge script, which runs before the scripts of each page that the window
   * loads.
   */
  readonly bridgeScript: string;
  /** Texts that the bridge script can read before it asks for anything. */
  readonly pageArguments?: readonly string[];
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Bounds extends Size {
  readonly x: number;
  readonly y: number;
}

export interface AppWindow {
  load(address: string): void;
  reload(): void;
  /** Sends a message to the listeners of the channel in the page that the window shows now. */
  send(channel: string, payload?: unknown): void;

  /** Also brings the window to the front. Resolves once the window is in its place. */
  show(): Promise<void>;
  hide(): void;
  focus(): void;
  restore(): void;
  maximize(): void;
  /**
   * On a hidden window, `restore`, `maximize`, `setBounds` and `setFullScreen` take effect when it
   * is shown.
   */
  setBounds(bounds: Bounds): void;
  setFullScreen(fullScreen: boolean): void;

  /**
   * The last known or requested bounds of the window in its normal state, neither minimized,
   * maximized nor in full screen. Still available at `onClose`.
   */
  readonly bounds: Bounds;
  readonly isVisible: boolean;
  readonly isMinimized: boolean;
  readonly isMaximized: boolean;
  /** True from `onClosed` on. */
  readonly isDestroyed: boolean;

  /** Closes the window. The page may still send its last messages. */
  close(): void;
  /** Closes the window without waiting for its page, whose last messages are ignored. */
  destroy(): void;

  printToPdf(options: PdfOptions): Promise<Uint8Array>;

  /** The page has loaded for the first time. This happens even while the window is hidden. */
  readonly onReadyToShow: Listen<void>;
  readonly onLoadFinished: Listen<void>;
  readonly onNavigationStart: Listen<NavigationStart>;
  /** The page requests a document from an address. Not announced for `load` and `reload`. */
  readonly onNavigationAsked: Listen<NavigationAsked>;
  /**
   * The user wanted to open an address in a new window. No window opens, but the listener may open
   * the address elsewhere.
   */
  readonly onNewWindowAsked: Listen<string>;
  readonly onConsoleMessage: Listen<ConsoleMessage>;
  readonly onUnresponsive: Listen<void>;
  /**
   * The window is closing. Its bounds are still known, and its last messages have been handled,
   * unless `destroy` closes it.
   */
  readonly onClose: Listen<void>;
  readonly onClosed: Listen<void>;
}

export interface NavigationStart {
  readonly mainFrame: boolean;
  readonly sameDocument: boolean;
}

export interface NavigationAsked {
  readonly address: string;
  cancel(): void;
}

export interface ConsoleMessage {
  /** 0 for details, 1 for information, 2 for warnings, 3 for errors. */
  readonly level: 0 | 1 | 2 | 3;
}

export interface PdfOptions {
  readonly pageSize: 'A4' | 'Letter';
  readonly marginsInInches: {
    readonly top: number;
    readonly bottom: number;
    readonly left: number;
    readonly right: number;
  };
  readonly background: boolean;
  readonly headerHtml: string;
  readonly footerHtml: string;
}
