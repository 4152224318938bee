import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '../..');

/**
 * Stands in for npm and installs one package slowly, in two steps. Like npm, it takes a package
 * that is already there for complete.
 */
const NPM = `
  const { appendFileSync, existsSync, mkdirSync, symlinkSync, writeFileSync } = require('node:fs');
  const tell = (what) => appendFileSync('npm.log', what + '\\n');
  if (existsSync('node_modules/node')) return;
  mkdirSync('node_modules/node/bin', { recursive: true });
  tell('begins');
  process.on('SIGINT', () => tell('is interrupted'));
  setTimeout(() => {
    symlinkSync(process.execPath, 'node_modules/node/bin/node');
    writeFileSync('node_modules/node/package.json', '{}');
    tell('ends');
  }, 500);
`;

/**
 * The folder of a clone with the setup scripts, the stand-in for npm, and an empty script in place
 * of the one that builds the pages.
 */
let clone: string;
beforeEach(() => {
  clone = mkdtempSync(join(tmpdir(), 'clone-'));
  for (const name of ['setup.mjs', 'scripts/setup', 'platform/chromium/findBrowser.js']) {
    cpSync(join(ROOT, name), join(clone, name), { recursive: true });
  }
  mkdirSync(join(clone, 'npm'));
  writeFileSync(join(clone, 'npm/npm-cli.js'), NPM);
  writeFileSync(join(clone, 'package.json'), '{ "type": "module" }');
  writeFileSync(join(clone, 'npm/package.json'), '{ "type": "commonjs" }');
  writeFileSync(join(clone, 'package-lock.json'), '{}');
  writeFileSync(join(clone, 'scripts/buildPages.ts'), '');
});
afterEach(() => rmSync(clone, { recursive: true, maxRetries: 5 }));

function setUp(): ChildProcess {
  const npm = { npm_execpath: join(clone, 'npm/npm-cli.js'), npm_node_execpath: process.execPath };
  return spawn(process.execPath, ['setup.mjs'], {
    cwd: clone,
    stdio: ['ignore', 'ignore', 'pipe'],
    detached: true,
    env: { ...process.env, ...npm, ZQ_BROWSER: process.execPath },
  });
}

const ended = async (setup: ChildProcess) => (await once(setup, 'exit'))[0];
const npmLog = () => {
  const file = join(clone, 'npm.log');
  return existsSync(file) ? readFileSync(file, 'utf8').trim().split('\n') : [];
};

test('two at once install the packages once, and a later one does nothing', async () => {
  expect(await Promise.all([ended(setUp()), ended(setUp())])).toEqual([0, 0]);
  expect(npmLog()).toEqual(['begins', 'ends']);
  const later = setUp();
  let told = '';
  later.stderr?.on('data', (text) => {
    told += text;
  });
  expect([await ended(later), told]).toEqual([0, '']);
});

test('what a killed one has left half-written is installed anew', async () => {
  const killed = setUp();
  await expect.poll(npmLog).toEqual(['begins']);
  process.kill(-(killed.pid ?? 0), 'SIGKILL');
  await ended(killed);
  expect(await ended(setUp())).toBe(0);
  expect(npmLog()).toEqual(['begins', 'begins', 'ends']);
});

test.skipIf(process.platform === 'win32')('Ctrl+C ends it only after npm', async () => {
  const interrupted = setUp();
  await expect.poll(npmLog).toEqual(['begins']);
  process.kill(-(interrupted.pid ?? 0), 'SIGINT');
  await ended(interrupted);
  expect(interrupted.signalCode).toBe('SIGINT');
  expect(npmLog()).toEqual(['begins', 'is interrupted', 'ends']);
  expect(existsSync(join(clone, 'node_modules/.installed'))).toBe(false);
});
