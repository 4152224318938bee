import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../../platform/chromium/findBrowser.js';
import { readStamp } from './stamps.js';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));
export const PACKAGES = join(ROOT, 'node_modules');
export const PACKAGES_STAMP = join(PACKAGES, '.installed');
/** What AI applications start. Their settings name it, so that it keeps its place when sources move. */
export const TOOL_HOST = join(ROOT, 'out/mcp-host/mcp-host');

/**
 * Whether the program can start in this process. It asks for no more than that takes, since every
 * start waits for the answer.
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

/** The first start and the first tests run on another Node, which is the machine's own. */
function isProjectNode() {
  const { version } = JSON.parse(readFileSync(join(PACKAGES, 'node/package.json'), 'utf8'));
  return process.versions.node === version;
}
