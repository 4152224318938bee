import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { Plan } from '#engine/model/plan.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import { type MoneyLastsFigures, moneyLasts } from '#engine/projection/moneyLasts.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { earliestOpenClaimAge } from '#engine/socialSecurity/openClaimAges.ts';
import { runMonteCarlo } from '../../plannerWorker/monteCarloClient.ts';
import type { QuestionRun } from '../../plannerWorker/useAnswer.ts';
import { addBridgeLadders, type BridgeEntry } from './bridgeEntries.ts';
import { planWithClaimAges } from './planWithClaimAges.ts';

export interface ClaimingStrategyRow {
  readonly name: string;
  readonly endingAfterTaxEstate: number;
  readonly lasts: MoneyLastsFigures;
  readonly successRate: number;
}

interface ComparedBridges {
  readonly plan: Plan;
  readonly startYear: number;
  readonly entries: readonly BridgeEntry[];
  readonly fundingAccountId: string;
}

export const COMPARED_PATHS = 500;

/**
 * Compares three strategies in the same markets: claiming early, waiting with bridge ladders, and
 * waiting without them.
 */
export async function compareClaimingStrategies(
  { plan, startYear, entries, fundingAccountId }: ComparedBridges,
  { signal, onProgress }: QuestionRun,
): Promise<ClaimingStrategyRow[]> {
  const earliest = earliestClaims(plan, startYear, entries);
  const bridged = structuredClone(plan);
  addBridgeLadders(bridged, entries, startYear, fundingAccountId);
  const strategies = [
    { name: earliest.name, plan: planWithClaimAges(plan, earliest.claimByPersonId) },
    { name: 'Current claim ages, no bridge', plan },
    { name: 'Current claim ages + TIPS bridge', plan: bridged },
  ];
  const rows: ClaimingStrategyRow[] = [];
  for (const strategy of strategies) {
    const { result, summary } = projectPlan(strategy.plan, { startYear });
    const { successRate } = await runMonteCarlo(
      {
        plan: strategy.plan,
        startYear,
        pathCount: COMPARED_PATHS,
        seed: DEFAULT_MONTE_CARLO_SEED,
        model: buildLognormalModelConfigForPlan(plan),
      },
      {
        signal,
        onProgress: (done, total) => onProgress((rows.length + done / total) / strategies.length),
      },
    );
    const { endingAfterTaxEstate } = summary;
    rows.push({
      name: strategy.name,
      endingAfterTaxEstate,
      lasts: moneyLasts(result),
      successRate,
    });
  }
  return rows;
}

/** The earliest ages at which the people who wait could claim instead. */
export function earliestClaims(plan: Plan, startYear: number, entries: readonly BridgeEntry[]) {
  const claims = entries.map(({ personId, name }) => {
    const person = plan.household.people.find(({ id }) => id === personId);
    return { personId, name, age: (person && earliestOpenClaimAge(person, startYear)) ?? 70 };
  });
  const areAll62 = claims.every(({ age }) => age === 62);
  const ages = claims.map(({ name, age }) => `${name} ${age}`).join(', ');
  return {
    areAll62,
    name: areAll62
      ? 'Claim at 62, no bridge'
      : `Claim at the earliest age still open (${ages}), no bridge`,
    claimByPersonId: Object.fromEntries(claims.map(({ personId, age }) => [personId, age])),
  };
}
