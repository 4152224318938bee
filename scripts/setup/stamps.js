import { readFileSync } from 'node:fs';

/**
 * Returns the text of a stamp, or null if there is none. A stamp lies beside the files that a step
 * of the setup made, and says what they were made from. It is written last, so it exists only for
 * finished work.
 * @param {string} file
 */
export function readStamp(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}
