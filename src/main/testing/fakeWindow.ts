/*
 * Stands in for an application window in tests without opening one. Commands such as load, send
 * and maximize update public fields or append to public lists, which a test then reads. They
 * announce nothing themselves: a test fires the events through the announcers. The exception is
 * close(), which announces two of them, and destroy() takes the same path.
 */
import { createAnnouncer } from '#platform/announcer.ts';
import type {
  AppWindow,
  Bounds,
  ConsoleMessage,
  NavigationAsked,
  NavigationStart,
  WindowOptions,
} from '#platform/windows.ts';

/** A window that keeps what it was told, and whose events a test announces. */
export class FakeWindow implements AppWindow {
  readonly options: WindowOptions;
  readonly loaded: string[] = [];
  readonly sent: { channel: string; payload: unknown }[] = [];
  focusCount = 0;
  reloads = 0;

  bounds: Bounds;
  isVisible = false;
  isMinimized = false;
  isMaximized = false;
  isFullScreen = false;
  isDestroyed = false;

  readonly onReadyToShow = createAnnouncer<void>();
  readonly onLoadFinished = createAnnouncer<void>();
  readonly onNavigationStart = createAnnouncer<NavigationStart>();
  readonly onNavigationAsked = createAnnouncer<NavigationAsked>();
  readonly onNewWindowAsked = createAnnouncer<string>();
  readonly onConsoleMessage = createAnnouncer<ConsoleMessage>();
  readonly onUnresponsive = createAnnouncer<void>();
  readonly onClose = createAnnouncer<void>();
  readonly onClosed = createAnnouncer<void>();

  constructor(options: WindowOptions) {
    this.options = options;
    // The spread comes last, so given bounds win over the zeros: an x of 5 without a y becomes x
    // 5, y 0.
    this.bounds = { x: 0, y: 0, ...options.bounds };
  }

  load(address: string): void {
    this.loaded.push(address);
  }
  reload(): void {
    this.reloads += 1;
  }
  send(channel: string, payload?: unknown): void {
    this.sent.push({ channel, payload });
  }

  async show(): Promise<void> {
    this.isVisible = true;
  }
  hide(): void {
    this.isVisible = false;
  }
  focus(): void {
    this.focusCount += 1;
  }
  restore(): void {
    this.isMinimized = false;
  }
  maximize(): void {
    this.isMaximized = true;
  }
  setBounds(bounds: Bounds): void {
    this.bounds = bounds;
  }
  setFullScreen(fullScreen: boolean): void {
    this.isFullScreen = fullScreen;
  }

  close(): void {
    if (this.isDestroyed) return;
    // onClose is announced while isDestroyed is still false, onClosed once it is true. After that,
    // another close() announces neither.
    this.onClose.announce();
    this.isDestroyed = true;
    this.onClosed.announce();
  }
  destroy(): void {
    this.close();
  }

  printToPdf(): Promise<Uint8Array> {
    // This throws at once instead of returning a rejected promise, so a .catch() on the result
    // would not run.
    throw new Error('A window that shows nothing prints nothing');
  }
}
