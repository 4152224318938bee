// Plain JavaScript: from here on, Node keeps what it has compiled, and that includes TypeScript.

import { enableCompileCache } from 'node:module';
import { fileURLToPath } from 'node:url';

enableCompileCache(fileURLToPath(new URL('../../node_modules/.cache/compiled', import.meta.url)));
await import('./entry.ts');
