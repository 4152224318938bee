import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { createInterface, type Interface } from 'node:readline';
import { oneAtATime } from '../waiting/inProcessMutex.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';
import { translateFailure, WindowsDurableMoveError } from './windowsDurableMoveError.ts';
import { findWindowsDurableMoveHelper } from './windowsDurableMoveHelper.ts';

const ANSWER_TIMEOUT_MS = 30_000;
const EXIT_TIMEOUT_MS = 5_000;
const MAX_ERROR_OUTPUT_CHARS = 4_096;

/** Holds a file open, and notices if another file is put in its place. */
export interface ArchivePin {
  /** Whether the path still names the file that is held. */
  verifyIdentity(): Promise<boolean>;
  close(): Promise<void>;
}

export async function openWindowsArchivePin(
  path: string,
  findHelper = findWindowsDurableMoveHelper,
): Promise<ArchivePin> {
  const helper = startHelper(findHelper(), path);
  try {
    const greeting = await nextProtocolLine(helper);
    if (greeting !== 'READY') throw new Error(`The Windows helper began with "${greeting}"`);
  } catch (error) {
    await terminate(helper);
    throw translateFailure(helper.errorOutput, error);
  }
  return pinOf(helper);
}

interface PinHelper {
  readonly process: ChildProcessWithoutNullStreams;
  readonly reader: Interface;
  readonly lines: AsyncIterator<string>;
  errorOutput: string;
  /** Resolves when the process has ended and all its output is read. */
  readonly ended: Promise<void>;
}

function startHelper(program: string, path: string): PinHelper {
  const process = spawn(program, ['--pin-read', path], { windowsHide: true });
  const reader = createInterface({ input: process.stdout, crlfDelay: Number.POSITIVE_INFINITY });
  const lines = reader[Symbol.asyncIterator]();
  const ended = Promise.withResolvers<void>();
  process.on('close', () => ended.resolve());
  const helper: PinHelper = { process, reader, lines, errorOutput: '', ended: ended.promise };
  process.stderr.setEncoding('utf8').on('data', (text: string) => {
    helper.errorOutput = (helper.errorOutput + text).slice(0, MAX_ERROR_OUTPUT_CHARS);
  });
  // Without these listeners, an error of the helper would end the program. If the helper did not
  // start or has ended, reading its answers fails.
  process.on('error', () => {});
  process.stdin.on('error', () => {});
  return helper;
}

function pinOf(helper: PinHelper): ArchivePin {
  const inTurn = oneAtATime();
  let isClosed = false;
  return {
    async verifyIdentity() {
      if (isClosed) throw new WindowsDurableMoveError('move_failed');
      return inTurn(async () => {
        await writeProtocolCommand(helper, 'VERIFY');
        const answer = await nextProtocolLine(helper);
        if (answer === 'MATCH') return true;
        if (answer === 'MISMATCH') return false;
        throw new WindowsDurableMoveError('move_failed');
      });
    },
    async close() {
      if (isClosed) return;
      isClosed = true;
      await inTurn(async () => {
        try {
          await writeProtocolCommand(helper, 'CLOSE');
          await waitForHelperExit(helper);
        } catch (error) {
          await terminate(helper);
          throw new WindowsDurableMoveError('move_failed', error);
        } finally {
          helper.reader.close();
        }
      });
    },
  };
}

async function writeProtocolCommand({ process }: PinHelper, command: string): Promise<void> {
  const written = Promise.withResolvers<void>();
  process.stdin.write(`${command}\n`, (error) =>
    error ? written.reject(error) : written.resolve(),
  );
  await written.promise;
}

async function nextProtocolLine({ lines }: PinHelper): Promise<string> {
  const line = await withinTimeLimit(
    lines.next(),
    ANSWER_TIMEOUT_MS,
    'Windows helper protocol timeout',
  );
  if (line.done) throw new Error('Windows helper protocol closed');
  return line.value;
}

async function terminate(helper: PinHelper): Promise<void> {
  helper.process.kill('SIGKILL');
  await waitForHelperExit(helper).catch(() => {});
  helper.reader.close();
}

function waitForHelperExit({ ended }: PinHelper): Promise<void> {
  return withinTimeLimit(ended, EXIT_TIMEOUT_MS, 'Windows helper close timeout');
}
