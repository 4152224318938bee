/**
 * Measures how long the hot paths take and prints one figure for each. Compare the figures with
 * those of the previous commit, measured on the same machine right before. A `*.bench.ts` file
 * exports `benches`: functions on fixed inputs, each under a description of what it does. It may
 * also export `firstCalls`: functions whose first call people wait for, before Node has optimized
 * them. Words after the command select the lines that contain one of them.
 */

import { execFileSync } from 'node:child_process';
import { globSync } from 'node:fs';
import { join, resolve } from 'node:path';

const ROUNDS = 15;
const ROUND_MS = 40;
const WARM_UP_MS = 400;
/**
 * Node optimizes a function only after many calls. A slow function therefore warms up until it has
 * been called `WARM_UP_CALLS` times, but no longer than this.
 */
const LONG_WARM_UP_MS = 3_000;
const WARM_UP_CALLS = 1_000;
const FIRST_CALLS = 5;

export type Benches = Readonly<Record<string, () => unknown>>;

interface BenchFile {
  readonly benches: Benches;
  readonly firstCalls?: Benches;
}

/** Takes what the timed functions return. Otherwise the compiler could optimize their work away. */
export let sink: unknown;

const chosen = process.argv.slice(2);

for (const file of globSync('{engine/src,archive-parser}/**/*.bench.ts').sort()) {
  const { benches, firstCalls = {} } = (await import(resolve(file))) as BenchFile;
  for (const [name, run] of Object.entries(benches)) tell(name, () => medianNanoseconds(run));
  for (const name of Object.keys(firstCalls)) tell(name, () => medianFirstCall(file, name));
}

function tell(name: string, nanoseconds: () => number): void {
  if (chosen.length > 0 && !chosen.some((word) => name.includes(word))) return;
  console.log(`${inWords(nanoseconds()).padStart(10)}  ${name}`);
}

/**
 * The time of one call in the median round, so that a short busy moment of the machine does not
 * matter. The rounds begin after a warm-up, in which Node compiles the function.
 */
function medianNanoseconds(run: () => unknown): number {
  const start = performance.now();
  for (let calls = 0; ; calls += 1) {
    const warmUp = calls < WARM_UP_CALLS ? LONG_WARM_UP_MS : WARM_UP_MS;
    if (performance.now() - start > warmUp) break;
    sink = run();
  }
  let callsPerRound = 1;
  while (timeOf(run, callsPerRound) < ROUND_MS) callsPerRound *= 2;
  const rounds = Array.from({ length: ROUNDS }, () => timeOf(run, callsPerRound));
  rounds.sort((a, b) => a - b);
  return ((rounds[(ROUNDS - 1) / 2] ?? 0) / callsPerRound) * 1e6;
}

/** Makes each call in a process of its own, where it is the first one. */
function medianFirstCall(file: string, name: string): number {
  const script = join(import.meta.dirname, 'benchFirstCall.ts');
  const times = Array.from({ length: FIRST_CALLS }, () =>
    Number(execFileSync(process.execPath, [script, resolve(file), name])),
  );
  times.sort((a, b) => a - b);
  return (times[(FIRST_CALLS - 1) / 2] ?? 0) * 1e6;
}

function timeOf(run: () => unknown, calls: number): number {
  const start = performance.now();
  for (let call = 0; call < calls; call += 1) sink = run();
  return performance.now() - start;
}

function inWords(nanoseconds: number): string {
  if (nanoseconds < 1e3) return `${nanoseconds.toFixed(0)} ns`;
  if (nanoseconds < 1e6) return `${(nanoseconds / 1e3).toFixed(1)} µs`;
  return `${(nanoseconds / 1e6).toFixed(2)} ms`;
}
