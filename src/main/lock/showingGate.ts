import type { AppWindow, Windows } from '#platform/windows.ts';
import type { InactivityLockSnapshot } from '#window-bridge/lockBoot.ts';

/**
 * How long a page has to cover itself before its window is hidden. Pages that are busy or hang may
 * take longer.
 */
const COVER_TIMEOUT_MS = 500;

export interface ShowingGate {
  /** Shows a window now, or as soon as its page shows the lock or the lock is lifted. */
  gateShow(window: AppWindow, show: () => void): void;
  pageShowsLock(window: AppWindow): void;
  /**
   * Call this when the page of a window has crashed: it shows nothing any more, and cannot report
   * that it is covered.
   */
  pageHasGone(window: AppWindow): void;
  lockChanged(): void;
}

/**
 * Keeps a window hidden while the program is locked but the window's page may not be covered yet. A
 * window that is visible when the lock comes is hidden only if its page is still not covered after
 * `COVER_TIMEOUT_MS`.
 */
export function createShowingGate(
  windows: Windows,
  getLock: () => InactivityLockSnapshot,
): ShowingGate {
  /** For each window, the `generation` of the latest lock state that its page has shown. */
  const shownGenerations = new WeakMap<AppWindow, number>();
  const waiting = new WeakMap<AppWindow, () => void>();
  let patience: NodeJS.Timeout | undefined;

  const isSafe = (window: AppWindow) => {
    const { locked, generation } = getLock();
    return !locked || (shownGenerations.get(window) ?? -1) >= generation;
  };
  const showIfSafe = (window: AppWindow) => {
    const show = waiting.get(window);
    if (!show || !isSafe(window) || window.isDestroyed) return;
    waiting.delete(window);
    show();
  };
  const setShown = (window: AppWindow, generation: number) => {
    shownGenerations.set(window, generation);
    showIfSafe(window);
  };
  const hideUnsafe = () => {
    for (const window of windows.all) {
      if (isSafe(window) || !window.isVisible) continue;
      window.hide();
      waiting.set(window, () => window.show());
    }
  };
  return {
    gateShow(window, show) {
      waiting.set(window, show);
      showIfSafe(window);
    },
    pageShowsLock: (window) => setShown(window, getLock().generation),
    // Without a page, the window counts as covered. A new page asks whether it is locked before it
    // shows anything, and this replaces the value.
    pageHasGone: (window) => setShown(window, Number.POSITIVE_INFINITY),
    lockChanged() {
      clearTimeout(patience);
      if (getLock().locked) patience = setTimeout(hideUnsafe, COVER_TIMEOUT_MS).unref();
      for (const window of windows.all) showIfSafe(window);
    },
  };
}
