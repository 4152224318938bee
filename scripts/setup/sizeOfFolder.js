import { lstatSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The size of all files in a folder, in bytes. A folder that is missing, or loses a file while it
 * is read, counts as 0.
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
    return 0;
  }
}
