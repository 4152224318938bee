import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { canInstallDebianPackages, installDebianPackages } from './debianPackages.js';
import { ROOT, run } from './run.js';
import { stop } from './terminal.js';

/** The Node that everything but the set-up runs on. */
export const PROJECT_NODE = join(
  ROOT,
  process.platform === 'win32' ? 'node_modules/node/bin/node.exe' : 'node_modules/node/bin/node',
);

/** Only the first start and the first tests run on another Node, which is the machine's own. */
export function isProjectNode() {
  const { version } = JSON.parse(
    readFileSync(join(ROOT, 'node_modules/node/package.json'), 'utf8'),
  );
  return process.versions.node === version;
}

/** Some systems lack a library that this Node needs. */
export async function makeNodeRun() {
  let { isDone, output } = await run(PROJECT_NODE, ['--version']);
  if (!isDone && output.includes(LIBRARY) && canInstallDebianPackages()) {
    await installDebianPackages(['libatomic1']);
    ({ isDone, output } = await run(PROJECT_NODE, ['--version']));
  }
  if (isDone) return;
  // Every script finds it as its `node`: the next set-up would not even begin.
  rmSync(join(ROOT, 'node_modules/.bin/node'), { force: true });
  stop(output.includes(LIBRARY) ? NO_LIBRARY : `${output}The planner's Node does not run here.`);
}

const LIBRARY = 'libatomic.so.1';
const NO_LIBRARY = `This system lacks ${LIBRARY}, which the planner needs: install it, on Debian and Ubuntu with "apt-get install libatomic1" as root, and start again.`;
