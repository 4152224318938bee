import type { BalanceAccount } from '../model/balanceAccounts.ts';

/** Whether a surviving spouse is treated as the owner in a year, by account id. */
export type OwnerTreatmentRouting = ReadonlyMap<string, boolean>;

/** If the owner died earlier, before the SECURE Act, the IRA stays an inherited one. */
const FIRST_DEATH_YEAR = 2020;

/** Whether an inherited IRA counts as the surviving spouse's own this year. */
export function isTreatAsOwnEffective(
  account: BalanceAccount,
  year: number,
  routing: OwnerTreatmentRouting,
): boolean {
  const inherited = inheritedIraOf(account);
  return (
    inherited !== undefined &&
    inherited.ownerDeathYear >= FIRST_DEATH_YEAR &&
    year > inherited.ownerDeathYear &&
    routing.get(account.id) === true
  );
}

/**
 * Whether a surviving spouse has chosen to treat an inherited IRA as their own, and may do so
 * (Treas. Reg. § 1.408-8(c)(1)).
 */
export function hasSpouseTreatAsOwnElection(account: BalanceAccount): boolean {
  const beneficiary = inheritedIraOf(account)?.beneficiary;
  return (
    beneficiary?.election === 'treat-as-own' &&
    beneficiary.edbCategory === 'surviving-spouse' &&
    beneficiary.soleBeneficiary === true &&
    beneficiary.spouseUnlimitedWithdrawalRight === true &&
    beneficiary.treatAsOwnElectionYear !== undefined
  );
}

/**
 * Whether the spouse is treated as the owner of each account in `rows`. False for an account with
 * several rows, because they are ambiguous.
 */
export function annualOwnerTreatmentRoutingFromRows(
  rows: readonly { readonly accountId: string; readonly ownerTreatment: boolean }[] = [],
): OwnerTreatmentRouting {
  const byAccount = Map.groupBy(rows, ({ accountId }) => accountId);
  return new Map(
    Array.from(byAccount, ([accountId, ofAccount]) => [
      accountId,
      ofAccount.length === 1 && ofAccount[0]?.ownerTreatment === true,
    ]),
  );
}

function inheritedIraOf(account: BalanceAccount) {
  const isRetirementAccount = account.type === 'traditional' || account.type === 'roth';
  return isRetirementAccount && account.kind === 'ira' ? account.inherited : undefined;
}
