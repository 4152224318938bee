/*
 * Works out how much of an annuity's premium its funding account can pay, and what paying it does
 * to the account's balance, cost basis and capital gain. A QLAC premium is cut to the year's cap
 * first, then to the balance that can be spent this year; the sale is computed from what remains.
 * The result is only a plan with warnings. The caller has to write the closing balance back before
 * it plans another purchase from the same account, or both would spend the same money.
 */
import { wholeDollars } from '../../../foundation/wholeDollars.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../../../model/exactCents.ts';
import {
  type Annuity,
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
} from '../../../model/guaranteedIncome.ts';
import { dobMonth, dobYear, type Person } from '../../../model/household.ts';
import type { AnnuityPurchaseSite } from '../ledger/cashFlowYearSites.ts';
import { purchaseFundingSale } from '../ledger/purchaseFundingSale.ts';
import type { BalanceRow } from '../passState.ts';
import { isSpendableInYear } from '../withdrawals/spendableInYear.ts';

const QLAC_STARTS_TOO_LATE =
  "A QLAC that starts paying later than the first of the month after its owner's 85th birthday is not a QLAC; its premium still left the required-distribution base, which only a QLAC may do.";
const QUALIFIED_ANNUITY_STARTS_TOO_LATE =
  "A qualified annuity that starts paying after its owner's required beginning date was not marked a QLAC; its premium still left the required-distribution base, which only a QLAC may do.";
export const ANNUITY_PURCHASE_SHORTFALL_WARNING =
  'An annuity premium exceeded its funding account balance and was reduced to the available amount.';

export interface AnnuityPurchaseFunding {
  readonly warnings: readonly string[];
  readonly closingBalance: number;
  /** Null if money leaves the account without a taxable sale. */
  readonly closingCostBasis: number | null;
  readonly record: AnnuityPurchaseSite;
}

/**
 * Plans how the funding account pays an annuity's premium, as far as its balance allows. Changes
 * nothing. `qlacPremiumCap` is the cap of this year.
 */
export function annualAnnuityPurchaseFunding(
  annuity: Annuity & Required<Pick<Annuity, 'purchase'>>,
  owner: Person | undefined,
  { account, balance, costBasis }: Readonly<BalanceRow>,
  { year, qlacPremiumCap }: { readonly year: number; readonly qlacPremiumCap: number },
): AnnuityPurchaseFunding {
  const { qlac: isQlac = false, premium } = annuity.purchase;
  const warnings = startAgeWarnings(annuity, owner);
  // The cap binds QLACs only. At a cap of 210,000, a QLAC premium of 250,000 becomes 210,000,
  // while another annuity keeps its 250,000.
  const allowed = isQlac ? Math.min(premium, qlacPremiumCap) : premium;
  if (allowed < premium) {
    const cap = wholeDollars(qlacPremiumCap);
    warnings.push(
      `A QLAC premium above the ${cap} cap was reduced to the cap (the excess is not QLAC-eligible).`,
    );
  }
  // An account that cannot be spent this year pays nothing, whatever its balance.
  const funded = Math.min(allowed, isSpendableInYear(account, year) ? balance : 0);
  // Compared with the capped amount, so that a cut to the cap is not also reported as a lack of
  // money.
  if (allowed - funded > ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS)
    warnings.push(ANNUITY_PURCHASE_SHORTFALL_WARNING);
  const sale = purchaseFundingSale({ account, balance, costBasis }, funded);
  return {
    warnings,
    closingBalance: balance - funded,
    closingCostBasis: sale?.closingCostBasis ?? null,
    record: {
      fundingAccountId: account.id,
      annuityAccountId: annuity.id,
      funded,
      capitalGainOrLoss: sale?.capitalGainOrLoss ?? 0,
    },
  };
}

function startAgeWarnings(
  { id, startAge, purchase }: Annuity & Required<Pick<Annuity, 'purchase'>>,
  owner: Person | undefined,
): string[] {
  // Leaves before the owner is looked at, so an annuity that is not qualified may lack an owner.
  if (purchase.taxQualification !== 'qualified') return [];
  if (owner === undefined) throw new Error(`The annuity "${id}" has no owner`);
  if (purchase.qlac) {
    // The birth month matters because the limit is the first of the month after the birthday. For
    // a December birth that is January of the next year, so a start at 86 passes, while for a May
    // birth it does not.
    return startAge > latestQlacAnnuityStartAge(dobMonth(owner.dob)) ? [QLAC_STARTS_TOO_LATE] : [];
  }
  const latest = latestNonQlacQualifiedAnnuityStartAge(dobYear(owner.dob), purchase.year);
  return startAge > latest ? [QUALIFIED_ANNUITY_STARTS_TOO_LATE] : [];
}
