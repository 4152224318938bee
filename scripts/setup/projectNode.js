import { spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { canInstallDebianPackages, installDebianPackages } from './debianPackages.js';
import { PACKAGES } from './installed.js';
import { run } from './run.js';
import { stop } from './terminal.js';

/** The Node that is installed with the packages. The program and its tests run on it. */
export const PROJECT_NODE = join(
  PACKAGES,
  process.platform === 'win32' ? 'node/bin/node.exe' : 'node/bin/node',
);

/**
 * Checks that the project's Node runs. If it lacks a library, installs that where possible. Ends
 * the setup if Node still does not run.
 */
export async function makeNodeRun() {
  let { isDone, output } = await run(PROJECT_NODE, ['--version']);
  if (!isDone && output.includes(LIBRARY) && canInstallDebianPackages()) {
    await installDebianPackages(['libatomic1']);
    ({ isDone, output } = await run(PROJECT_NODE, ['--version']));
  }
  if (isDone) return;
  // Removes the commands that start this broken Node. Every npm script would find it as its `node`,
  // so the next setup could not even begin.
  for (const name of ['node', 'node.cmd', 'node.ps1']) {
    rmSync(join(PACKAGES, '.bin', name), { force: true });
  }
  stop(output.includes(LIBRARY) ? NO_LIBRARY : `${output}The planner's Node does not run here.`);
}

const LIBRARY = 'libatomic.so.1';
const NO_LIBRARY = `This system lacks ${LIBRARY}, which the planner needs: install it, on Debian and Ubuntu with "apt-get install libatomic1" as root, and start again.`;

/**
 * Runs this process's script on the project's Node instead. Then exits with that program's exit
 * code, or with 1 if a signal ended it.
 */
export function handOver() {
  const program = spawn(PROJECT_NODE, process.argv.slice(1), { stdio: 'inherit' });
  // Ctrl+C reaches the program directly from the terminal. This process waits until the program has
  // ended.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => program.kill('SIGTERM'));
  process.on('SIGHUP', () => {
    // On Windows, the program learns by itself that its terminal was closed, and `kill` would end
    // it before it has saved.
    if (process.platform !== 'win32') program.kill('SIGHUP');
  });
  program.once('exit', (code) => process.exit(code ?? 1));
}
