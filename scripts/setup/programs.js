import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { findBrowser, NO_BROWSER } from '../../platform/chromium/findBrowser.js';
import { canInstallDebianPackages, installDebianPackages } from './debianPackages.js';
import { stop } from './terminal.js';

/** @param {boolean} isForTests */
export function areProgramsInstalled(isForTests) {
  return missingPrograms(isForTests).length === 0;
}

/** @param {boolean} isForTests */
export async function installPrograms(isForTests) {
  const missing = missingPrograms(isForTests);
  if (missing.length === 0) return;
  if (canInstallDebianPackages()) await installDebianPackages(missing);
  // A missing Xvfb does not end the setup, because tests can also use the desktop's own display.
  else if (missing.includes('chromium')) stop(NO_BROWSER);
}

/**
 * Lists the missing programs by the names of their Debian packages.
 * @param {boolean} isForTests
 */
function missingPrograms(isForTests) {
  const missing = [];
  if (!findBrowser()) missing.push('chromium');
  if (isForTests && process.platform === 'linux' && !isOnPath('Xvfb')) missing.push('xvfb');
  return missing;
}

/** @param {string} name */
function isOnPath(name) {
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  return folders.some((folder) => existsSync(join(folder, name)));
}
