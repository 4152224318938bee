import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { readPreferences } from './browserMemory.ts';

/**
 * Keeps the next browser of a profile from asking anybody where a server is: its name alone could
 * carry data off the machine. The browser asks a port on which nobody answers, and no other.
 */
export function forbidLookups(profileFolder: string): void {
  const file = join(profileFolder, 'Local State');
  const state = readPreferences(file);
  const closed = {
    ...state,
    dns_over_https: { mode: 'secure', templates: 'https://127.0.0.1:9/' },
  };
  if (!isDeepStrictEqual(state, closed)) {
    writeFileSync(file, JSON.stringify(closed), { mode: 0o600 });
  }
}
