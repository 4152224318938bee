import type { AppWindow } from '#platform/windows.ts';

let primaryWindow: AppWindow | null = null;

export function getPrimaryWindow(): AppWindow | null {
  return primaryWindow;
}

export function setPrimaryWindow(window: AppWindow | null): void {
  primaryWindow = window;
}
