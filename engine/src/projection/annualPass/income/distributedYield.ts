import {
  type AssetClassParamsById,
  DEFAULT_QUALIFIED_DIVIDEND_RATIO,
} from '../../../markets/assetClassDefaults.ts';
import { type BlendedTaxableYield, blendedTaxableYield } from '../../../markets/assetClasses.ts';
import type { TaxableAccount } from '../../../model/balanceAccounts.ts';
import type { DistributedYieldSite } from '../ledger/cashFlowYearSites.ts';
import type { PassState } from '../passState.ts';

/** What one row of the plan's taxable accounts pays out during a year. */
export interface DistributedYield {
  /** Includes tax-exempt interest. */
  readonly gross: number;
  /**
   * In percent of the balance. This part of the return leaves the account, unless it is reinvested.
   */
  readonly distributedYieldPct: number;
  /** Whether the account reinvests the payout. */
  readonly reinvest: boolean;
}

export interface DistributedYieldRow extends DistributedYield {
  readonly balanceIndex: number;
  readonly record: DistributedYieldSite;
}

export interface YieldYear extends Pick<PassState, 'balances' | 'allocationTrack'> {
  /** In the order of `balances`. */
  readonly startOfYearBalances: readonly number[];
  readonly classParams: AssetClassParamsById;
}

/** The interest and dividends of taxable accounts, on what they held as the year began. */
export function distributedTaxableYieldRows(year: YieldYear): DistributedYieldRow[] {
  const { balances, startOfYearBalances, allocationTrack, classParams } = year;
  if (startOfYearBalances.length !== balances.length) {
    throw new Error('distributed-yield opening balances lost positional cardinality');
  }
  const rows: DistributedYieldRow[] = [];
  for (const [balanceIndex, { account }] of balances.entries()) {
    const opening = startOfYearBalances[balanceIndex] ?? 0;
    if (account.type !== 'taxable' || opening <= 0) continue;
    const track = allocationTrack[balanceIndex];
    const blend = track ? blendedTaxableYield(track.weights, classParams) : null;
    const paid = yieldOf(account, opening, blend);
    if (paid) rows.push({ balanceIndex, ...paid });
  }
  return rows;
}

/** Yields that the account itself states take precedence over those of its asset classes. */
function yieldOf(
  account: TaxableAccount,
  opening: number,
  blend: BlendedTaxableYield | null,
): Omit<DistributedYieldRow, 'balanceIndex'> | null {
  const interestPct = account.interestYieldPct ?? blend?.interestYieldPct ?? 0;
  const dividendPct = account.dividendYieldPct ?? blend?.dividendYieldPct ?? 0;
  const exemptPct = account.taxExemptInterestYieldPct ?? 0;
  const distributedYieldPct = interestPct + dividendPct + exemptPct;
  if (distributedYieldPct <= 0) return null;
  const qualifiedRatio =
    account.qualifiedRatio ?? blend?.qualifiedRatio ?? DEFAULT_QUALIFIED_DIVIDEND_RATIO;
  const interest = (opening * interestPct) / 100;
  const dividends = (opening * dividendPct) / 100;
  const exempt = (opening * exemptPct) / 100;
  const qualified = dividends * qualifiedRatio;
  const taxableGross = interest + dividends;
  const { reinvestDividends: reinvest = true } = account;
  return {
    gross: taxableGross + exempt,
    distributedYieldPct,
    reinvest,
    record: {
      accountId: account.id,
      taxableGross,
      interest,
      ordinaryDividends: dividends - qualified,
      qualified,
      exempt,
      reinvest,
    },
  };
}
