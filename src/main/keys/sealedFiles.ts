import { readdirSync } from 'node:fs';
import { errorCodeOf } from '../files/errorCode.ts';

/** The library and its key, also where a restore has moved them aside, and all sealed documents. */
const SEALED_FILE = /^library|^audit-ledger|\.sealed$/;

/** Whether this machine's key store has sealed anything in a folder of user data. */
export function hasSealedFiles(userDataFolder: string): boolean {
  return namesIn(userDataFolder).some((name) => SEALED_FILE.test(name));
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch (error) {
    // The first start makes it.
    if (errorCodeOf(error) === 'ENOENT') return [];
    throw error;
  }
}
