import { lstatSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The size of all files in a folder, in bytes. The folder may be changing meanwhile.
 * @param {string} folder
 * @returns {number}
 */
export function sizeOfFolder(folder) {
  try {
    return readdirSync(folder, { withFileTypes: true }).reduce((sum, entry) => {
      const path = join(folder, entry.name);
      return sum + (entry.isDirectory() ? sizeOfFolder(path) : lstatSync(path).size);
    }, 0);
  } catch {
    // The file or folder was moved away a moment ago.
    return 0;
  }
}
