/*
 * Decides when rows of a plan describe the same account and which row represents it. Rows are
 * matched by id and the last one wins, optionally after the rows without an investable balance are
 * dropped. For a check that repeated rows agree, an account is reduced to a flat list of plain
 * values in which each fact has a fixed place. Missing members are replaced by their defaults on
 * the way, so leaving a default out and writing it down give the same list.
 */
import { BALANCE_ACCOUNT_TYPES, type EstateBeneficiary } from './accountCommon.ts';
import type { Account } from './accounts.ts';
import type { BalanceAccount } from './balanceAccounts.ts';
import type { Annuity, Pension } from './guaranteedIncome.ts';
import type { InheritedAccount } from './inheritedAccount.ts';

/** Keeps one row for each id: the last one, in the place of the first. */
export function selectedLogicalAccounts<Row extends Account>(accounts: readonly Row[]): Row[] {
  // A map keeps the place of a key whose value is replaced.
  return [...new Map(accounts.map((account) => [account.id, account])).values()];
}

/**
 * Filters before it merges. A later row of another type with the same id therefore cannot push out
 * a balance row.
 */
export function selectedLogicalBalanceAccounts(accounts: readonly Account[]): BalanceAccount[] {
  return selectedLogicalAccounts(accounts.filter(isLogicalBalanceAccount));
}

/**
 * The compiler trusts this claim without checking it against the set. A balance type missing from
 * `BALANCE_ACCOUNT_TYPES` would silently be left out by the filter above.
 */
export function isLogicalBalanceAccount(account: Account): account is BalanceAccount {
  return BALANCE_ACCOUNT_TYPES.has(account.type);
}

/**
 * Plain values only, so that two lists can be compared place by place without looking into
 * objects.
 */
export type AccountIdentityFact = string | number | boolean | null;

/** The facts that must be equal in all rows of one account. */
export function duplicateAccountIdentityFacts(account: Account): AccountIdentityFact[] {
  const { type, ownerPersonId } = account;
  // The compiler narrows `account` through this constant, which works only while the parameter is
  // not reassigned.
  const isRetirementAccount = type === 'traditional' || type === 'roth';
  const { destination, charityPct } = resolveEstateDestination(account);
  // The list has 30 places for every type of account. Facts that do not apply are filled with a
  // placeholder instead of being left out, because a shorter group would shift all facts after it.
  return [
    type,
    isRetirementAccount ? account.kind : null,
    ownerPersonId,
    ...requiredDistributionFacts(account),
    ...inheritanceFacts(isRetirementAccount ? account.inherited : undefined),
    ...(type === 'equityComp' ? [account.vestingMode, account.vestDate] : [null, null]),
    ...(type === 'hsa'
      ? [account.withdrawalTreatment ?? null, account.reimburseLater ?? false]
      : [null, null]),
    destination,
    destination === 'charity' ? charityPct : 0,
  ];
}

/** Where an account goes at the end of the plan. */
export function resolveEstateDestination(account: Account): Required<EstateBeneficiary> {
  const { estateBeneficiary, type } = account;
  if (estateBeneficiary !== undefined) {
    // A charity without a stated share gets 0, so all of the account goes to the other heirs.
    const { destination, charityPct = 0 } = estateBeneficiary;
    return { destination, charityPct };
  }
  // Without a stated beneficiary, a traditional account goes to others, as does an HSA whose own
  // `beneficiary` is `nonSpouse`. Everything else goes to the spouse. An HSA's `beneficiary` no
  // longer matters once `estateBeneficiary` is set.
  const goesToOthers =
    type === 'traditional' || (type === 'hsa' && account.beneficiary === 'nonSpouse');
  return { destination: goesToOthers ? 'nonSpouse' : 'spouse', charityPct: 0 };
}

/** The person who earned a pension, or on whose life an annuity pays. */
export function guaranteedIncomeOwnerId({ type, id, ownerPersonId }: Pension | Annuity): string {
  if (ownerPersonId === null) {
    throw new Error(
      `${type} "${id}" names no owner; a parsed plan names one on every pension and annuity`,
    );
  }
  return ownerPersonId;
}

function requiredDistributionFacts(account: Account): AccountIdentityFact[] {
  // Four nulls hold the places of the four facts below.
  if (account.type !== 'traditional') return [null, null, null, null];
  const { employerPlanType, spouseSoleBeneficiary, sepp } = account;
  return [
    employerPlanType ?? null,
    spouseSoleBeneficiary ?? false,
    sepp?.startAge ?? null,
    sepp?.method ?? null,
  ];
}

/**
 * The two booleans tell an absent inheritance or beneficiary from one whose members are merely
 * unset. Both absent still gives all 17 values.
 */
function inheritanceFacts(inherited: InheritedAccount | undefined): AccountIdentityFact[] {
  const beneficiary = inherited?.beneficiary;
  return [
    inherited !== undefined,
    inherited?.decedentId ?? null,
    inherited?.ownerDeathYear ?? null,
    inherited?.decedentHadStartedRmds ?? null,
    beneficiary !== undefined,
    beneficiary?.beneficiaryClass ?? null,
    beneficiary?.edbCategory ?? 'none',
    beneficiary?.beneficiaryBirthYear ?? null,
    beneficiary?.soleBeneficiary ?? false,
    beneficiary?.election ?? 'none',
    beneficiary?.treatAsOwnElectionYear ?? null,
    beneficiary?.spouseUnlimitedWithdrawalRight ?? false,
    beneficiary?.ownerBirthYear ?? null,
    beneficiary?.ownerBirthMonth ?? null,
    beneficiary?.ownerBirthDay ?? null,
    beneficiary?.ownerYearOfDeathRmdSatisfied ?? false,
    beneficiary?.roth5YearStartYear ?? null,
  ];
}
