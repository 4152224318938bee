import type { Bounds, WindowOptions } from '../windows.ts';
import { OFF_SCREEN } from './browserProcess.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface PlacedPage {
  readonly browser: DevtoolsSession;
  readonly page: DevtoolsSession;
  readonly windowId: number;
}

/**
 * Where a window stands, or will stand once it shows: a hidden one waits off the desktop. Changes
 * reach the browser one after another, in the order in which they were asked for.
 */
export class WindowPlacement {
  readonly #minimumSize: WindowOptions['minimumSize'];
  readonly #placed = Promise.withResolvers<PlacedPage>();
  #lastChange: Promise<void> = Promise.resolve();
  #bounds: Bounds;
  #isChosen: boolean;
  #isShown = false;
  #state: WindowState = 'normal';

  constructor({ bounds: { x, y, width, height }, minimumSize }: WindowOptions) {
    this.#minimumSize = minimumSize;
    this.#isChosen = x !== undefined && y !== undefined;
    this.#bounds = { x: x ?? 0, y: y ?? 0, width, height };
  }

  /** The last known place of the window while it was neither maximized nor in full screen. */
  get bounds(): Bounds {
    return this.#bounds;
  }

  get isShown(): boolean {
    return this.#isShown;
  }

  get state(): WindowState {
    return this.#state;
  }

  async attach(browser: DevtoolsSession, page: DevtoolsSession, targetId: string): Promise<void> {
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
    this.#placed.resolve({ browser, page, windowId });
    if (!this.#isShown) this.#change(standOffScreen(this.#bounds));
  }

  show(): void {
    if (this.#isShown) return;
    this.#isShown = true;
    this.#change(async (placed) => {
      if (!this.#isChosen) {
        this.#bounds = await centred(this.#bounds, placed.page);
        this.#isChosen = true;
      }
      await stand(placed, this.#bounds);
      await take(placed, this.#state);
    });
  }

  hide(): void {
    if (!this.#isShown) return;
    this.#isShown = false;
    this.#change(standOffScreen(this.#bounds));
  }

  setBounds(bounds: Bounds): void {
    this.#bounds = bounds;
    this.#isChosen = true;
    if (this.#isShown) this.#change((placed) => stand(placed, bounds));
  }

  setState(state: WindowState): void {
    this.#state = state;
    if (this.#isShown) this.#change((placed) => take(placed, state));
  }

  /** The page tells where it stands, at each change and for a last time when it goes. */
  reported(bounds: Bounds, isLast: boolean): void {
    if (!this.#isShown) return;
    if (isLast) {
      if (this.#state === 'normal') this.#bounds = bounds;
      return;
    }
    this.#change(async (placed) => {
      const { windowId } = placed;
      const now = await placed.browser.send('Browser.getWindowBounds', { windowId });
      this.#state = now.bounds.windowState ?? 'normal';
      if (this.#state !== 'normal') return;
      this.#bounds = atLeast(this.#minimumSize, bounds);
      if (this.#bounds !== bounds) await stand(placed, this.#bounds);
    });
  }

  #change(change: (placed: PlacedPage) => Promise<void>): void {
    // A window that closes meanwhile fails the change, and nobody needs it any more.
    this.#lastChange = this.#lastChange
      .then(() => this.#placed.promise)
      .then(change)
      .catch(() => {});
  }
}

function standOffScreen({ width, height }: Bounds): (placed: PlacedPage) => Promise<void> {
  return (placed) => stand(placed, { x: OFF_SCREEN, y: OFF_SCREEN, width, height });
}

async function stand(placed: PlacedPage, { x, y, width, height }: Bounds): Promise<void> {
  // The browser refuses bounds to any window that is not in its normal state.
  await take(placed, 'normal');
  const bounds = { left: x, top: y, width, height };
  await placed.browser.send('Browser.setWindowBounds', { windowId: placed.windowId, bounds });
}

async function take({ browser, windowId }: PlacedPage, state: WindowState): Promise<void> {
  const become = (windowState: WindowState) =>
    browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  await become('normal');
  // No other state leads straight to the next.
  if (state !== 'normal') await become(state);
}

function atLeast(size: WindowOptions['minimumSize'], bounds: Bounds): Bounds {
  if (!size || (bounds.width >= size.width && bounds.height >= size.height)) return bounds;
  const width = Math.max(bounds.width, size.width);
  const height = Math.max(bounds.height, size.height);
  return { ...bounds, width, height };
}

/** In the middle of the display, and no larger than it. */
async function centred(bounds: Bounds, page: DevtoolsSession): Promise<Bounds> {
  const { result } = await page.send('Runtime.evaluate', {
    expression: '[screen.availLeft, screen.availTop, screen.availWidth, screen.availHeight]',
    returnByValue: true,
  });
  const [left, top, availableWidth, availableHeight] = result.value as [
    number,
    number,
    number,
    number,
  ];
  const width = Math.min(bounds.width, availableWidth);
  const height = Math.min(bounds.height, availableHeight);
  const x = left + Math.round((availableWidth - width) / 2);
  const y = top + Math.round((availableHeight - height) / 2);
  return { x, y, width, height };
}
