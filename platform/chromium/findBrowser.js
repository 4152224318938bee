// Plain JavaScript: the setup asks for the browser before the project's own Node is there.

import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { env, platform } from 'node:process';

const NAMES_ON_PATH = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
];

const MAC_APPLICATIONS = [
  'Google Chrome.app/Contents/MacOS/Google Chrome',
  'Chromium.app/Contents/MacOS/Chromium',
  'Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
];

const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/**
 * The path of the browser that shows the program's windows: the one that ZQ_BROWSER names, else the
 * first that is found in the usual places, else null.
 * @returns {string | null}
 */
export function findBrowser() {
  if (env['ZQ_BROWSER']) return env['ZQ_BROWSER'];
  return usualPlaces().find(isProgram) ?? null;
}

/** The message for users if `findBrowser` returns null. */
export const NO_BROWSER =
  'No browser was found to show the window with: install Chromium, Google Chrome or Microsoft Edge, or set ZQ_BROWSER to the full path of one.';

/** @returns {string[]} */
function usualPlaces() {
  if (platform === 'win32') {
    const roots = [env['PROGRAMFILES'], env['PROGRAMFILES(X86)'], env['LOCALAPPDATA']];
    return roots.flatMap((root) => (root ? WINDOWS_PROGRAMS.map((name) => join(root, name)) : []));
  }
  const folders = (env['PATH'] ?? '').split(delimiter).filter((folder) => folder !== '');
  const onPath = NAMES_ON_PATH.flatMap((name) => folders.map((folder) => join(folder, name)));
  if (platform !== 'darwin') return onPath;
  const roots = ['/Applications', join(env['HOME'] ?? '', 'Applications')];
  return [...roots.flatMap((root) => MAC_APPLICATIONS.map((name) => join(root, name))), ...onPath];
}

/** @param {string} path */
function isProgram(path) {
  try {
    // Most of these paths do not exist. An exception for each of them would slow down every start.
    if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return false;
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
