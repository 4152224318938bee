import { type ChildProcess, type ForkOptions, fork } from 'node:child_process';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';

const PROGRAM_FOLDER = fileURLToPath(new URL('../../../', import.meta.url));
const PARSER_PROCESS = fileURLToPath(
  new URL('../../../archive-parser/completeExportParser.ts', import.meta.url),
);

/** What a process cannot do without on Windows, and where it finds its temporary files. */
const PASSED_VARIABLES = ['SystemRoot', 'SYSTEMROOT', 'WINDIR', 'PATH', 'Path', 'TEMP', 'TMP'];

export interface ParserTask {
  /** The open archive. The process inherits it, and can open no other file. */
  readonly archiveFile: number;
  /** The only folder that it may write. */
  readonly spoolPath: string;
  readonly maxHeapMb: number;
}

/** Starts the process that reads an archive. It ends after one answer. */
export function startArchiveParser(task: ParserTask): ChildProcess {
  return fork(PARSER_PROCESS, parserIsolation(task));
}

/** No other files than those of the program, no other processes, no network. */
export function parserIsolation({ archiveFile, spoolPath, maxHeapMb }: ParserTask) {
  return {
    execArgv: [
      '--permission',
      `--allow-fs-read=${permitted(PROGRAM_FOLDER)}`,
      // The folder does not exist yet, so only this form permits it.
      `--allow-fs-write=${join(permitted(spoolPath), '*')}`,
      `--max-old-space-size=${Math.trunc(maxHeapMb)}`,
    ],
    env: archiveParserEnvironment(process.env),
    serialization: 'json',
    stdio: ['ignore', 'ignore', 'ignore', archiveFile, 'ipc'],
  } satisfies ForkOptions;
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
