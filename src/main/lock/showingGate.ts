import type { AppWindow, Windows } from '#platform/windows.ts';
import type { InactivityLockSnapshot } from '#window-bridge/lockBoot.ts';

/** A page covers itself within a moment, unless it is busy or hangs. */
const PATIENCE_MS = 500;

export interface ShowingGate {
  /** Shows a window for the first time, now or as soon as its page shows the lock. */
  gateShow(window: AppWindow, show: () => void): void;
  pageShowsLock(window: AppWindow): void;
  /** Nothing of a page that has gone can be seen, and nothing of it can tell so. */
  pageHasGone(window: AppWindow): void;
  lockChanged(): void;
}

/** Keeps a window hidden while its page may not show that it is locked. */
export function createShowingGate(
  windows: Windows,
  getLock: () => InactivityLockSnapshot,
): ShowingGate {
  /** The last lock that nobody can look behind, for each window. */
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
    // The next page asks for the lock before anything else, which takes this back.
    pageHasGone: (window) => setShown(window, Number.POSITIVE_INFINITY),
    lockChanged() {
      clearTimeout(patience);
      if (getLock().locked) patience = setTimeout(hideUnsafe, PATIENCE_MS).unref();
      for (const window of windows.all) showIfSafe(window);
    },
  };
}
