/**
 * Shows whom a change of the engine concerns. Projects the same invented households with the engine
 * of a commit and with that of this tree, counts those whose figures differ, and lists the ones
 * that differ most.
 */

import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import { wholeDollars } from '#engine/foundation/wholeDollars.ts';
import type { EngineTask, Figures, Outcome } from './engineFigures.ts';
import { inventedHouseholds } from './inventedHouseholds.ts';

const MOST_LINES = 25;

interface Comparison {
  readonly features: string;
  readonly before: Figures;
  readonly after: Figures;
}

const commit = process.argv[2] ?? '';
if (commit === '') fail('Name the commit to compare with: npm run compare -- COMMIT');
const hash = hashOf(commit);

// Without these listeners, a signal would end the process and leave the temporary folder behind.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(1));
const folder = mkdtempSync(join(tmpdir(), 'compare-engine-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
extractEngine();

const households = inventedHouseholds();
const [before, after] = await Promise.all([
  outcomesOf(join(folder, 'engine/src'), commit),
  outcomesOf(resolve('engine/src'), 'this tree'),
]);
const compared = households.flatMap(({ features }, index): Comparison[] => {
  const [old, current] = [before[index], after[index]];
  if (typeof old !== 'object' || typeof current !== 'object') return [];
  return [{ features, before: old, after: current }];
});
const moved = compared
  // If one engine lacks a figure, the difference is NaN. Such a household counts as changed.
  .filter((household) => !(yearsMoved(household) === 0 && dollarsMoved(household) < 1))
  .sort((a, b) => yearsMoved(b) - yearsMoved(a) || dollarsMoved(b) - dollarsMoved(a));
console.log(`Other figures than in ${commit}: ${moved.length} of ${compared.length} households.`);
if (moved.length > MOST_LINES) console.log(`The ${MOST_LINES} that moved most:`);
if (moved.length > 0) printTable(moved.slice(0, MOST_LINES));

function hashOf(name: string): string {
  try {
    const args = ['rev-parse', '--verify', '--quiet', '--end-of-options', `${name}^{commit}`];
    return execFileSync('git', args, { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return fail(`This repository has no commit "${name}".`);
  }
}

function extractEngine(): void {
  const archive = join(folder, 'engine.tar');
  execFileSync('git', ['archive', '--output', archive, hash, 'engine/src', 'package.json']);
  execFileSync('tar', ['-xf', 'engine.tar'], { cwd: folder });
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'), 'junction');
}

async function outcomesOf(engine: string, owner: string): Promise<readonly Outcome[]> {
  const task: EngineTask = { engine, storedPlans: households.map(({ storedPlan }) => storedPlan) };
  const worker = new Worker(new URL('engineFigures.ts', import.meta.url), { workerData: task });
  const outcomes = await once(worker, 'message').then(
    ([message]) => message as readonly Outcome[],
    (error: Error) => fail(`The engine of ${owner} does not run: ${error.message}`),
  );
  const refused = outcomes.findIndex((outcome) => typeof outcome === 'string');
  if (refused !== -1) {
    const count = outcomes.filter((outcome) => typeof outcome === 'string').length;
    console.log(`The engine of ${owner} refuses ${count} households. The first is`);
    console.log(`  ${households[refused]?.features}: ${outcomes[refused]}`);
  }
  return outcomes;
}

function yearsMoved({ before: old, after: current }: Comparison): number {
  return Math.abs(current.lastFundedYear - old.lastFundedYear);
}

function dollarsMoved({ before: old, after: current }: Comparison): number {
  return Math.max(
    Math.abs(current.taxAndPenalties - old.taxAndPenalties),
    Math.abs(current.estate - old.estate),
  );
}

function printTable(comparisons: readonly Comparison[]): void {
  const rows = comparisons.map(({ features, before: old, after: current }) => [
    change(wholeDollars(old.taxAndPenalties), wholeDollars(current.taxAndPenalties)),
    change(String(old.lastFundedYear), String(current.lastFundedYear)),
    change(wholeDollars(old.estate), wholeDollars(current.estate)),
    features,
  ]);
  const table = [['taxes of all years', 'money lasts until', 'estate', 'household'], ...rows];
  const widths = [0, 1, 2].map((column) =>
    Math.max(...table.map((cells) => cells[column]?.length ?? 0)),
  );
  for (const cells of table) {
    console.log(cells.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join('  '));
  }
}

function change(old: string, current: string): string {
  return old === current ? current : `${old} → ${current}`;
}

function fail(sentence: string): never {
  console.error(sentence);
  process.exit(1);
}
