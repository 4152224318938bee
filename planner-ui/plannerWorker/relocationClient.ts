import {
  type RelocationComparison,
  withSuccessRates,
} from '#engine/compare/relocation/compareCandidates.ts';
import { homesOf } from '#engine/compare/relocation/homes.ts';
import type { RelocationCompareRequest } from '#engine/compare/relocation/workerRequest.ts';
import { askPlanner } from './askPlanner.ts';
import { runMonteCarlo } from './monteCarloClient.ts';

/** Compares homes. Their random markets, by far the most of it, are shared among all workers. */
export async function runRelocationCompare(
  { plan, candidates, startYear, monteCarlo = null }: RelocationCompareRequest,
  { signal }: { readonly signal?: AbortSignal } = {},
): Promise<RelocationComparison> {
  const comparison = await askPlanner(
    'relocation',
    { plan, candidates, startYear },
    { signal, errorLabel: 'Relocation compare worker failed' },
  );
  if (monteCarlo === null) return comparison;
  const rates = new Map<string, number>();
  for (const home of homesOf(plan, candidates, startYear)) {
    if (home.plan === null) continue;
    const settings = { ...monteCarlo, plan: home.plan, startYear };
    const { successRate } = await runMonteCarlo(settings, signal ? { signal } : {});
    rates.set(home.id, successRate);
  }
  return withSuccessRates(comparison, monteCarlo, rates);
}
