// Only Node's own modules are imported before the `try`, because packages may be missing or have
// other versions.

import module from 'node:module';
import { fileURLToPath } from 'node:url';

// The same compile cache as that of the planner, and of the backend that this process may start.
const compiled = fileURLToPath(new URL('../../../node_modules/.cache/compiled', import.meta.url));
module.enableCompileCache(compiled);
process.env['NODE_COMPILE_CACHE'] = compiled;

/** @type {typeof import('./main.ts')} */
let host;
try {
  host = await import('./main.ts');
} catch (error) {
  process.stderr.write(`Start Corvanta Kestrix once, then restart this app.\n${error}\n`);
  process.exit(1);
}
host.runToolHost();
