import type { Account, AnnuityPurchase } from '#engine/model/plan.ts';
import { isOrdinarySavings } from './accountKinds.ts';

type TaxQualification = AnnuityPurchase['taxQualification'];

export function canFundAnnuityPurchase(account: Account, qualification: TaxQualification): boolean {
  return qualification === 'nonQualified'
    ? isOrdinarySavings(account)
    : account.type === 'traditional' && account.inherited === undefined;
}

export function newAnnuityPurchase(accounts: readonly Account[], year: number): AnnuityPurchase {
  return {
    year,
    premium: 100_000,
    fundingAccountId: firstFundingAccountId(accounts, 'nonQualified'),
    taxQualification: 'nonQualified',
  };
}

/** Changes the tax treatment. Keeps the funding account and the QLAC mark if still allowed. */
export function requalifiedPurchase(
  { qlac, ...purchase }: AnnuityPurchase,
  taxQualification: TaxQualification,
  accounts: readonly Account[],
): AnnuityPurchase {
  const canStay = accounts.some(
    (account) =>
      account.id === purchase.fundingAccountId && canFundAnnuityPurchase(account, taxQualification),
  );
  return {
    ...purchase,
    taxQualification,
    ...(!canStay && { fundingAccountId: firstFundingAccountId(accounts, taxQualification) }),
    ...(taxQualification === 'qualified' && qlac !== undefined && { qlac }),
  };
}

/**
 * The first account of a kind that may pay for the annuity. Empty if there is none, which the
 * plan's checks then report.
 */
function firstFundingAccountId(
  accounts: readonly Account[],
  qualification: TaxQualification,
): string {
  return accounts.find((account) => canFundAnnuityPurchase(account, qualification))?.id ?? '';
}
