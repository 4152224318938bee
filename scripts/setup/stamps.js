import { readFileSync } from 'node:fs';

/**
 * What a stamp says, or null where there is none. It lies beside what was made, tells from what,
 * and is written last, so that it speaks only of what was finished.
 * @param {string} file
 */
export function readStamp(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}
