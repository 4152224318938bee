import {
  type RelocationComparison,
  withSuccessRates,
} from '#engine/compare/relocation/compareCandidates.ts';
import { homesOf } from '#engine/compare/relocation/homes.ts';
import type { RelocationCompareRequest } from '#engine/compare/relocation/workerRequest.ts';
import { askPlanner } from './askPlanner.ts';
import { runMonteCarlo } from './monteCarloClient.ts';

interface RelocationRunOptions {
  readonly signal?: AbortSignal;
  /** Takes the share of the markets that are done, from 0 to 1. */
  readonly onProgress?: (share: number) => void;
}

/**
 * Compares homes. If success rates are wanted, their random markets take most of the time, and are
 * distributed among several workers.
 */
export async function runRelocationCompare(
  { plan, candidates, startYear, monteCarlo = null }: RelocationCompareRequest,
  { signal, onProgress }: RelocationRunOptions = {},
): Promise<RelocationComparison> {
  const comparison = await askPlanner(
    'relocation',
    { plan, candidates, startYear },
    { signal, errorLabel: 'Relocation compare worker failed' },
  );
  if (monteCarlo === null) return comparison;
  const rates = new Map<string, number>();
  const homes = homesOf(plan, candidates, startYear);
  for (const [index, home] of homes.entries()) {
    if (home.plan === null) continue;
    const settings = { ...monteCarlo, plan: home.plan, startYear };
    const { successRate } = await runMonteCarlo(settings, {
      ...(signal && { signal }),
      onProgress: (done, total) => onProgress?.((index + done / total) / homes.length),
    });
    rates.set(home.id, successRate);
  }
  return withSuccessRates(comparison, monteCarlo, rates);
}
