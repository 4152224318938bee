/*
 * Plans how the TIPS ladders due in a year are paid for from their funding accounts. It walks the
 * ladders in order over its own copy of the balances and puts each closing balance back into that
 * copy, so two ladders on one account cannot spend the same money. Each ladder yields one row,
 * bought or not, and nothing in the input changes; applying the rows is left to the caller.
 */
import type { TipsLadderState } from '../../../income/bondLadderIncome.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../../../model/exactCents.ts';
import { purchaseFundingSale } from '../ledger/purchaseFundingSale.ts';
import { isSpendableInYear } from '../withdrawals/spendableInYear.ts';

export const TIPS_LADDER_PURCHASE_SHORTFALL_WARNING =
  "A TIPS ladder's cost exceeded its funding account's balance, and the ladder was reduced to what the balance could buy.";

export interface LadderPurchaseYear {
  readonly ladderStates: readonly TipsLadderState[];
  readonly balances: readonly BalanceState[];
  readonly year: number;
  /** The factor by which prices have grown since the projection's first year. */
  readonly inflFactor: number;
}

export interface BalanceState {
  readonly account: BalanceAccount;
  readonly balance: number;
  readonly costBasis: number;
}

/**
 * Rows of both kinds carry the ladder's index, and `kind` tells whether the purchase members are
 * there.
 */
export type TipsLadderPurchaseRow = { readonly ladderIndex: number } & (
  | { readonly kind: 'none' }
  | ({ readonly kind: 'purchase' } & TipsLadderPurchase)
);

export interface TipsLadderPurchase {
  /** The place of the funding account among the balances. */
  readonly fundingIndex: number;
  /** The share of the ladder that the money sufficed for; null: all of it. */
  readonly scale: number | null;
  readonly warning: string | null;
  readonly funded: number;
  readonly capitalGainOrLoss: number;
  readonly closingBalance: number;
  readonly closingCostBasis: number;
  readonly record: {
    readonly fundingAccountId: string;
    readonly ladderId: string;
    readonly funded: number;
    readonly capitalGainOrLoss: number;
  };
  /**
   * Null if nothing was paid, so that no debit of 0 arises.
   */
  readonly debit: { readonly accountId: string; readonly amountPlanDollars: number } | null;
}

/**
 * Plans the purchases of a year's ladders one after the other. Each can use what the ones before it
 * leave in its funding account.
 */
export function tipsLadderPurchaseFunding(input: LadderPurchaseYear): TipsLadderPurchaseRow[] {
  // A shallow copy is enough, because entries are replaced below and never altered.
  const balances = [...input.balances];
  return input.ladderStates.map((ladder, ladderIndex) => {
    // A ladder without a purchase compares against undefined and matches no account. The index is
    // then -1, which reads as undefined and leads to a row of kind "none".
    const fundingIndex = balances.findIndex(
      ({ account }) => account.id === ladder.purchase?.fundingAccountId,
    );
    const funding = balances[fundingIndex];
    if (ladder.purchase?.year !== input.year || funding === undefined) {
      return { ladderIndex, kind: 'none' };
    }
    const purchase = purchaseOf(ladder, funding, fundingIndex, input);
    // Later ladders must see this balance and basis. With 100,000 in the account and ladders of
    // 40,000 and 80,000, the second one finds 60,000.
    balances[fundingIndex] = {
      account: funding.account,
      balance: purchase.closingBalance,
      costBasis: purchase.closingCostBasis,
    };
    return { ladderIndex, kind: 'purchase', ...purchase };
  });
}

function purchaseOf(
  { id: ladderId, costReal }: TipsLadderState,
  funding: BalanceState,
  fundingIndex: number,
  { year, inflFactor }: LadderPurchaseYear,
): TipsLadderPurchase {
  const { account, balance, costBasis } = funding;
  // The cost is stored in real dollars, while balances are in the year's own: 40,000 at a factor
  // of 1.25 costs 50,000.
  const cost = costReal * inflFactor;
  const funded = Math.min(cost, isSpendableInYear(account, year) ? balance : 0);
  // Tiny gaps count as paid in full. A short ladder must have a cost above 0, so the division for
  // the scale is sound: 60,000 paid of 80,000 gives 0.75.
  const isShort = cost - funded > ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS;
  // There may be no sale to compute; then the gain is 0 and the basis stays as it was.
  const sale = purchaseFundingSale(funding, funded);
  const capitalGainOrLoss = sale?.capitalGainOrLoss ?? 0;
  return {
    fundingIndex,
    scale: isShort ? funded / cost : null,
    warning: isShort ? TIPS_LADDER_PURCHASE_SHORTFALL_WARNING : null,
    funded,
    capitalGainOrLoss,
    closingBalance: balance - funded,
    closingCostBasis: sale?.closingCostBasis ?? costBasis,
    record: { fundingAccountId: account.id, ladderId, funded, capitalGainOrLoss },
    debit: funded > 0 ? { accountId: account.id, amountPlanDollars: funded } : null,
  };
}
