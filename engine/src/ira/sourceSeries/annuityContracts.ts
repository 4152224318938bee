/*
 * Finds the annuities that were paid for from owned IRAs and works out what an earlier purchase is
 * still worth at the start of a projection. The first function pairs a contract with its funding
 * account and owner; the second takes a single contract and runs its payments up to the starting
 * year. Neither changes the accounts it is given.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { firstPaymentYear, fullAnnualPayment } from '../../income/guaranteedIncomeYear.ts';
import type { Account } from '../../model/accounts.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import type { TraditionalAccount } from '../../model/balanceAccounts.ts';
import type { Annuity } from '../../model/guaranteedIncome.ts';
import type { Person } from '../../model/household.ts';

/** An annuity that an owned IRA pays for. Its value counts as money of that owner's IRAs. */
export interface OwnedIraAnnuityContract {
  readonly contract: Annuity;
  readonly funding: TraditionalAccount;
  readonly ownerPersonId: string;
}

export function ownedIraFundedAnnuityContracts({
  accounts,
}: {
  readonly accounts: readonly Account[];
}): OwnedIraAnnuityContract[] {
  const contracts: OwnedIraAnnuityContract[] = [];
  for (const contract of accounts) {
    if (contract.type !== 'annuity' || contract.purchase?.taxQualification !== 'qualified')
      continue;
    // If several accounts share the id, the last one counts.
    const funding = accounts.findLast(({ id }) => id === contract.purchase?.fundingAccountId);
    if (funding?.type !== 'traditional' || !isAggregatedIra(funding)) continue;
    const { ownerPersonId } = funding;
    if (ownerPersonId !== null) contracts.push({ contract, funding, ownerPersonId });
  }
  // Sorting by id makes the result independent of the order of the accounts, unless ids repeat.
  return contracts.sort((a, b) => compareCodeUnits(a.contract.id, b.contract.id));
}

/** What a contract that was bought earlier still holds when the projection begins. */
export function openingAnnuityContractValuePlanDollars(
  contract: Annuity,
  { dob }: Pick<Person, 'dob'>,
  projectionStartTaxYear: number,
  cappedPremiumPlanDollars: number,
): number {
  const { purchase } = contract;
  // A purchase in the starting year or later has no opening value.
  if (purchase === undefined || purchase.year >= projectionStartTaxYear) return 0;
  const firstYear = firstPaymentYear(contract, { dob });
  let value = Math.max(0, Math.min(purchase.premium, cappedPremiumPlanDollars));
  // Payments before the starting year are deducted in full, without interest. With a premium of
  // 100,000 and 10,000 a year from 2022, a start in 2025 leaves 70,000.
  for (let year = firstYear; year < projectionStartTaxYear && value > 0; year += 1) {
    value -= fullAnnualPayment(contract, year - firstYear);
  }
  // The last payment deducted may exceed what was left.
  return Math.max(0, value);
}
