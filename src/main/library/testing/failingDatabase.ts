import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync, StatementSync } from 'node:sqlite';

/** When the failing statement throws: before or after it has done its work. */
const MOMENTS = ['before', 'after'] as const;

/**
 * Runs `work` on copies of the folder, again and again. Inside `failing`, the first SQL statement
 * fails in the first run, the second one in the next, and so on until none is left to fail. This is
 * done once for each of `MOMENTS`. `check` receives the folder as each run leaves it, and as it was
 * at the failing statement, as if the program had been killed there. Returns the number of
 * failures.
 */
export function withEachStatementFailing(
  folder: string,
  work: (folder: string, failing: (part: () => void) => void) => void,
  check: (folder: string) => void,
): number {
  let failures = 0;
  for (const moment of MOMENTS) {
    let hasFailed = true;
    for (let number = 1; hasFailed; number += 1) {
      const [failed, killed] = [copyOf(folder), copyOf(folder)];
      const kill = () => {
        rmSync(killed, { recursive: true });
        cpSync(failed, killed, { recursive: true });
      };
      hasFailed = false;
      work(failed, (part) => {
        hasFailed = failStatement(number, moment, kill, part);
      });
      for (const left of hasFailed ? [failed, killed] : [failed]) check(left);
      for (const left of [failed, killed]) rmSync(left, { recursive: true });
      if (hasFailed) failures += 1;
    }
  }
  return failures;
}

function copyOf(folder: string): string {
  const copy = mkdtempSync(join(tmpdir(), 'failing-database-'));
  cpSync(folder, copy, { recursive: true });
  return copy;
}

/**
 * Makes one SQL statement of `part` fail. Returns false if `part` has fewer than `number`
 * statements.
 */
function failStatement(
  number: number,
  moment: (typeof MOMENTS)[number],
  kill: () => void,
  part: () => void,
): boolean {
  let statements = 0;
  const failing = (real: (...values: never[]) => unknown) =>
    function (this: unknown, ...values: never[]) {
      statements += 1;
      const isFailing = statements === number;
      const answer = isFailing && moment === 'before' ? null : real.apply(this, values);
      if (!isFailing) return answer;
      kill();
      throw new Error('disk I/O error');
    };
  const restore = [
    replaceMethods(DatabaseSync.prototype, ['exec'], failing),
    replaceMethods(StatementSync.prototype, ['run', 'get', 'all'], failing),
  ];
  try {
    part();
  } catch (error) {
    if (!(error instanceof Error && error.message === 'disk I/O error')) throw error;
  } finally {
    for (const undo of restore) undo();
  }
  return statements >= number;
}

function replaceMethods<Methods extends object>(
  prototype: Methods,
  names: readonly (keyof Methods)[],
  replacement: (real: (...values: never[]) => unknown) => unknown,
): () => void {
  const methods = names.map((name) => [name, prototype[name]] as const);
  for (const [name, real] of methods) {
    prototype[name] = replacement(real as (...values: never[]) => unknown) as never;
  }
  return () => {
    for (const [name, real] of methods) prototype[name] = real;
  };
}
