/*
 * Derives the figures that tables and charts show from a finished `YearResult`, without simulating
 * the year again. `yearDisplayFigures` gathers them from small helpers, several of which are
 * exported for use on their own. The totals by category also need the plan's accounts, to know the
 * type behind each balance id. The gains room is the costly figure: it computes the federal tax
 * repeatedly to find where extra gain starts to be taxed.
 */
import { selectedLogicalBalanceAccounts } from '../model/accountIdentity.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from '../model/exactCents.ts';
import type { Plan } from '../model/planSchema.ts';
import { packForYear } from '../params/packForYear.ts';
import { applyCapitalLossCarryforward } from '../tax/capitalLoss.ts';
import { federalTaxFigures } from '../tax/federalIncomeTax.ts';
import { spentOnSeries } from './annualPass/yearExpenses.ts';
import {
  TAX_FREE_GAINS_ROOM_MAX_DOUBLINGS,
  TAX_FREE_GAINS_ROOM_STEP_DOLLARS,
  TAX_FREE_GAINS_ROOM_TAX_TOLERANCE_DOLLARS,
} from './constants.ts';
import type { YearResult } from './yearResult.ts';

/** Figures that tables and charts show for a year in addition to the members of `YearResult`. */
export interface YearFigures {
  readonly year: number;
  readonly taxAndPenalties: number;
  readonly spendingWithTaxAndPenalties: number;
  /** The cost of long-term care that insurance policies do not pay. */
  readonly netCareCost: number;
  /** Paid spending above the required and target layers. */
  readonly upsideSpending: number;
  readonly upsideShortfall: number;
  readonly capitalLossCarryforwardUsed: number;
  /** How much more long-term gain the year could take without more federal income tax. */
  readonly taxFreeGainsRoom: number | null;
  readonly premiumTaxCreditYear: boolean;
  readonly premiumTaxCreditOnProjectedIncomeTax: boolean;
  readonly balancesByCategory: BalancesByCategory;
  /** Null where there is none to show. */
  readonly unassignedCash: number | null;
}

export type BalancesByCategory = Readonly<Record<BalanceAccount['type'], number>>;

export function yearDisplayFigures(plan: Plan, year: YearResult): YearFigures {
  const { expenses } = year;
  // Both sums cover the ideal and the excess layer, and both count goals that were given up, so
  // their difference is what was paid. With 15,000 wanted and 4,000 short, the upside spending is
  // 11,000.
  const upsideWanted = expenses.idealSpending + expenses.excessSpending;
  const upsideShortfall = year.idealShortfall + year.excessShortfall;
  return {
    year: year.year,
    taxAndPenalties: taxAndPenalties(year),
    spendingWithTaxAndPenalties: spendingWithTaxAndPenalties(year),
    netCareCost: netCareCost(year),
    upsideSpending: Math.max(0, upsideWanted - upsideShortfall),
    upsideShortfall,
    capitalLossCarryforwardUsed:
      year.capitalLossUsedAgainstGains + year.capitalLossUsedAgainstOrdinary,
    taxFreeGainsRoom: taxFreeGainsRoom(year),
    premiumTaxCreditYear: hasPremiumTaxCredit(year),
    premiumTaxCreditOnProjectedIncomeTax: premiumTaxCreditOnProjectedIncomeTax(year),
    balancesByCategory: balancesByCategory(plan, year),
    unassignedCash: hasUnassignedCash(year) ? year.unassignedCash : null,
  };
}

export const taxAndPenalties = ({ tax, penalties }: YearResult): number => tax + penalties;

export const spendingWithTaxAndPenalties = (year: YearResult): number =>
  year.expenses.total + taxAndPenalties(year);

const hasPremiumTaxCredit = ({ aca }: Pick<YearResult, 'aca'>): boolean =>
  (aca?.modeledAllowablePtc ?? 0) > 0;

/**
 * False without a credit, even if the support code is there.
 */
export const premiumTaxCreditOnProjectedIncomeTax = (year: Pick<YearResult, 'aca'>): boolean =>
  hasPremiumTaxCredit(year) &&
  year.aca?.supportCodes.includes('income-tax-parameters-projected') === true;

/**
 * Amounts up to the tolerance count as no cash, so the display gets null for them.
 */
export const hasUnassignedCash = ({ unassignedCash }: YearResult): boolean =>
  unassignedCash > TOLERANCE;

export const netCareCost = ({ expenses }: Pick<YearResult, 'expenses'>): number =>
  spentOnSeries('care', expenses);

export function balancesByCategory(
  plan: Pick<Plan, 'accounts'>,
  { balances }: Pick<YearResult, 'balances'>,
): BalancesByCategory {
  const totals = { cash: 0, taxable: 0, equityComp: 0, traditional: 0, roth: 0, hsa: 0 };
  for (const { id, type } of selectedLogicalBalanceAccounts(plan.accounts)) {
    // An account without a recorded balance adds nothing, and a category without accounts stays at
    // 0.
    totals[type] += balances[id] ?? 0;
  }
  return totals;
}

/** How much more long-term gain a year could take without more federal income tax. */
export function taxFreeGainsRoom(year: YearResult): number | null {
  const { input } = year.advisoryFederalTax;
  const realized = input.realizedCapitalGainsBeforeCarryforward ?? input.capitalGains;
  // Undoes the year's netting to find the losses brought in from earlier years. A loss of this
  // year is taken out, because `taxWith` passes it in again as part of `realized`. If 10,000 came
  // in, this year lost 5,000 and 3,000 was used, 12,000 remains, and 12,000 + 3,000 - 5,000 gives
  // 10,000.
  const openingPool =
    year.capitalLossCarryforwardRemaining +
    year.capitalLossUsedAgainstGains +
    year.capitalLossUsedAgainstOrdinary -
    Math.max(0, -realized);
  const { capitalLossOrdinaryOffsetLimit } = packForYear(year.year).pack.federalTax;
  // Netting is repeated for each trial, since losses can absorb extra gain before it reaches the
  // tax.
  const taxWith = (extraGain: number) => {
    const { netCapitalGain: capitalGains } = applyCapitalLossCarryforward(
      openingPool,
      input.ordinaryIncome,
      realized + extraGain,
      capitalLossOrdinaryOffsetLimit,
    );
    return federalTaxFigures({ ...input, capitalGains }).totalTax;
  };
  const ceiling = taxWith(0) + TAX_FREE_GAINS_ROOM_TAX_TOLERANCE_DOLLARS;
  let free = 0;
  let taxed = 1;
  // Doubles the gain until it is taxed, so that the limit lies between `free` and `taxed`. A room
  // of 5,000 ends this loop with 4,096 and 8,192.
  for (let doublings = 0; taxWith(taxed) <= ceiling; doublings += 1) {
    if (doublings >= TAX_FREE_GAINS_ROOM_MAX_DOUBLINGS) {
      throw new Error(
        `Year ${year.year}: federal tax did not rise with an extra gain of ${taxed}; the gains room is unbounded`,
      );
    }
    free = taxed;
    taxed *= 2;
  }
  // Halves the interval, keeping `free` within the ceiling and `taxed` above it: 6,144 and 5,120
  // are taxed, 4,608 is not. Returning `free` errs on the low side, by no more than one step.
  while (taxed - free > TAX_FREE_GAINS_ROOM_STEP_DOLLARS) {
    const middle = (free + taxed) / 2;
    if (taxWith(middle) <= ceiling) free = middle;
    else taxed = middle;
  }
  return free;
}
