// Plain JavaScript: on a fresh clone the machine's own Node runs it, which may know no TypeScript.

import module from 'node:module';
import { fileURLToPath } from 'node:url';

// Node stores what it has compiled, including TypeScript. Old versions cannot do this.
const compiled = new URL('../../node_modules/.cache/compiled', import.meta.url);
module.enableCompileCache?.(fileURLToPath(compiled));

const { canStartHere } = await import('../../scripts/setup/installed.js');
if (canStartHere()) {
  await import('./entry.ts');
} else {
  await import('../../setup.mjs');
  const { handOver } = await import('../../scripts/setup/projectNode.js');
  handOver();
}
