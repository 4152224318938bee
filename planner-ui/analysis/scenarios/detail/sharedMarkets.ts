import type { RiskComparison } from '#engine/compare/risk.ts';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { Plan } from '#engine/model/plan.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import { askPlanner } from '../../../plannerWorker/askPlanner.ts';
import type { QuestionRun } from '../../../plannerWorker/useAnswer.ts';

/** Few enough for a quick answer, so that its success rate may differ from the plan's own. */
export const SHARED_MARKETS = { pathCount: 200, seed: DEFAULT_MONTE_CARLO_SEED };

/** The screen need not change for every path. */
const TOLD_EACH = 20;

/** How a plan and its variant fare over the same markets. */
export async function compareInSharedMarkets(
  baseline: Plan,
  proposal: Plan,
  startYear: number,
  { signal, onProgress }: QuestionRun,
): Promise<RiskComparison | null> {
  const model = buildLognormalModelConfigForPlan({
    ...baseline,
    // Only one of the two may hold asset classes, which would not vary in markets without any.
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
