import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';

/**
 * A file that tells what something was made from. It is written last, so that it speaks only of
 * what was finished.
 * @param {string} file
 * @returns {string | null}
 */
export function readStamp(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}

/** @param {string | Buffer} content */
export function digest(content) {
  return createHash('sha256').update(content).digest('hex');
}
