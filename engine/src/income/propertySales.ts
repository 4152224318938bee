import type { Account } from '../model/accounts.ts';
import type { Property } from '../model/propertyAndDebt.ts';
import type { PackFilingStatus, ParameterPack } from '../params/lawPack.ts';
import { effectivePropertySaleYear } from './effectivePropertySaleYear.ts';

export interface PropertySaleYear {
  readonly accounts: readonly Account[];
  readonly year: number;
  /** The projection's first year. */
  readonly startYear: number;
  /** The values at the beginning of the year, by account id. */
  readonly propertyValues: ReadonlyMap<string, number>;
  readonly inflRateAt: (year: number) => number;
  readonly filingStatus: PackFilingStatus;
  readonly pack: Pick<ParameterPack, 'federalTax'>;
  /** The open reverse mortgages, by the id of their property. */
  readonly hecmStates: ReadonlyMap<string, { readonly loanBalance: number }>;
}

export interface FixedAssetDisposition {
  readonly propertyAccountId: string;
  readonly ordinaryGain: number;
  readonly capitalGain: number;
  readonly netProceedsAfterHecm: number;
  /** The id of the property if its sale closes a reverse mortgage, otherwise null. */
  readonly closesHecmForAccountId: string | null;
  readonly record: {
    readonly propertyAccountId: string;
    readonly netProceedsAfterHecm: number;
    readonly ordinaryGain: number;
    readonly capitalGain: number;
  };
}

/**
 * The year's sales of property whose cost basis is known. A sale without a known basis happens
 * untaxed at the end of the year.
 */
export function fixedAssetDispositions(input: PropertySaleYear): FixedAssetDisposition[] {
  const sales: FixedAssetDisposition[] = [];
  for (const account of input.accounts) {
    if (account.type !== 'property' || account.costBasis === undefined) continue;
    if (effectivePropertySaleYear(account, input.startYear) !== input.year) continue;
    const value = input.propertyValues.get(account.id) ?? 0;
    if (value > 0) sales.push(disposition(account, account.costBasis, value, input));
  }
  return sales;
}

function disposition(
  property: Property,
  costBasis: number,
  value: number,
  { year, inflRateAt, filingStatus, pack, hecmStates }: PropertySaleYear,
): FixedAssetDisposition {
  const { id: propertyAccountId } = property;
  const { netProceeds, ordinaryGain, capitalGain } = propertySaleTax({
    ...property,
    salePrice: value * (1 + inflRateAt(year)),
    costBasis,
    filingStatus,
    pack,
  });
  const hecm = hecmStates.get(propertyAccountId);
  // A reverse mortgage never takes more than the home brings in.
  const payoff = Math.min(hecm?.loanBalance ?? 0, netProceeds);
  const amounts = { netProceedsAfterHecm: netProceeds - payoff, ordinaryGain, capitalGain };
  return {
    propertyAccountId,
    ...amounts,
    closesHecmForAccountId: hecm === undefined ? null : propertyAccountId,
    record: { propertyAccountId, ...amounts },
  };
}

export interface PropertySale
  extends Readonly<
    Pick<Property, 'sellingCostPct' | 'primaryResidence' | 'depreciationRecapture'>
  > {
  readonly salePrice: number;
  readonly costBasis: number;
  readonly filingStatus: PackFilingStatus;
  readonly pack: Pick<ParameterPack, 'federalTax'>;
}

export interface PropertySaleCharacter {
  readonly netProceeds: number;
  /**
   * The part of the gain that only returns earlier depreciation. It is taxed as ordinary income.
   */
  readonly ordinaryGain: number;
  readonly capitalGain: number;
  readonly excludedGain: number;
  readonly sellingCosts: number;
}

/** Determines how much of a sale's proceeds is taxed, and how. A loss is ignored. */
export function propertySaleTax({
  salePrice,
  costBasis,
  sellingCostPct = 0,
  primaryResidence = false,
  depreciationRecapture = 0,
  filingStatus,
  pack,
}: PropertySale): PropertySaleCharacter {
  const price = Math.max(0, salePrice);
  const sellingCosts = (price * Math.max(0, sellingCostPct)) / 100;
  const netProceeds = price - sellingCosts;
  const gain = Math.max(0, netProceeds - Math.max(0, costBasis));
  const ordinaryGain = Math.min(gain, Math.max(0, depreciationRecapture));
  // Under IRC § 121(d)(6), gain that comes from depreciation is not excluded.
  const excludable = primaryResidence ? pack.federalTax.section121Exclusion[filingStatus] : 0;
  const excludedGain = Math.min(gain - ordinaryGain, excludable);
  return {
    netProceeds,
    ordinaryGain,
    capitalGain: gain - ordinaryGain - excludedGain,
    excludedGain,
    sellingCosts,
  };
}
