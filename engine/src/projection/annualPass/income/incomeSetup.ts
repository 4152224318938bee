/*
 * Adds up the yields of taxable accounts and then wages into one set of running totals for the
 * year. Each row also goes to the buffer of cash-flow rows if there is one, so this has to run
 * before that buffer is sealed. Kinds of income that are not handled here start at zero, and so
 * does `total`, which is not summed here.
 */
import { addAmount } from '../../../foundation/addAmount.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../ledger/cashFlowYearSites.ts';
import type { IncomeTotals, YearIncome } from '../yearIncome.ts';
import {
  type DistributedYield,
  distributedTaxableYieldRows,
  type YieldYear,
} from './distributedYield.ts';
import { type WageYear, wageIncomeStreams } from './wages.ts';

export interface IncomeSetup
  extends Pick<
    YearIncome,
    'incomes' | 'ordinaryIncome' | 'taxableYieldReinvested' | 'wagesByPerson'
  > {
  /**
   * Keyed by the row's position among the balances, because several rows can share one account id.
   * The map below adds such rows together.
   */
  readonly distributedYieldByBalanceIndex: ReadonlyMap<number, DistributedYield>;
  readonly reinvestedYieldByAccountId: ReadonlyMap<string, number>;
}

/** Begins the year's income with what taxable accounts and work pay. */
export function annualIncomeSetup(
  distributedYield: YieldYear,
  wages: WageYear,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): IncomeSetup {
  const incomes = noIncome();
  let ordinaryIncome = 0;
  let taxableYieldReinvested = 0;
  const distributedYieldByBalanceIndex = new Map<number, DistributedYield>();
  const reinvestedYieldByAccountId = new Map<string, number>();
  for (const row of distributedTaxableYieldRows(distributedYield)) {
    const { record, gross } = row;
    incomes.taxableInterest += record.interest;
    incomes.ordinaryDividends += record.ordinaryDividends;
    incomes.qualifiedDividends += record.qualified;
    incomes.taxableYield += record.taxableGross;
    incomes.taxExemptInterest += record.exempt;
    // Qualified dividends and tax-exempt interest stay out of ordinary income and are kept only in
    // their own totals.
    ordinaryIncome += record.interest + record.ordinaryDividends;
    distributedYieldByBalanceIndex.set(row.balanceIndex, row);
    // Yield counts as income whether or not it is reinvested. Only the reinvested part, tax-exempt
    // interest included, is noted for its account.
    if (row.reinvest) {
      taxableYieldReinvested += gross;
      addAmount(reinvestedYieldByAccountId, record.accountId, gross);
    }
    yearSites?.recordDistributedYield(record);
  }
  const wagesByPerson = new Map<string, number>();
  for (const row of wageIncomeStreams(wages)) {
    const { personId, amount } = row;
    incomes.wages += amount;
    ordinaryIncome += amount;
    // Two jobs of one person add up under one key, while the buffer keeps a row for each stream.
    addAmount(wagesByPerson, personId, amount);
    yearSites?.recordWages(row);
  }
  return {
    incomes,
    ordinaryIncome,
    taxableYieldReinvested,
    wagesByPerson,
    distributedYieldByBalanceIndex,
    reinvestedYieldByAccountId,
  };
}

/**
 * Builds a new object on each call, because the caller adds to it in place.
 */
function noIncome(): IncomeTotals {
  return {
    wages: 0,
    socialSecurity: 0,
    pension: 0,
    annuity: 0,
    tipsLadder: 0,
    recurring: 0,
    oneTime: 0,
    taxableInterest: 0,
    ordinaryDividends: 0,
    qualifiedDividends: 0,
    taxableYield: 0,
    taxExemptInterest: 0,
    total: 0,
  };
}
