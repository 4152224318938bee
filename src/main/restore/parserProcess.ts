import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { ArchiveParserRequest } from '#archive-parser/archive/parserProtocol.ts';

const PROGRAM_FOLDER = fileURLToPath(new URL('../../../', import.meta.url));
const PARSER_PROCESS = fileURLToPath(
  new URL('../../../archive-parser/completeExportParser.ts', import.meta.url),
);

/** What a process cannot do without on Windows, and where it finds its temporary files. */
const PASSED_VARIABLES = ['SystemRoot', 'SYSTEMROOT', 'WINDIR', 'PATH', 'Path', 'TEMP', 'TMP'];

export interface ParserTask {
  readonly request: ArchiveParserRequest;
  /** The open archive. The process inherits it, and can open no other file. */
  readonly archiveFile: number;
  /** The only folder that it may write. */
  readonly spoolPath: string;
  readonly maxHeapMb: number;
}

/**
 * Starts the process that reads an archive. Its output is its answer. It has no channel for
 * messages: text that is none would end the program at the other end.
 */
export function startArchiveParser(task: ParserTask): ChildProcess {
  return startConfined([PARSER_PROCESS], task);
}

/** No other files than those of the program, no other processes, no network. */
export function startConfined(
  program: readonly string[],
  { request, archiveFile, spoolPath, maxHeapMb }: ParserTask,
): ChildProcess {
  const restrictions = [
    '--permission',
    `--allow-fs-read=${permitted(PROGRAM_FOLDER)}`,
    // The folder does not exist yet, so only this form permits it.
    `--allow-fs-write=${join(permitted(spoolPath), '*')}`,
    // SQLite opens and makes files without asking for permission.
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

/** A star would permit every folder whose name begins like this one. */
function permitted(path: string): string {
  if (path.includes('*')) throw new CompleteExportError('resource_limit');
  return path;
}
