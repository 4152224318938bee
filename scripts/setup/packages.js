import { accessSync, constants, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { env } from 'node:process';
import { explainFailure } from './connection.js';
import { PACKAGES, PACKAGES_STAMP, wantedPackagesStamp } from './installed.js';
import { makeNodeRun, PROJECT_NODE } from './projectNode.js';
import { run } from './run.js';
import { sizeOfFolder } from './sizeOfFolder.js';
import { readStamp } from './stamps.js';
import { sayProgress, stop } from './terminal.js';

/** How much disk space all packages take, roughly. Only the progress display uses it. */
const TOTAL_MB = 480;

export async function installPackages() {
  const { npm_node_execpath: node, npm_execpath: npm } = env;
  if (!node || !npm?.endsWith('npm-cli.js')) {
    stop('Packages are missing, and only npm can install them: use "npm start" or "npm test".');
  }
  sayProgress('Installing packages', () => {
    const size = Math.round(sizeOfFolder(PACKAGES) / 1e6);
    return `${Math.min(size, TOTAL_MB)} of about ${TOTAL_MB} MB`;
  });
  // Deletes what a killed installation has left, because npm would take half-written packages for
  // complete ones.
  if (readStamp(PACKAGES_STAMP) === null)
    rmSync(PACKAGES, { recursive: true, force: true, maxRetries: 5 });
  rmSync(PACKAGES_STAMP, { force: true });
  await install(node, npm);
  await makeNodeRun();
  // npm leaves out optional packages for which the Node that it runs on is too old. The project
  // needs them, so a second run on a newer Node or npm adds them.
  if (isNpmTooOld()) await install(node, npm, 'exec', '--yes', 'npm@11', '--');
  else await install(PROJECT_NODE, npm);
  writeFileSync(PACKAGES_STAMP, wantedPackagesStamp());
}

/**
 * npm 9.6.4, which came with Node 20.0, leaves out all packages made for glibc, even on machines
 * that have it.
 */
function isNpmTooOld() {
  return /^npm\/9\.[0-6]\.[0-4] /.test(env['npm_config_user_agent'] ?? '');
}

/**
 * @param {string} node
 * @param {readonly string[]} npm
 */
async function install(node, ...npm) {
  // Without --no-save, another npm version would rewrite the lock file.
  const args = [...npm, 'install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'];
  const { isDone, output } = await run(node, args, {
    npm_config_cache: writableCache(),
    // More tries than usual, without a minute of silence between them.
    npm_config_fetch_retries: '4',
    npm_config_fetch_retry_mintimeout: '1000',
    npm_config_fetch_retry_maxtimeout: '5000',
  });
  if (!isDone) stop(`${output}${explainFailure(output)}`);
}

/** The user's own npm cache, or a folder in `node_modules` if that cache cannot be used. */
function writableCache() {
  const cache = env['npm_config_cache'] ?? '';
  try {
    mkdirSync(cache, { recursive: true });
    accessSync(cache, constants.W_OK);
    return cache;
  } catch {
    return join(PACKAGES, '.cache/npm');
  }
}
