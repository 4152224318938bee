/*
 * Reports for a state how much basis each pool had at the start of the year, how much was used and
 * what is left. `stateLawOf` supplies the state's rules. Pension payments are run through in order
 * and draw down a shared pool, New Jersey's IRA pools are left to the state's `iraBasis`, and
 * health savings accounts are computed one by one. In pension and health savings pools, an unknown
 * input gives the status `incomplete` without amounts.
 */
import { isNonNegativeNumber } from '../amounts.ts';
import type { HsaAccountYearFact, NjIraOwnerPool } from '../hsaAndNjIraYearFacts.ts';
import type { KnownMoney } from '../knownMoney.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateBasisPool } from '../taxComputation.ts';
import { basisPoolKey, includedAmount } from './distributionRows.ts';
import { gainOfLot } from './hsaAdjustment.ts';
import type { HealthSavingsLaw } from './stateLaw.ts';
import { stateLawOf } from './stateLaws.ts';

type Row = RetirementDistributionFact;

/**
 * `pensionBasisPools`, `njIraBasisPools` and `hsaBasisPools` return undefined for a state that
 * keeps no such pool, and if the year's payments or accounts are unknown.
 */
export function pensionBasisPools(
  state: string,
  rows: readonly Row[] | undefined,
): readonly StateBasisPool[] | undefined {
  const rule = stateLawOf(state).pensionBasis;
  if (rule === undefined || rows === undefined) return undefined;
  // Keeps the order in which the pools first appear among the payments.
  const pools = new Map<string, StateBasisPool>();
  for (const row of rows.filter(rule.isEligible)) {
    const { ownerPersonId, accountId } = row;
    const key = basisPoolKey(row);
    const identity = { state, accountId: accountId ?? '', ownerPersonId, kind: rule.kind };
    const before = pools.get(key);
    // Only a pool's first payment states the opening basis. Later ones go on from what is left,
    // whatever basis they state themselves.
    const opening = before === undefined ? row.knownPreviouslyTaxedBasis : before.closingBasis;
    // An incomplete pool has no closing basis, so later payments find no opening and it stays
    // incomplete.
    if (accountId === undefined || opening === undefined || !isNonNegativeNumber(opening)) {
      pools.set(key, { ...identity, status: 'incomplete' });
      continue;
    }
    // A payment cannot use more than is left: with 2,000 left, a payment of 4,000 uses 2,000.
    const consumed = Math.min(opening, includedAmount(row));
    // The first opening is kept while consumption adds up, so opening less consumed equals closing
    // after each payment.
    pools.set(key, {
      ...identity,
      status: 'complete',
      openingBasis: before?.openingBasis ?? opening,
      basisConsumed: (before?.basisConsumed ?? 0) + consumed,
      closingBasis: opening - consumed,
    });
  }
  return [...pools.values()];
}

export function njIraBasisPools(
  state: string,
  pools: readonly NjIraOwnerPool[] | undefined,
): readonly StateBasisPool[] | undefined {
  // An empty list still goes to the state's rule; only undefined stops here.
  return pools && stateLawOf(state).iraBasis?.(pools);
}

export function hsaBasisPools(
  state: string,
  accounts: readonly HsaAccountYearFact[] | undefined,
): readonly StateBasisPool[] | undefined {
  const { healthSavings } = stateLawOf(state);
  if (healthSavings === undefined) return undefined;
  return accounts?.map((account) => {
    const identity = { state, accountId: account.accountId, ownerPersonId: account.ownerPersonId };
    const opening = knownAmountOf(account.stateBasisBeforeYear);
    const gains = realizedGainOf(healthSavings, account);
    const added = sumOfKnown([
      account.federalHsaDeduction,
      account.employerContributionExcludedFederally,
      account.interest,
      account.dividends,
    ]);
    const withdrawn = sumOfKnown([
      account.qualifiedCashWithdrawals,
      account.nonqualifiedCashWithdrawals,
    ]);
    const isKnown =
      opening !== undefined &&
      gains !== undefined &&
      added !== undefined &&
      withdrawn !== undefined;
    // Known amounts are not enough: the account must also state that its activity is complete, and
    // an absent statement counts as no.
    if (!isKnown || account.annualActivityComplete !== true) {
      return { ...identity, status: 'incomplete' };
    }
    const basisAdded = added + gains;
    // The year's additions can be withdrawn in the same year. With an opening of 1,000, 500 added
    // and gains of 200, a withdrawal of 2,000 uses 1,700 and closes at 0.
    const basisConsumed = Math.min(opening + basisAdded, withdrawn);
    return {
      ...identity,
      status: 'complete',
      openingBasis: opening,
      basisAdded,
      basisConsumed,
      closingBasis: opening + basisAdded - basisConsumed,
    };
  });
}

/**
 * The gain by the lots that were sold or, if no lots are given, the total gain. Undefined if that
 * is unknown, if a lot is invalid, or if both are given in a state that `takesLotsOrTotal`.
 */
function realizedGainOf(
  { lotsOf, takesLotsOrTotal }: HealthSavingsLaw,
  account: HsaAccountYearFact,
): number | undefined {
  // An empty list counts as given and makes the gain 0, without a look at the total.
  const lots = lotsOf(account);
  if (lots === undefined) return knownAmountOf(account.realizedGains);
  if (takesLotsOrTotal && account.realizedGains.known) return undefined;
  let total = 0;
  for (const lot of lots) {
    const gain = gainOfLot(lot);
    if (gain === undefined) return undefined;
    total += gain;
  }
  return total;
}

/**
 * One unknown amount makes the sum unknown, since a partial sum would pass for the full one.
 */
function sumOfKnown(facts: readonly KnownMoney[]): number | undefined {
  let total = 0;
  for (const fact of facts) {
    const amount = knownAmountOf(fact);
    if (amount === undefined) return undefined;
    total += amount;
  }
  return total;
}

/**
 * A known negative amount counts as 0, so a total loss does not lower the basis.
 */
function knownAmountOf(money: KnownMoney): number | undefined {
  return money.known ? Math.max(0, money.amount) : undefined;
}
