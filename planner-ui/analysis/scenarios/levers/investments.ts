import { accountAllocation, targetWeightsAt } from '#engine/markets/assetClasses.ts';
import { ASSET_CLASS_IDS, type AssetAllocationPolicy } from '#engine/model/accountCommon.ts';
import { isLogicalBalanceAccount } from '#engine/model/accountIdentity.ts';
import type { Account } from '#engine/model/accounts.ts';
import { boundsForPath } from '../../../planFields/fieldBounds.ts';
import { validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';
import { differs, holdsProjectedAssets } from './projectedYears.ts';

type AllocatedAccount = Extract<Account, { allocation?: AssetAllocationPolicy }>;

export function buildAllocationLever({
  plan,
  request: { stockPct },
  context: { startYear },
  yearsOf,
}: LeverBuild<'allocation'>): LeverOutcome {
  const issue = validateNumber(stockPct, 'Stock allocation', { min: 0, max: 100 });
  if (issue !== null) return refused(issue);
  const eligible = plan.accounts.filter(takesAllocation);
  const changes = eligible.some(
    (account) =>
      !allocationMatches(
        account.allocation,
        proposedStaticAllocation(account, stockPct, startYear),
      ) && holdsProjectedAssets(account, plan, yearsOf),
  );
  if (!changes) {
    return refused('No projected investable account would receive a changed allocation.');
  }
  const replacesGlidepath = eligible.some(
    ({ allocation }) => allocation !== undefined && allocation.mode !== 'static',
  );
  return {
    ok: true,
    name: `All eligible accounts: ${stockPct}% stocks / ${100 - stockPct}% bonds`,
    edited: {
      ...plan,
      accounts: plan.accounts.map((account) =>
        takesAllocation(account)
          ? { ...account, allocation: proposedStaticAllocation(account, stockPct, startYear) }
          : account,
      ),
    },
    warnings: replacesGlidepath
      ? ['This replaces an existing glidepath with one static allocation.']
      : [],
  };
}

export function buildDefaultReturnLever({
  plan,
  request: { returnPct },
  yearsOf,
}: LeverBuild<'defaultReturn'>): LeverOutcome {
  const bounds = boundsForPath('assumptions.defaultReturnPct') ?? {};
  const issue = validateNumber(returnPct, 'Default return', bounds);
  if (issue !== null) return refused(issue);
  const isUsed = plan.accounts.some(
    (account) =>
      isLogicalBalanceAccount(account) &&
      account.annualReturnPct === null &&
      accountAllocation(account) === undefined &&
      holdsProjectedAssets(account, plan, yearsOf),
  );
  if (!isUsed) {
    return refused('No cash or investment account currently uses the default-return assumption.');
  }
  const warnings: string[] = [];
  if (plan.accounts.some(({ annualReturnPct }) => annualReturnPct !== null)) {
    warnings.push(
      'Accounts with an explicit annual return are unaffected by the default-return assumption.',
    );
  }
  if (plan.accounts.some((account) => accountAllocation(account) !== undefined)) {
    warnings.push(
      'Allocated accounts use asset-class assumptions and are unaffected by the default-return assumption.',
    );
  }
  return {
    ok: true,
    name: `${returnPct}% default return`,
    edited: { ...plan, assumptions: { ...plan.assumptions, defaultReturnPct: returnPct } },
    warnings,
  };
}

function takesAllocation(account: Account): account is AllocatedAccount {
  return ['taxable', 'traditional', 'roth', 'hsa'].includes(account.type);
}

const US_SHARE_OF_STOCKS = 0.75;

/**
 * Keeps the ratio of US to international stocks in the account's present allocation. If that has no
 * stocks or does not exist, uses `US_SHARE_OF_STOCKS`.
 */
export function proposedStaticAllocation(
  { allocation }: Pick<AllocatedAccount, 'allocation'>,
  stockPct: number,
  startYear: number,
): AssetAllocationPolicy {
  const [us = 0, international = 0] =
    allocation === undefined ? [] : targetWeightsAt(allocation, startYear);
  const stocks = us + international;
  const usStocks = stockPct * (stocks > 0 ? us / stocks : US_SHARE_OF_STOCKS);
  return {
    mode: 'static',
    rebalancing: allocation?.rebalancing ?? 'annual',
    weights: { usStocks, intlStocks: stockPct - usStocks, bonds: 100 - stockPct, cash: 0 },
  };
}

function allocationMatches(
  current: AssetAllocationPolicy | undefined,
  proposed: AssetAllocationPolicy,
): boolean {
  return (
    current?.mode === 'static' &&
    proposed.mode === 'static' &&
    current.rebalancing === proposed.rebalancing &&
    !ASSET_CLASS_IDS.some((id) => differs(current.weights[id], proposed.weights[id]))
  );
}
