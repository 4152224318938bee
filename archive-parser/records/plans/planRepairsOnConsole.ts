import type { PlanRepair } from '#engine/migration/planRepairs.ts';

/** Says on the terminal what a stored plan needed before it could be read. */
export function tellPlanRepairs(repairs: readonly PlanRepair[]): void {
  if (repairs.length === 0) return;
  const kinds = repairs.map(({ kind }) => kind).join(', ');
  // biome-ignore lint/suspicious/noConsole: the terminal is where it is looked for
  console.info(`[corvanta] plan load repairs: ${kinds}`);
}
