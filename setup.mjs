// Makes a clone ready to run: installs the packages, and the browser where it may, writes the file
// that AI applications start, and builds the pages, each only if it is missing or out of date. Like
// `scripts/setup`, this is plain JavaScript without dependencies, because the first time nothing is
// installed yet, and an old version of Node may run it.

import { arePackagesInstalled, isToolHostThere } from './scripts/setup/installed.js';
import { installPackages } from './scripts/setup/packages.js';
import { arePagesBuilt, buildPages } from './scripts/setup/pages.js';
import { areProgramsInstalled, installPrograms } from './scripts/setup/programs.js';
import { writeToolHost } from './scripts/setup/toolHost.js';
import { inTurn } from './scripts/setup/turns.js';

const isForTests = process.argv.includes('--for-tests');

const isReady = () =>
  areProgramsInstalled(isForTests) &&
  arePackagesInstalled() &&
  arePagesBuilt() &&
  isToolHostThere();

if (!isReady()) {
  await inTurn(async () => {
    // Done first, because this step may tell the user to install a browser by hand, and nobody
    // should wait for the other steps before that.
    await installPrograms(isForTests);
    if (!arePackagesInstalled()) await installPackages();
    if (!isToolHostThere()) writeToolHost();
    if (!arePagesBuilt()) await buildPages();
  });
}
