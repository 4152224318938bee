import { execFile, execFileSync } from 'node:child_process';
import { promisify } from 'node:util';
import { translateFailure } from './windowsDurableMoveError.ts';
import { findWindowsDurableMoveHelper } from './windowsDurableMoveHelper.ts';

const LIMITS = {
  encoding: 'utf8',
  windowsHide: true,
  timeout: 30_000,
  maxBuffer: 4_096,
  killSignal: 'SIGKILL',
} as const;

/** Moves a file so that its new name survives a power failure. */
export function durableMoveWindows(
  source: string,
  destination: string,
  replaceExisting: boolean,
  findHelper = findWindowsDurableMoveHelper,
): Promise<void> {
  return runHelper(findHelper, moveArguments(source, destination, replaceExisting));
}

export function durableMoveWindowsSync(
  source: string,
  destination: string,
  replaceExisting: boolean,
  findHelper = findWindowsDurableMoveHelper,
): void {
  runHelperSync(findHelper, moveArguments(source, destination, replaceExisting));
}

/** Throws unless the helper confirms that files can be moved durably into a folder. */
export function assertWindowsDurableMoveDirectory(
  directory: string,
  findHelper = findWindowsDurableMoveHelper,
): Promise<void> {
  return runHelper(findHelper, ['--validate-directory', directory]);
}

export function assertWindowsDurableMoveDirectorySync(
  directory: string,
  findHelper = findWindowsDurableMoveHelper,
): void {
  runHelperSync(findHelper, ['--validate-directory', directory]);
}

function moveArguments(source: string, destination: string, replaceExisting: boolean): string[] {
  return [replaceExisting ? '--replace' : '--no-replace', source, destination];
}

async function runHelper(findHelper: () => string, helperArguments: string[]): Promise<void> {
  const helper = findHelper();
  try {
    await promisify(execFile)(helper, helperArguments, LIMITS);
  } catch (error) {
    throw translateFailure(errorOutputOf(error), error);
  }
}

function runHelperSync(findHelper: () => string, helperArguments: string[]): void {
  const helper = findHelper();
  try {
    execFileSync(helper, helperArguments, { ...LIMITS, stdio: ['ignore', 'ignore', 'pipe'] });
  } catch (error) {
    throw translateFailure(errorOutputOf(error), error);
  }
}

function errorOutputOf(failure: unknown): string {
  return String((failure as { stderr?: unknown }).stderr ?? '');
}
