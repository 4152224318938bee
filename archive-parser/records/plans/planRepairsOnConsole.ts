import type { PlanRepair } from '#engine/migration/planRepairs.ts';

/** Reports on the terminal which repairs a stored plan needed before it could be read. */
export function tellPlanRepairs(repairs: readonly PlanRepair[]): void {
  if (repairs.length === 0) return;
  const kinds = repairs.map(({ kind }) => kind).join(', ');
  // biome-ignore lint/suspicious/noConsole: this function reports on the terminal
  console.info(`[corvanta] plan load repairs: ${kinds}`);
}
