// Makes a clone ready to run: packages, browser, pages. Whatever is there already is left alone.
// Plain JavaScript without dependencies, since nothing is installed yet when it runs.

import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser, NO_BROWSER } from './platform/chromium/findBrowser.js';

const ROOT = fileURLToPath(new URL('.', import.meta.url));
const INSTALLED_STAMP = join(ROOT, 'node_modules/.installed');
const BUILT_STAMP = join(ROOT, 'dist/.built');
const PROJECT_NODE = join(ROOT, 'node_modules/node/bin/node');

/** What the pages are built from. */
const PAGE_SOURCES = [
  'planner-ui',
  'adviser-ui',
  'window-bridge',
  'workers',
  'engine/src',
  'archive-parser',
  'platform',
  'scripts/buildPages.ts',
  'scripts/thirdPartyNotices.ts',
  'vite.config.ts',
  'package.json',
  'package-lock.json',
];

const isForTests = process.argv.includes('--for-tests');

installPackages();
installBrowser();
buildPages();

function installPackages() {
  const wanted = digest([readFileSync(join(ROOT, 'package-lock.json'))]);
  if (readStamp(INSTALLED_STAMP) === wanted) return;
  say('Installing packages …');
  // Without --no-save, another npm version would rewrite the lock file.
  run(
    'npm',
    ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'],
    'The packages',
  );
  writeFileSync(INSTALLED_STAMP, wanted);
}

function installBrowser() {
  /** @type {string[]} */
  const missing = [];
  if (!findBrowser()) missing.push('chromium');
  if (isForTests && process.platform === 'linux' && !isOnPath('Xvfb')) missing.push('xvfb');
  if (missing.length === 0) return;
  if (process.getuid?.() !== 0 || !isOnPath('apt-get')) {
    // Tests can also use the desktop's own display; without a browser nothing works.
    if (missing.includes('chromium')) stop(NO_BROWSER);
    return;
  }
  say(`Installing ${missing.join(' and ')} …`);
  const environment = { DEBIAN_FRONTEND: 'noninteractive' };
  run('apt-get', ['update', '--quiet=2'], 'The package lists', environment);
  const install = ['install', '--yes', '--quiet=2', '--no-install-recommends', ...missing];
  run('apt-get', install, 'The browser', environment);
}

function buildPages() {
  const wanted = digest(PAGE_SOURCES.flatMap((name) => fileStates(join(ROOT, name))));
  if (readStamp(BUILT_STAMP) === wanted) return;
  say('Building the pages …');
  run(PROJECT_NODE, [join(ROOT, 'scripts/buildPages.ts')], 'The pages');
  writeFileSync(BUILT_STAMP, wanted);
}

/**
 * Name, size and time of every file: enough to see a change, and quick to read.
 * @param {string} path
 * @returns {string[]}
 */
function fileStates(path) {
  if (!existsSync(path)) return [];
  const state = statSync(path);
  if (!state.isDirectory()) return [`${path} ${state.size} ${state.mtimeMs}`];
  return readdirSync(path)
    .sort()
    .flatMap((name) => fileStates(join(path, name)));
}

/** @param {(string | Buffer)[]} parts */
function digest(parts) {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part).update('\n');
  return hash.digest('hex');
}

/** @param {string} file */
function readStamp(file) {
  return existsSync(file) ? readFileSync(file, 'utf8') : null;
}

/** @param {string} name */
function isOnPath(name) {
  return (process.env['PATH'] ?? '').split(':').some((folder) => existsSync(join(folder, name)));
}

/**
 * @param {string} command
 * @param {string[]} args
 * @param {string} what
 * @param {Record<string, string>} environment
 */
function run(command, args, what, environment = {}) {
  const { status } = spawnSync(command, args, {
    cwd: ROOT,
    stdio: ['ignore', process.stderr, 'inherit'],
    env: { ...process.env, ...environment },
    // npm is a script on Windows, which only a shell can start; no argument comes from outside.
    shell: process.platform === 'win32' && command === 'npm',
  });
  if (status !== 0) stop(`${what} could not be made ready: see the messages above.`);
}

/** @param {string} sentence */
function say(sentence) {
  process.stderr.write(`${sentence}\n`);
}

/**
 * @param {string} sentence
 * @returns {never}
 */
function stop(sentence) {
  say(sentence);
  process.exit(1);
}
