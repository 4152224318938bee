import { readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './installed.js';
import { PROJECT_NODE } from './projectNode.js';
import { run } from './run.js';
import { readStamp } from './stamps.js';
import { say, stop } from './terminal.js';

const STAMP = join(ROOT, 'dist/.built');

/**
 * The files and folders that the pages are built from. A change in them, except in tests, causes a
 * new build.
 */
const SOURCES = [
  'planner-ui',
  'adviser-ui',
  'window-bridge',
  'workers',
  'engine/src',
  'report-model',
  'archive-parser',
  'platform',
  'scripts/buildPages.ts',
  'scripts/thirdPartyNotices.ts',
  'vite.config.ts',
  'package.json',
  'package-lock.json',
];

export function arePagesBuilt() {
  return readStamp(STAMP) === wantedStamp();
}

const wantedStamp = () => SOURCES.flatMap((name) => fileStates(join(ROOT, name))).join('\n');

export async function buildPages() {
  say('Building the pages …');
  const wanted = wantedStamp();
  const { isDone, output } = await run(PROJECT_NODE, [join(ROOT, 'scripts/buildPages.ts')]);
  if (!isDone) stop(`${output}The pages could not be built: see the messages above.`);
  if (output) say(output);
  writeFileSync(STAMP, wanted);
}

/**
 * Lists the files at `path`, except tests, with their sizes and times of change. This is faster
 * than reading the files, and enough to notice a change.
 * @param {string} path
 * @returns {string[]}
 */
function fileStates(path) {
  const state = statSync(path, { throwIfNoEntry: false });
  if (!state) return [];
  if (!state.isDirectory()) return [`${path} ${state.size} ${state.mtimeMs}`];
  return readdirSync(path)
    .filter((name) => !name.includes('.test.'))
    .sort()
    .flatMap((name) => fileStates(join(path, name)));
}
