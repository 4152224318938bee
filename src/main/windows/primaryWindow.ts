import { fileURLToPath } from 'node:url';
import type { AppWindow, Windows } from '#platform/windows.ts';
import { getPrimaryWindow, setPrimaryWindow } from './registry.ts';

const BRIDGE_SCRIPT = fileURLToPath(
  new URL('../../../dist/bridges/plannerBridge.js', import.meta.url),
);

export const MIN_WINDOW_SIZE = { width: 960, height: 640 };
export const DEFAULT_WINDOW_SIZE = { width: 1360, height: 900 };

/** Opens the planner's window; it shows once its page is there. */
export function createPrimaryWindow(windows: Windows, appUrl: string): AppWindow {
  const window = windows.create({
    bounds: DEFAULT_WINDOW_SIZE,
    minimumSize: MIN_WINDOW_SIZE,
    bridgeScript: BRIDGE_SCRIPT,
  });
  setPrimaryWindow(window);
  window.onReadyToShow(() => window.show());
  window.onClosed(() => {
    if (getPrimaryWindow() === window) setPrimaryWindow(null);
  });
  window.onNavigationAsked(({ address, cancel }) => {
    if (!isPrimaryNavigationAllowed(address, appUrl)) cancel();
  });
  window.load(appUrl);
  return window;
}

/** The window goes only to the planner's own pages. */
export function isPrimaryNavigationAllowed(address: string, appUrl: string): boolean {
  const target = URL.parse(address);
  const app = new URL(appUrl);
  return target?.protocol === app.protocol && target.host === app.host;
}
