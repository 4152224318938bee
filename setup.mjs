// Makes a clone ready to run: browser, packages, pages. Whatever is there already is left alone.
// Plain JavaScript without dependencies, as in `scripts/setup`: nothing is installed yet when it
// runs, and the Node that runs it may be an old one.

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
    // First, since whoever has to install a browser by hand should not wait for the rest before.
    await installPrograms(isForTests);
    if (!arePackagesInstalled()) await installPackages();
    if (!isToolHostThere()) writeToolHost();
    if (!arePagesBuilt()) await buildPages();
  });
}
