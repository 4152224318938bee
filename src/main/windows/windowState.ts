import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import type { Display } from '#platform/system.ts';
import type { AppWindow, Bounds } from '#platform/windows.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';

export const MIN_WINDOW_SIZE = { width: 960, height: 640 };
export const DEFAULT_WINDOW_SIZE = { width: 1360, height: 900 };

/** How many pixels of a window must be visible, across and down, so that the user can grab it. */
const MIN_VISIBLE = 100;

export type WindowState = z.infer<typeof WINDOW_STATE>;

const WINDOW_STATE = z.object({
  bounds: z.object({
    x: z.int(),
    y: z.int(),
    width: z.int().min(MIN_WINDOW_SIZE.width),
    height: z.int().min(MIN_WINDOW_SIZE.height),
  }),
  isMaximized: z.boolean().catch(false),
});

/**
 * The window's last position. Null if too little of the window would be visible there now, or if
 * the file cannot be read.
 */
export function loadWindowState(
  userDataFolder: string,
  displays: readonly Display[],
): WindowState | null {
  let json: string;
  try {
    json = readFileSync(stateFile(userDataFolder), 'utf8');
  } catch {
    return null;
  }
  const state = parseWindowState(json);
  const isVisible = displays.some(({ bounds }) => state && isUsablyVisible(state.bounds, bounds));
  return isVisible ? state : null;
}

export function saveWindowState(userDataFolder: string, window: AppWindow): void {
  const state: WindowState = { bounds: window.bounds, isMaximized: window.isMaximized };
  try {
    replaceFileDurableSync(stateFile(userDataFolder), JSON.stringify(state));
  } catch {
    // The next window opens at the position that was saved before, or where the desktop places it.
  }
}

export function parseWindowState(json: string): WindowState | null {
  try {
    return WINDOW_STATE.parse(JSON.parse(json));
  } catch {
    return null;
  }
}

export function isUsablyVisible(
  bounds: Bounds,
  display: Bounds,
  minVisible = MIN_VISIBLE,
): boolean {
  const across =
    Math.min(bounds.x + bounds.width, display.x + display.width) - Math.max(bounds.x, display.x);
  const down =
    Math.min(bounds.y + bounds.height, display.y + display.height) - Math.max(bounds.y, display.y);
  return across >= minVisible && down >= minVisible;
}

function stateFile(userDataFolder: string): string {
  return join(userDataFolder, 'window-state.json');
}
