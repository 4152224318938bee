import { setTimeout as wait } from 'node:timers/promises';
import type { Bounds, Size, WindowOptions } from '../windows.ts';
import { OFF_SCREEN } from './browserProcess.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import { visiblePlace } from './visiblePlace.ts';

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface PlacedWindow {
  readonly browser: DevtoolsSession;
  readonly windowId: number;
}

/**
 * The position and state that a window has, or will have once it is shown. A hidden window is kept
 * off the screen. Changes reach the browser one after another, in the order in which they were
 * requested.
 */
export class WindowPlacement {
  readonly #minimumSize: Size;
  readonly #placed = Promise.withResolvers<PlacedWindow>();
  #lastChange: Promise<void> = Promise.resolve();
  /** May lack a position until the window has been shown or moved. */
  #place: WindowOptions['bounds'];
  #isShown = false;
  #state: WindowState = 'normal';

  constructor({ bounds, minimumSize = { width: 0, height: 0 } }: WindowOptions) {
    this.#minimumSize = minimumSize;
    this.#place = bounds;
  }

  /** The last known or requested bounds of the window in the state `normal`. */
  get bounds(): Bounds {
    return { x: 0, y: 0, ...this.#place };
  }

  get isShown(): boolean {
    return this.#isShown;
  }

  get state(): WindowState {
    return this.#state;
  }

  async attach(browser: DevtoolsSession, targetId: string): Promise<void> {
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
    this.#placed.resolve({ browser, windowId });
    if (!this.#isShown) this.#change(standOffScreen(this.#place));
  }

  show(): Promise<void> {
    if (!this.#isShown) {
      this.#isShown = true;
      this.#change(async (placed) => {
        await this.#standVisibly(placed, this.#place);
        await setWindowState(placed, this.#state);
      });
    }
    return this.#lastChange;
  }

  hide(): void {
    if (!this.#isShown) return;
    this.#isShown = false;
    this.#change(standOffScreen(this.#place));
    // Moving the window off the screen is not enough, because some desktops keep a corner of every
    // window in sight.
    this.#change((placed) => setWindowState(placed, 'minimized'));
  }

  setBounds(bounds: Bounds): void {
    this.#place = bounds;
    if (this.#isShown) this.#change((placed) => stand(placed, bounds));
  }

  setState(state: WindowState): void {
    this.#state = state;
    if (this.#isShown) this.#change((placed) => setWindowState(placed, state));
  }

  /**
   * Updates the bounds and state of a visible window after its page has reported a change. `isLast`
   * is true for the report of a page that is being left.
   */
  reported(bounds: Bounds, isLast: boolean): void {
    if (!this.#isShown) return;
    if (isLast) {
      // The browser no longer knows the bounds of a closed window, so the page's own report counts.
      // A page that closes right after it was opened reports a width of 0.
      if (this.#state === 'normal' && bounds.width > 0) this.#place = bounds;
      return;
    }
    this.#change(async (placed) => {
      const { browser, windowId } = placed;
      // A new page first reports a window without size, so the browser is asked for the bounds.
      const { bounds: now } = await browser.send('Browser.getWindowBounds', { windowId });
      this.#state = now.windowState ?? 'normal';
      if (this.#state !== 'normal') return;
      const { left: x = 0, top: y = 0, width = 0, height = 0 } = now;
      this.#place = { x, y, width, height };
      const smallest = this.#minimumSize;
      if (width >= smallest.width && height >= smallest.height) return;
      await this.#standVisibly(placed, {
        x,
        y,
        width: Math.max(width, smallest.width),
        height: Math.max(height, smallest.height),
      });
    });
  }

  async #standVisibly(placed: PlacedWindow, wanted: WindowOptions['bounds']): Promise<void> {
    const { screenInfos } = await placed.browser.send('Emulation.getScreenInfos');
    const place = visiblePlace(wanted, screenInfos);
    this.#place = place;
    await stand(placed, place);
  }

  #change(change: (placed: PlacedWindow) => Promise<void>): void {
    // A change fails if the window closes meanwhile, and then no longer matters.
    this.#lastChange = this.#lastChange
      .then(() => this.#placed.promise)
      .then(change)
      .catch(() => {});
  }
}

function standOffScreen({ width, height }: Size): (placed: PlacedWindow) => Promise<void> {
  return (placed) => stand(placed, { x: OFF_SCREEN, y: OFF_SCREEN, width, height });
}

async function stand(placed: PlacedWindow, { x, y, width, height }: Bounds): Promise<void> {
  // The browser ignores new bounds for a window that is not in its normal state.
  await setWindowState(placed, 'normal');
  await restored(placed);
  const bounds = { left: x, top: y, width, height };
  await placed.browser.send('Browser.setWindowBounds', { windowId: placed.windowId, bounds });
}

/**
 * Waits until the desktop has restored a minimized window. Gives up after about a second, because
 * some desktops never do it.
 */
async function restored({ browser, windowId }: PlacedWindow): Promise<void> {
  for (let tries = 0; tries < 50; tries += 1) {
    const { bounds } = await browser.send('Browser.getWindowBounds', { windowId });
    if (bounds.windowState === 'normal') return;
    await wait(20);
  }
}

async function setWindowState(
  { browser, windowId }: PlacedWindow,
  state: WindowState,
): Promise<void> {
  const become = (windowState: WindowState) =>
    browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  await become('normal');
  // The browser refuses some direct changes, for example from `fullscreen` to `maximized`.
  if (state !== 'normal') await become(state);
}
