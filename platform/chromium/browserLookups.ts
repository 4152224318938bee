import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { readPreferences } from './browserMemory.ts';

/**
 * Stops the next browser that uses the profile from looking up server names, because a name alone
 * could carry data off the machine. The browser may only ask a DNS server on a local port, where
 * nothing listens.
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
