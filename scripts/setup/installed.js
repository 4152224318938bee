import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../../platform/chromium/findBrowser.js';
import { readStamp } from './stamps.js';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));
export const PACKAGES = join(ROOT, 'node_modules');
export const PACKAGES_STAMP = join(PACKAGES, '.installed');
/**
 * The file that AI applications start. Their settings contain its path, so it stays here even if
 * sources move.
 */
export const TOOL_HOST = join(ROOT, 'out/mcp-host/mcp-host');

/**
 * Whether the program can start in this process. Every start waits for the result, so this does not
 * check whether the pages are up to date: `startup.ts` does that while the browser starts.
 */
export function canStartHere() {
  return arePackagesInstalled() && isProjectNode() && isToolHostThere() && findBrowser() !== null;
}

export function arePackagesInstalled() {
  return readStamp(PACKAGES_STAMP) === wantedPackagesStamp();
}

export function wantedPackagesStamp() {
  return readFileSync(join(ROOT, 'package-lock.json'), 'utf8');
}

export function isToolHostThere() {
  return existsSync(TOOL_HOST);
}

/**
 * Whether this process runs on the project's version of Node. The first start usually runs on
 * another one, which the user has installed.
 */
function isProjectNode() {
  const { version } = JSON.parse(readFileSync(join(PACKAGES, 'node/package.json'), 'utf8'));
  return process.versions.node === version;
}
