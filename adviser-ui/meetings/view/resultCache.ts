import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import type { SpendingCapacity } from '#engine/compare/spendingCapacity.ts';
import type { MeetingMonteCarloRuns, MeetingRiskComparison } from './meetingPaths.ts';

/** Enough for the six cards of a meeting with eight baselines. */
const DEFAULT_MAX_ENTRIES = 48;

/**
 * Keeps a limited number of results. If there are more, the one that was used longest ago is
 * dropped.
 */
export class BoundedResultCache<Result> {
  readonly #maxEntries: number;
  /** A map keeps the order in which its keys were added: the oldest first. */
  readonly #results = new Map<string, Result>();

  constructor(maxEntries = DEFAULT_MAX_ENTRIES) {
    if (!Number.isInteger(maxEntries) || maxEntries < 1) {
      throw new RangeError('Meeting calculation cache size must be a positive integer.');
    }
    this.#maxEntries = maxEntries;
  }

  get(key: string): Result | undefined {
    const result = this.#results.get(key);
    if (result !== undefined) this.set(key, result);
    return result;
  }

  set(key: string, result: Result): void {
    this.#results.delete(key);
    this.#results.set(key, result);
    const [oldest] = this.#results.keys();
    if (this.#results.size > this.#maxEntries && oldest !== undefined) this.#results.delete(oldest);
  }
}

/** The latest figures that a meeting has calculated, for any card and baseline. */
export interface MeetingCalculationCache {
  readonly comparisons: BoundedResultCache<ScenarioPlanComparison>;
  readonly risks: BoundedResultCache<MeetingRiskComparison>;
  /** Results for single plans, so that all cards can use the same result for the baseline. */
  readonly spending: BoundedResultCache<SpendingCapacity>;
}

export const createMeetingCalculationCache = (): MeetingCalculationCache => ({
  comparisons: new BoundedResultCache(),
  risks: new BoundedResultCache(),
  spending: new BoundedResultCache(),
});

interface ComparedSnapshots {
  readonly baselineSnapshotHash: string;
  readonly proposalSnapshotHash: string;
}

export const meetingComparisonCacheKey = ({
  baselineSnapshotHash,
  proposalSnapshotHash,
  startYear,
}: ComparedSnapshots & { readonly startYear: number }): string =>
  JSON.stringify([baselineSnapshotHash, proposalSnapshotHash, startYear]);

export const meetingRiskCacheKey = ({
  baselineSnapshotHash,
  proposalSnapshotHash,
  runs,
}: ComparedSnapshots & { readonly runs: MeetingMonteCarloRuns }): string =>
  JSON.stringify([baselineSnapshotHash, proposalSnapshotHash, runs]);

export const meetingSpendingCacheKey = ({
  planSnapshotHash,
  startYear,
}: {
  readonly planSnapshotHash: string;
  readonly startYear: number;
}): string => JSON.stringify([planSnapshotHash, startYear]);
