import {
  appendFileSync,
  closeSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { errorCodeOf } from '../files/errorCode.ts';
import { crashLogMaxAcceptedEventBytes, formatCrashEntry } from './crashEntry.ts';
import type { CrashEventCode } from './eventPolicies.ts';

export const CRASH_LOG_NAME = 'main-crash.log';
export const CRASH_LOG_ROTATED_NAME = `${CRASH_LOG_NAME}.1`;
export const CRASH_LOG_MAX_BYTES = 1_000_000;

/** Never throws, because a failure to write the log must not stop the caller. */
export type LogCrashEvent = (event: CrashEventCode, detail?: unknown) => void;

export interface CrashLogger {
  /** The file that the next entry goes to. */
  readonly file: string;
  readonly log: LogCrashEvent;
}

/**
 * Records what goes wrong in a small file of JSON lines. An entry never holds free text, whatever
 * it is given, so that no plan, name, path or credential gets into the file.
 */
export function createCrashLogger(dir: string, now = () => new Date()): CrashLogger {
  const file = join(dir, CRASH_LOG_NAME);
  const log: LogCrashEvent = (event, detail) => {
    try {
      mkdirSync(dir, { recursive: true, mode: 0o700 });
      rotateWhenFull(dir);
      appendFileSync(file, formatCrashEntry(event, detail, now()));
    } catch {
      // The entry is lost, for example because the disk is full.
    }
  };
  return { file, log };
}

function rotateWhenFull(dir: string): void {
  const file = join(dir, CRASH_LOG_NAME);
  try {
    if (statSync(file).size <= CRASH_LOG_MAX_BYTES) return;
    truncateCrashLogToBound(file, crashLogPerFileBoundBytes());
    renameSync(file, join(dir, CRASH_LOG_ROTATED_NAME));
  } catch {
    // There is no file yet, or it cannot be rotated now. The next entry tries again.
  }
}

/**
 * The most bytes that a file of the log can have, unless several processes write to it or it cannot
 * be rotated.
 */
export function crashLogPerFileBoundBytes(): number {
  return CRASH_LOG_MAX_BYTES + crashLogMaxAcceptedEventBytes();
}

/** Shortens a file to its last `bound` bytes. */
export function truncateCrashLogToBound(path: string, bound: number): void {
  const { size } = statSync(path);
  if (size <= bound) return;
  const end = Buffer.alloc(bound);
  const file = openSync(path, 'r');
  try {
    readSync(file, end, 0, bound, size - bound);
  } finally {
    closeSync(file);
  }
  writeFileSync(path, end);
}

/** Deletes the log, for a firm that removes its data from the machine. */
export function removeCrashLogs(dir: string): { removed: number; failed: number } {
  const count = { removed: 0, failed: 0 };
  for (const name of [CRASH_LOG_NAME, CRASH_LOG_ROTATED_NAME]) {
    try {
      rmSync(join(dir, name));
      count.removed += 1;
    } catch (error) {
      if (errorCodeOf(error) !== 'ENOENT') count.failed += 1;
    }
  }
  return count;
}

/** Returns a logger that records only event codes, without details. */
export function createPracticeMonitoringLogger({ log }: CrashLogger): {
  log(code: CrashEventCode): void;
} {
  return { log: (code) => log(code) };
}
