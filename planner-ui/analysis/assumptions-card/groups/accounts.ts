/*
 * Lists the investable accounts of a plan with the yearly return that each is expected to earn.
 * The engine supplies the return, and the text beside it tells whether it comes from an asset mix,
 * the account's own rate or the plan's default.
 */
import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import { accountAllocation, expectedAccountReturnPct } from '#engine/markets/assetClasses.ts';
import {
  type Account,
  ASSET_CLASS_IDS,
  type BalanceAccount,
  isLogicalBalanceAccount,
  type Plan,
} from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { type AssumptionGroup, pct } from '../assumptionRows.ts';

const INVESTABLE_TYPE_LABEL: Readonly<Record<BalanceAccount['type'], string>> = {
  cash: 'Cash',
  taxable: 'Taxable brokerage',
  equityComp: 'Equity comp',
  traditional: 'Traditional',
  roth: 'Roth',
  hsa: 'HSA',
};

export const investableAccounts = ({ accounts }: Plan): readonly BalanceAccount[] =>
  accounts.filter(isLogicalBalanceAccount);

export function accountsGroup(plan: Plan, startYear: number): AssumptionGroup {
  return {
    id: 'accounts',
    label: 'Account returns',
    rows: investableAccounts(plan).map((account, index) => {
      // The row id is the position in the filtered list, so it shifts when an earlier account is
      // removed.
      const { name, type, balance, annualReturnPct } = account;
      const expectedPct = expectedAccountReturnPct(account, plan.assumptions, startYear);
      const summary = allocationSummary(account);
      // An allocation counts as the user's choice even if `annualReturnPct` is null, so both
      // conditions are needed. With neither an allocation nor a rate, a plan default of 5.5 reads
      // "5.5%/yr (plan default)". A blended return is rounded to two decimals, and `Number` then
      // drops trailing zeros, so 5.60 reads 5.6%.
      const isPlanDefault = summary === undefined && annualReturnPct === null;
      return {
        id: `account-${index}`,
        label: `${name} (${INVESTABLE_TYPE_LABEL[type]}, ${fmtMoney(balance)})`,
        value:
          summary === undefined
            ? `${pct(expectedPct)}/yr${isPlanDefault ? ' (plan default)' : ''}`
            : `${pct(Number(expectedPct.toFixed(2)))}/yr blended, ${summary}`,
        provenance: isPlanDefault ? 'app-default' : 'user-set',
      };
    }),
  };
}

/**
 * Describes an account's mix of asset classes. Undefined for an account without an asset
 * allocation.
 */
export function allocationSummary(account: Account): string | undefined {
  // The optional chaining turns a missing policy into the `undefined` case.
  const policy = accountAllocation(account);
  switch (policy?.mode) {
    case undefined:
      return undefined;
    case 'static': {
      // Classes with zero weight are left out: weights of 60, 0, 40 and 0 name just the two
      // classes in use, in the order of `ASSET_CLASS_IDS`.
      const mix = ASSET_CLASS_IDS.filter((id) => policy.weights[id] > 0).map(
        (id) => `${policy.weights[id]}% ${DEFAULT_ASSET_CLASS_PARAMS[id].label.toLowerCase()}`,
      );
      const rebalanced = policy.rebalancing === 'annual' ? ', rebalanced annually' : '';
      return `static ${mix.join(' / ')}${rebalanced}`;
    }
    case 'linear':
      return `linear glidepath ${policy.startYear}–${policy.endYear}`;
    case 'staged':
      return `staged glidepath (${policy.stages.length} stages)`;
    case 'custom':
      return `custom glidepath (${policy.targets.length} targets)`;
  }
}
