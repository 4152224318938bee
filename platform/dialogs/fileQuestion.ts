import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { extname, join } from 'node:path';
import type { FileFilter } from '../system.ts';

export interface FileQuestion {
  readonly choose: 'file' | 'folder' | 'new file';
  readonly title: string;
  readonly filters: readonly FileFilter[];
  /** The folder that the dialog shows first. */
  readonly folder: string;
  /** The name that a new file gets unless the user gives it another. */
  readonly name: string;
  /** Whether the name of an existing file is refused. */
  readonly mustBeNew?: boolean;
}

/**
 * Adds the usual extension if the path has none that the filters accept. Otherwise the file would
 * be missing from the list when it is to be opened again.
 */
export function withExtension(path: string, filters: readonly FileFilter[]): string {
  const [usual] = extensionsOf(filters);
  return usual === undefined || isListed(path, filters) ? path : `${path}.${usual}`;
}

/** Whether the filters accept a file. Without filters, every file is accepted. */
export function isListed(path: string, filters: readonly FileFilter[]): boolean {
  const extensions = extensionsOf(filters);
  return extensions.length === 0 || extensions.includes(extname(path).slice(1).toLowerCase());
}

function extensionsOf(filters: readonly FileFilter[]): string[] {
  return filters.flatMap(({ extensions }) => extensions);
}

/**
 * The user's folders for documents, desktop and downloads, as far as they exist, and the home
 * folder. On Linux, the first three can have names in the user's language, such as `Dokumente`.
 */
export function personalFolders(): [string, ...string[]] {
  const home = homedir();
  const [first, ...others] = ['Documents', 'Desktop', 'Downloads']
    .map((name) => desktopFolder(name, home) ?? join(home, name))
    .filter((folder) => folder !== home && existsSync(folder));
  return first === undefined ? [home] : [first, ...others, home];
}

function desktopFolder(name: string, home: string): string | undefined {
  try {
    const settings = process.env['XDG_CONFIG_HOME'] || join(home, '.config');
    const names = readFileSync(join(settings, 'user-dirs.dirs'), 'utf8');
    const key = name === 'Downloads' ? 'DOWNLOAD' : name.toUpperCase();
    const folder = new RegExp(`^XDG_${key}_DIR="(.+)"$`, 'm').exec(names)?.[1];
    return folder?.replace('$HOME', home);
  } catch {
    return undefined;
  }
}
