/**
 * Times the hot paths and prints a figure each, to be held against the commit before in one run on
 * one machine. A `*.bench.ts` file exports `benches`: functions on fixed inputs, by what each does. It
 * may export `firstCalls`, too: what people wait for before the machine has warmed up to it.
 * Words after the command choose the lines that hold one of them.
 */

import { execFileSync } from 'node:child_process';
import { globSync } from 'node:fs';
import { join, resolve } from 'node:path';

const ROUNDS = 15;
const ROUND_MS = 40;
const WARM_UP_MS = 400;
/** A call that takes long is compiled late: it gets up to so much more to be called this often. */
const LONG_WARM_UP_MS = 3_000;
const WARM_UP_CALLS = 1_000;
const FIRST_CALLS = 5;

export type Benches = Readonly<Record<string, () => unknown>>;

interface BenchFile {
  readonly benches: Benches;
  readonly firstCalls?: Benches;
}

/** What the timed functions return goes here, so that no optimisation can leave them out. */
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

/** The median round, which neither the first compilations nor a busy moment can move. */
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

/** Each in a process of its own. */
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
