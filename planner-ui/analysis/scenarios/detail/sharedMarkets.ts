import type { RiskComparison } from '#engine/compare/risk.ts';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { Plan } from '#engine/model/plan.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import { askPlanner } from '../../../plannerWorker/askPlanner.ts';
import type { QuestionRun } from '../../../plannerWorker/useAnswer.ts';

/** Few paths, for a quick answer. The success rate may therefore differ from the headline rate. */
export const SHARED_MARKETS = { pathCount: 200, seed: DEFAULT_MONTE_CARLO_SEED };

/** Reports progress once per so many paths, because the page need not change for each. */
const TOLD_EACH = 20;

/** Simulates a plan and its variant in the same random markets, and compares the results. */
export async function compareInSharedMarkets(
  baseline: Plan,
  proposal: Plan,
  startYear: number,
  { signal, onProgress }: QuestionRun,
): Promise<RiskComparison | null> {
  const model = buildLognormalModelConfigForPlan({
    ...baseline,
    // Includes the accounts of both plans. If only the proposal uses asset classes, a model for the
    // baseline alone would not vary them.
    accounts: [...baseline.accounts, ...proposal.accounts],
  });
  const { risk } = await askPlanner(
    'scenarioComparison',
    { baseline, proposal, startYear, stochastic: { ...SHARED_MARKETS, model } },
    {
      signal,
      onProgress: (paths) => {
        if (paths % TOLD_EACH === 0) onProgress(paths / (2 * SHARED_MARKETS.pathCount));
      },
    },
  );
  return risk;
}
