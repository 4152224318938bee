import { existsSync } from 'node:fs';
import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import { WindowsDurableMoveError } from './windowsDurableMoveError.ts';

const HELPER_NAME = 'durable-move.exe';
const APPLICATION_ARCHIVE = 'app';

/**
 * Returns the path of the program that moves files durably on Windows. Throws if it is missing, and
 * on other systems, which do not need it.
 */
export function findWindowsDurableMoveHelper(): string {
  if (process.platform !== 'win32') throw new WindowsDurableMoveError('helper_unavailable');
  // Does not look in the current directory, because that may contain somebody else's files.
  const programFolder = resolve(import.meta.dirname, '../../..');
  return resolveWindowsDurableMoveHelper(undefined, import.meta.dirname, programFolder, existsSync);
}

/**
 * Looks for the helper in `resourcesDirectory` if that holds the program's code, too, and otherwise
 * in `build/generated`, where somebody has to put it. Without the helper, files are moved as on
 * other systems.
 */
export function resolveWindowsDurableMoveHelper(
  resourcesDirectory: string | undefined,
  moduleDirectory: string,
  programFolder: string,
  exists: (path: string) => boolean,
): string {
  const isPackaged =
    resourcesDirectory !== undefined &&
    isWithin(join(resourcesDirectory, APPLICATION_ARCHIVE), moduleDirectory);
  const helper = isPackaged
    ? join(resourcesDirectory, HELPER_NAME)
    : join(programFolder, 'build', 'generated', HELPER_NAME);
  if (!exists(helper)) throw new WindowsDurableMoveError('helper_unavailable');
  return helper;
}

function isWithin(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
