/** A worker that projects stored plans with the engine in a given folder. */

import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { parentPort, workerData } from 'node:worker_threads';
import { lastFundedYear } from '#engine/projection/moneyLasts.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

export interface EngineTask {
  /** The path of the folder `engine/src`. */
  readonly engine: string;
  readonly storedPlans: readonly string[];
}

/**
 * Figures of a whole projection. Amounts are in nominal dollars, and `taxAndPenalties` adds up all
 * years.
 */
export interface Figures {
  readonly taxAndPenalties: number;
  readonly lastFundedYear: number;
  readonly estate: number;
}

/** The figures, or why the engine has none. */
export type Outcome = Figures | string;

const { engine, storedPlans } = workerData as EngineTask;
const load = (file: string) => import(pathToFileURL(join(engine, file)).href);
const { migratePlanToCurrent } = (await load(
  'migration/migratePlan.ts',
)) as typeof import('#engine/migration/migratePlan.ts');
const { projectPlan } = (await load(
  'projection/projectPlan.ts',
)) as typeof import('#engine/projection/projectPlan.ts');

parentPort?.postMessage(storedPlans.map(outcomeOf));

function outcomeOf(storedPlan: string): Outcome {
  const migration = migratePlanToCurrent(JSON.parse(storedPlan));
  if (!migration.ok) return 'issues' in migration ? migration.issues.join('; ') : migration.reason;
  try {
    const { result, summary } = projectPlan(migration.plan, { startYear: EXAMPLE_FIXED_YEAR });
    return {
      taxAndPenalties: summary.lifetimeTaxesAndPenalties,
      lastFundedYear: lastFundedYear(result),
      estate: summary.endingAfterTaxEstate,
    };
  } catch (error) {
    return String(error);
  }
}
