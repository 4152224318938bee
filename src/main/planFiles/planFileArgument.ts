import { basename, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { OpenedFile } from '#window-bridge/desktopApi.ts';
import { readRegularFileSync } from '../files/regularFile.ts';

/**
 * The size limit of plan files and clients' files, in bytes. The text of a library backup may have
 * as many UTF-16 units.
 */
export const MAX_PLAN_FILE_CHARS = 10_000_000;

const PLAN_FILE_PATTERN = /\.json$/i;

/**
 * Reads the plan file that a command line names. Null if it names none, or if the file is too large
 * or cannot be read.
 */
export function readPlanFileArg(argv: readonly string[], maxBytes: number): OpenedFile | null {
  const path = argv.map(resolvePlanFileArg).find((found) => found !== null);
  if (path === undefined || path === null) return null;
  try {
    const content = readRegularFileSync(path, maxBytes);
    // `TextDecoder` drops the byte order mark that some editors put first. Reading the file as text
    // would keep it.
    return content && { name: basename(path), content: new TextDecoder().decode(content) };
  } catch {
    return null;
  }
}

/**
 * The local path of the JSON file that an argument names, given as a path or as a `file:` address
 * of this machine. Null for any other argument.
 */
export function resolvePlanFileArg(argument: string): string | null {
  if (argument.startsWith('-')) return null;
  const path = /^file:/i.test(argument) ? pathOfFileUrl(argument) : argument;
  return path !== null && PLAN_FILE_PATTERN.test(path) ? path : null;
}

/**
 * Makes the relative paths of plan files absolute, so that another process can use the arguments.
 * That process may run in another folder.
 */
export function argumentsForOtherProcess(argv: readonly string[]): string[] {
  return argv.map((argument) => {
    const path = resolvePlanFileArg(argument);
    return path === null ? argument : resolve(path);
  });
}

function pathOfFileUrl(argument: string): string | null {
  const url = URL.parse(argument);
  if (!url || (url.host !== '' && url.host !== 'localhost')) return null;
  url.host = '';
  try {
    return fileURLToPath(url);
  } catch {
    return null;
  }
}
