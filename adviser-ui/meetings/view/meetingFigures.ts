import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import {
  compareScenarioSpendingCapacityResults,
  type SpendingCapacityComparison,
} from '#engine/compare/spendingCapacity.ts';
import { errorText } from '#planner-ui/explain/errorText.ts';
import type { MeetingRiskComparison } from './meetingPaths.ts';
import type { runMeetingComparison, runMeetingRisk, runMeetingSpending } from './meetingRunners.ts';
import type { MeetingSelection } from './meetingSelection.ts';
import {
  type MeetingCalculationCache,
  meetingComparisonCacheKey,
  meetingRiskCacheKey,
  meetingSpendingCacheKey,
} from './resultCache.ts';

/** The figures that are calculated for each card. */
export interface MeetingFigures {
  readonly comparison: ScenarioPlanComparison;
  readonly capacity: SpendingCapacityComparison;
  readonly risk: MeetingRiskComparison;
}

export type MeetingPhase = keyof MeetingFigures;

export interface MeetingRunners {
  readonly comparison: typeof runMeetingComparison;
  readonly spending: typeof runMeetingSpending;
  readonly risk: typeof runMeetingRisk;
}

/** The figures of a selection that are already in the cache. */
export function knownFigures(
  selection: MeetingSelection,
  cache: MeetingCalculationCache,
): Partial<MeetingFigures> {
  const keys = keysOf(selection);
  const comparison = cache.comparisons.get(keys.comparison);
  const baseline = cache.spending.get(keys.baselineSpending);
  const proposal = cache.spending.get(keys.selectedSpending);
  const risk = cache.risks.get(keys.risk);
  return {
    ...(comparison && { comparison }),
    ...(baseline &&
      proposal && { capacity: compareScenarioSpendingCapacityResults(baseline, proposal) }),
    ...(risk && { risk }),
  };
}

interface WorkOptions {
  readonly signal: AbortSignal;
  readonly onProgress?: (completedPaths: number) => void;
  readonly onEnd?: (phase: MeetingPhase, end: PhaseEnd) => void;
}

export interface PhaseEnd {
  readonly elapsedMs: number;
  /** Null if the calculation succeeded. */
  readonly error: string | null;
}

/**
 * Calculates all figures that are missing in the cache, at the same time, and stores each result
 * there.
 */
export async function workOutFigures(
  selection: MeetingSelection,
  cache: MeetingCalculationCache,
  runners: MeetingRunners,
  { signal, onProgress = () => {}, onEnd = () => {} }: WorkOptions,
): Promise<void> {
  const { baselinePlan, selectedPlan, startYear, runs } = selection;
  const plans = { baselinePlan, proposalPlan: selectedPlan };
  const keys = keysOf(selection);
  const known = knownFigures(selection, cache);

  const solve = async (plan: MeetingSelection['selectedPlan'], key: string) => {
    if (cache.spending.get(key)) return;
    cache.spending.set(key, await runners.spending({ plan, startYear }, { signal }));
  };
  const work: Readonly<Record<MeetingPhase, () => Promise<unknown>>> = {
    comparison: async () =>
      cache.comparisons.set(
        keys.comparison,
        await runners.comparison({ ...plans, startYear }, { signal }),
      ),
    capacity: () =>
      Promise.all([
        solve(baselinePlan, keys.baselineSpending),
        // If the proposal equals the baseline, both need only one search.
        keys.selectedSpending === keys.baselineSpending ||
          solve(selectedPlan, keys.selectedSpending),
      ]),
    risk: async () =>
      cache.risks.set(keys.risk, await runners.risk({ ...plans, runs }, { signal, onProgress })),
  };
  const start = performance.now();
  const workOut = async (phase: MeetingPhase) => {
    const error = await work[phase]().then(() => null, errorText);
    onEnd(phase, { elapsedMs: performance.now() - start, error });
  };
  await Promise.all(PHASES.filter((phase) => !known[phase]).map(workOut));
}

export const PHASES = ['comparison', 'capacity', 'risk'] as const satisfies readonly MeetingPhase[];

function keysOf(selection: MeetingSelection) {
  const { startYear, runs, baselineSnapshotHash, selectedPlanSnapshotHash } = selection;
  const compared = { baselineSnapshotHash, proposalSnapshotHash: selectedPlanSnapshotHash };
  const spendingOf = (planSnapshotHash: string) =>
    meetingSpendingCacheKey({ planSnapshotHash, startYear });
  return {
    comparison: meetingComparisonCacheKey({ ...compared, startYear }),
    risk: meetingRiskCacheKey({ ...compared, runs }),
    baselineSpending: spendingOf(baselineSnapshotHash),
    selectedSpending: spendingOf(selectedPlanSnapshotHash),
  };
}
