import { existsSync } from 'node:fs';
import { explainFailure } from './connection.js';
import { run } from './run.js';
import { sayProgress, stop } from './terminal.js';

const APT = '/usr/bin/apt-get';

export function canInstallDebianPackages() {
  return process.getuid?.() === 0 && existsSync(APT);
}

/** @param {readonly string[]} names */
export async function installDebianPackages(names) {
  let percent = 0;
  sayProgress(`Installing ${names.join(' and ')}`, () => `${percent} %`);
  /** @param {string} status */
  const follow = (status) => {
    // For example "dlstatus:7:41.2:Retrieving file 7 of 95". The percentage counts up once for the
    // download and again for the installation.
    const [, share] = /.*status:[^:]*:([\d.]+)/s.exec(status) ?? [];
    if (share) percent = Math.round(Number(share));
  };
  const options = ['--yes', '--quiet=2', '--option=APT::Status-Fd=3'];
  const environment = { DEBIAN_FRONTEND: 'noninteractive' };
  // Installs the packages even if this fails: when only some package lists cannot be fetched, the
  // packages may still be found.
  const update = await run(APT, ['update', ...options], environment);
  const install = ['install', '--no-install-recommends', ...options, ...names];
  const { isDone, output } = await run(APT, install, environment, follow);
  if (!isDone) stop(`${output}${explainFailure(update.output + output)}`);
}
