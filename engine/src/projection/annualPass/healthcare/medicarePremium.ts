import type { InflationPath } from '../../../params/indexing.ts';
import {
  type IrmaaThresholdYear,
  irmaaTierForMagi,
  type MedicarePack,
} from '../../../params/irmaa.ts';
import type { PackFilingStatus } from '../../../params/lawPack.ts';
import { type FilingStatus, jointReturnFilingStatus } from '../../../tax/filingStatus.ts';

/** What one person pays for twelve months of Medicare, without the base premium of Part D. */
export interface MedicarePremium {
  readonly partBAnnual: number;
  readonly partDSurchargeAnnual: number;
  /** The part of `partBAnnual` and `partDSurchargeAnnual` that is due to a high income. */
  readonly irmaaSurchargeAnnual: number;
  /** 0: no surcharge. */
  readonly irmaaTier: number;
  /** Whether the law tables lack the tier's surcharge on Part D. None is charged then. */
  readonly partDSurchargeUnverified: boolean;
}

/** `premiumScale` is the factor by which premiums have grown since the year of `pack`. */
export function medicareAnnualPremiumPerPerson(
  pack: MedicarePack,
  magiTwoYearsPrior: number,
  filingStatus: PackFilingStatus,
  at: IrmaaThresholdYear,
  premiumScale = 1,
): MedicarePremium {
  const irmaaTier = irmaaTierForMagi(pack, magiTwoYearsPrior, filingStatus, at);
  const { partBStandardMonthly, irmaaTiers } = pack.medicare;
  const tier = irmaaTiers[irmaaTier - 1];
  const partBMonthly = (tier?.partBTotalMonthly ?? partBStandardMonthly) * premiumScale;
  const partDSurchargeAnnual = (tier?.partDSurchargeMonthly ?? 0) * 12 * premiumScale;
  return {
    partBAnnual: partBMonthly * 12,
    partDSurchargeAnnual,
    irmaaSurchargeAnnual:
      Math.max(0, partBMonthly - partBStandardMonthly * premiumScale) * 12 + partDSurchargeAnnual,
    irmaaTier,
    partDSurchargeUnverified: tier?.partDSurchargeMonthly === null,
  };
}

/** What determines a year's premiums, apart from the household's income and the law tables. */
export interface MedicareTerms {
  readonly filingStatus: PackFilingStatus;
  readonly at: IrmaaThresholdYear;
  readonly premiumScale: number;
}

export function medicareTermsOf({
  year,
  pack,
  filingStatusForYear,
  inflFactorFrom,
  healthInflFactorFrom,
}: {
  readonly year: number;
  readonly pack: Pick<MedicarePack, 'year'>;
  readonly filingStatusForYear: FilingStatus;
  readonly inflFactorFrom: InflationPath;
  readonly healthInflFactorFrom: InflationPath;
}): MedicareTerms {
  return {
    filingStatus: jointReturnFilingStatus(filingStatusForYear),
    at: {
      premiumYear: year,
      inflationFactorToYear: (toYear) => inflFactorFrom(pack.year, toYear),
      inflationFactorBetween: inflFactorFrom,
    },
    premiumScale: healthInflFactorFrom(pack.year, year),
  };
}
