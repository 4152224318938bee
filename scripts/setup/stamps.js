import { readFileSync } from 'node:fs';

/**
 * Returns the text of a stamp, or null if it cannot be read. A stamp lies beside the files that a
 * step of the setup made, and says what they were made from. It is written last, so that a step
 * that was cut short is repeated.
 * @param {string} file
 */
export function readStamp(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}
