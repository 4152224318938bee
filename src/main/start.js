// Plain JavaScript: on a fresh clone the machine's own Node runs it, which may know no TypeScript.

import { spawn } from 'node:child_process';
import module from 'node:module';
import { fileURLToPath } from 'node:url';
import '../../setup.mjs';
import { isProjectNode, PROJECT_NODE } from '../../scripts/setup/projectNode.js';

if (isProjectNode()) {
  // Node keeps what it has compiled, and that includes TypeScript.
  const folder = new URL('../../node_modules/.cache/compiled', import.meta.url);
  module.enableCompileCache(fileURLToPath(folder));
  await import('./entry.ts');
} else {
  startOnProjectNode();
}

function startOnProjectNode() {
  const program = spawn(PROJECT_NODE, process.argv.slice(1), { stdio: 'inherit' });
  // Ctrl+C reaches the program from the terminal, which then takes its time to end.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => program.kill('SIGTERM'));
  process.on('SIGHUP', () => program.kill('SIGHUP'));
  program.once('exit', (code) => process.exit(code ?? 1));
}
