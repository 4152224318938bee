import type { AppWindow, Windows } from '#platform/windows.ts';
import type { InactivityLockSnapshot } from '#window-bridge/inactivityLockApi.ts';

export interface ShowingGate {
  /** Shows a window for the first time, now or as soon as its page shows the lock. */
  gateShow(window: AppWindow, show: () => void): void;
  pageShowsLock(window: AppWindow): void;
  lockChanged(): void;
}

/** Keeps a window hidden while its page may not know that it is locked. */
export function createShowingGate(
  windows: Windows,
  getLock: () => InactivityLockSnapshot,
): ShowingGate {
  const shownGenerations = new WeakMap<AppWindow, number>();
  const waiting = new WeakMap<AppWindow, () => void>();

  const showIfSafe = (window: AppWindow) => {
    const { locked, generation } = getLock();
    const isSafe = !locked || shownGenerations.get(window) === generation;
    const show = waiting.get(window);
    if (!show || !isSafe || window.isDestroyed) return;
    waiting.delete(window);
    show();
  };
  return {
    gateShow(window, show) {
      waiting.set(window, show);
      showIfSafe(window);
    },
    pageShowsLock(window) {
      shownGenerations.set(window, getLock().generation);
      showIfSafe(window);
    },
    lockChanged() {
      for (const window of windows.all) showIfSafe(window);
    },
  };
}
