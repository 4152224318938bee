import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { ArchiveParserRequest } from '#archive-parser/archive/parserProtocol.ts';

const PROGRAM_FOLDER = fileURLToPath(new URL('../../../', import.meta.url));
const PARSER_PROCESS = fileURLToPath(
  new URL('../../../archive-parser/completeExportParser.ts', import.meta.url),
);

/**
 * The environment variables that a process needs on Windows, among them the folder for temporary
 * files.
 */
const PASSED_VARIABLES = ['SystemRoot', 'SYSTEMROOT', 'WINDIR', 'PATH', 'Path', 'TEMP', 'TMP'];

export interface ParserTask {
  readonly request: ArchiveParserRequest;
  /**
   * The descriptor of the open archive. The process inherits it, because it has no permission to
   * open the file itself.
   */
  readonly archiveFile: number;
  /** The only folder in which the process may write. */
  readonly spoolPath: string;
  readonly maxHeapMb: number;
}

/**
 * Starts the process that reads an archive. It writes its answer to standard output. It has no
 * message channel, because a malformed message there would end the desktop process.
 */
export function startArchiveParser(task: ParserTask): ChildProcess {
  return startConfined([PARSER_PROCESS], task);
}

/**
 * Starts a process that can read only the program's own files and the open archive, write only into
 * its spool, start no other processes and use no network.
 */
export function startConfined(
  program: readonly string[],
  { request, archiveFile, spoolPath, maxHeapMb }: ParserTask,
): ChildProcess {
  const restrictions = [
    '--permission',
    `--allow-fs-read=${permitted(PROGRAM_FOLDER)}`,
    // Without the star, no files could be written into the folder, because it does not exist yet.
    `--allow-fs-write=${join(permitted(spoolPath), '*')}`,
    // SQLite would open and create files without asking for permission.
    '--no-experimental-sqlite',
    `--max-old-space-size=${Math.trunc(maxHeapMb)}`,
  ];
  return spawn(process.execPath, [...restrictions, ...program, JSON.stringify(request)], {
    env: archiveParserEnvironment(process.env),
    stdio: ['ignore', 'pipe', 'ignore', archiveFile],
  });
}

function archiveParserEnvironment(source: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  return Object.fromEntries(
    PASSED_VARIABLES.filter((name) => source[name] !== undefined).map((name) => [
      name,
      source[name],
    ]),
  );
}

/**
 * Refuses a path with a star, which would permit every folder whose name begins in the same way.
 */
function permitted(path: string): string {
  if (path.includes('*')) throw new CompleteExportError('resource_limit');
  return path;
}
