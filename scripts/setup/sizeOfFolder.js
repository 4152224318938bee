import { lstatSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The bytes of all files in a folder that somebody may be writing.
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
    // Moved away just now.
    return 0;
  }
}
