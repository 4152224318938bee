import type { AppWindow } from '#platform/windows.ts';

let primaryWindow: AppWindow | null = null;
let presentationWindow: AppWindow | null = null;

/** The adviser's own window, which receives the program's events and controls the presentation. */
export function getPrimaryWindow(): AppWindow | null {
  return primaryWindow;
}

export function setPrimaryWindow(window: AppWindow | null): void {
  primaryWindow = window;
}

/** The window that shows a client the presentation. */
export function getPresentationWindow(): AppWindow | null {
  return presentationWindow;
}

export function setPresentationWindow(window: AppWindow): void {
  presentationWindow = window;
}

/** Forgets the presentation window if it is still this one. Returns whether it was. */
export function clearPresentationWindow(window: AppWindow): boolean {
  if (presentationWindow !== window) return false;
  presentationWindow = null;
  return true;
}
