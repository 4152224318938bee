/*
 * Builds plan patches that trade bonds in one account for US stocks in another, without pricing
 * them. For each entry of `SWAPS`, the generator pairs the largest traditional account with the
 * largest taxable or Roth account, limits the trade to what both can give, and shifts the two
 * spreads by the same number of dollars. Only accounts with a static allocation take part. The
 * patches hold changed copies, so the plan itself stays as it was.
 */
import type { DecisionCandidate } from '../../decisions/candidate.ts';
import { accountAllocation } from '../../markets/assetClasses.ts';
import type { ASSET_CLASS_IDS, AssetAllocationPolicy } from '../../model/accountCommon.ts';
import type { Account } from '../../model/accounts.ts';
import type {
  RothAccount,
  TaxableAccount,
  TraditionalAccount,
} from '../../model/balanceAccounts.ts';
import type { Plan } from '../../model/planSchema.ts';

export interface AssetLocationCandidate extends DecisionCandidate {
  readonly planPatch: { readonly accounts: readonly Account[] };
  readonly metadata: { readonly swappedDollars: number };
}

/**
 * Exported because the detector picks out this swap by its id.
 */
export const BONDS_TO_TRADITIONAL = 'asset-location-bonds-to-traditional';

const SHELTERED_BONDS =
  'Holds the same household mix, but moves bond exposure into the traditional account (sheltering its ordinary-income yield) and US stocks into taxable (qualified dividends, basis step-up at death). Priced on the exact ledger.';

/**
 * Each swap moves bonds into the traditional account, and as many dollars of US stocks out of it.
 */
const SWAPS = [
  {
    id: BONDS_TO_TRADITIONAL,
    bondsFrom: 'taxable',
    share: 1,
    label: 'Hold bonds in traditional, stocks in taxable',
    explanation: SHELTERED_BONDS,
  },
  {
    id: `${BONDS_TO_TRADITIONAL}-half`,
    bondsFrom: 'taxable',
    share: 0.5,
    label: 'Shift half the taxable bonds into traditional',
    explanation: SHELTERED_BONDS,
  },
  {
    id: 'asset-location-stocks-to-roth',
    bondsFrom: 'roth',
    share: 1,
    label: 'Hold stocks in Roth, bonds in traditional',
    explanation:
      'Holds the same household mix, but concentrates US stocks in the Roth (tax-free growth for you or heirs) and bonds in the traditional account. Priced on the exact ledger.',
  },
] as const;

/**
 * Measured before `share` is applied, and exclusive. With 1,200 dollars to swap, the half-size
 * variant is still proposed and moves 600.
 */
const MIN_SWAP_DOLLARS = 1_000;

/**
 * Proposes other accounts for the same investments. The household's total of each asset class stays
 * the same.
 */
export const assetLocationGenerator = {
  id: 'asset-location',
  generate({ plan: { accounts } }: { readonly plan: Plan }): AssetLocationCandidate[] {
    // The swaps share this account, but each starts from the unchanged plan: they are
    // alternatives, not steps.
    const traditional = largestWithFixedSpread(accounts, 'traditional');
    return SWAPS.flatMap(({ bondsFrom, share, ...texts }) => {
      const other = largestWithFixedSpread(accounts, bondsFrom);
      if (traditional === undefined || other === undefined) return [];
      // The side with less to give sets the size: 60,000 of bonds against 100,000 of US stocks
      // allows 60,000. International stocks do not count.
      const swappable = Math.min(dollarsIn(other, 'bonds'), dollarsIn(traditional, 'usStocks'));
      if (swappable <= MIN_SWAP_DOLLARS) return [];
      const dollars = swappable * share;
      // The keys are the account objects themselves, so `largestWithFixedSpread` must hand back
      // the plan's own objects, not copies. Otherwise the lookup below would miss them and the
      // patch would change nothing.
      const changed = new Map<Account, Account>([
        [other.account, exchanged(other, 'bonds', 'usStocks', dollars)],
        [traditional.account, exchanged(traditional, 'usStocks', 'bonds', dollars)],
      ]);
      // Accounts keep their order in the patch. Only the amount for display is rounded; the
      // weights come from the exact dollars.
      return [
        {
          ...texts,
          source: 'heuristic',
          category: 'asset-location',
          planPatch: { accounts: accounts.map((account) => changed.get(account) ?? account) },
          metadata: { swappedDollars: Math.round(dollars) },
        },
      ];
    });
  },
};

type AssetClass = (typeof ASSET_CLASS_IDS)[number];

/**
 * Holds the allocation already narrowed to the static kind, so that the functions below can read
 * its weights directly.
 */
interface FixedSpread {
  readonly account: TaxableAccount | TraditionalAccount | RothAccount;
  readonly allocation: Extract<AssetAllocationPolicy, { mode: 'static' }>;
}

function largestWithFixedSpread(
  accounts: readonly Account[],
  type: FixedSpread['account']['type'],
): FixedSpread | undefined {
  // The sort is stable and works on a new array: among equal balances the first listed wins.
  // Without a match the result is undefined.
  return accounts
    .flatMap((account): FixedSpread[] => {
      if (account.type !== type) return [];
      const allocation = accountAllocation(account);
      return allocation?.mode === 'static' ? [{ account, allocation }] : [];
    })
    .toSorted((a, b) => b.account.balance - a.account.balance)[0];
}

function dollarsIn({ account, allocation }: FixedSpread, assets: AssetClass): number {
  // Weights are percentages: 60 on a balance of 100,000 is 60,000 dollars.
  return (allocation.weights[assets] / 100) * account.balance;
}

function exchanged(
  { account, allocation }: FixedSpread,
  given: AssetClass,
  taken: AssetClass,
  dollars: number,
): Account {
  const { weights } = allocation;
  // The same dollars are different points in each account: 60,000 is 30 points of 200,000. The cap
  // keeps rounding from pushing the given weight below zero. The balance cannot be zero here,
  // since such an account has nothing to swap.
  const points = Math.min((dollars / account.balance) * 100, weights[given]);
  // `given` and `taken` must differ, or the second entry would overwrite the first.
  const exchangedWeights = {
    ...weights,
    [given]: weights[given] - points,
    [taken]: Math.min(100, weights[taken] + points),
  };
  return { ...account, allocation: { ...allocation, weights: exchangedWeights } };
}
