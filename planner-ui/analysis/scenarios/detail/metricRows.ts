import type { AnnualValueKey } from '#engine/compare/annualRows.ts';
import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import type { NullableScalarComparison } from '#engine/compare/figures.ts';
import type { RiskComparison } from '#engine/compare/risk.ts';
import type { MetricRow } from './MetricTable.tsx';
import type { MetricFormat } from './metricFormats.ts';

/** The figures of a table, in the order in which they are shown. */
type Metrics<Figure> = readonly (readonly [label: string, figure: Figure, format?: MetricFormat])[];

type FigureOf<Compared> = {
  [Name in keyof Compared]: Compared[Name] extends NullableScalarComparison ? Name : never;
}[keyof Compared];

type FigureIn<
  Section extends 'headline' | 'spending' | 'income' | 'withdrawals' | 'irmaa' | 'estate',
> = FigureOf<ScenarioPlanComparison[Section]>;

/** `compared` is null while the figures are being computed. */
export function metricRows<Figure extends string>(
  metrics: Metrics<Figure>,
  compared: Readonly<Record<Figure, NullableScalarComparison>> | null,
): MetricRow[] {
  return metrics.map(([label, figure, format = 'money']) => ({
    label,
    compared: compared?.[figure] ?? null,
    format,
  }));
}

export const HEADLINE_METRICS: Metrics<FigureIn<'headline'>> = [
  ['Ending investable assets', 'endingInvestable'],
  ['Ending net worth', 'endingNetWorth'],
  ['Ending after-tax estate', 'endingAfterTaxEstate'],
  ['Lifetime tax', 'lifetimeTax'],
  ['Lifetime penalties', 'lifetimePenalties'],
  ['Lifetime tax plus penalties', 'lifetimeTaxesAndPenalties'],
  ['Depletion year', 'depletionYear', 'depletionYear'],
  ['Projection end year', 'projectionEndYear', 'year'],
];

export const SPENDING_METRICS: Metrics<FigureIn<'spending'>> = [
  ['Intended spending', 'intended'],
  ['Funded spending', 'funded'],
  ['Total spending shortfall', 'totalShortfall'],
  ['Required-floor shortfall', 'requiredShortfall'],
  ['Target-lifestyle shortfall', 'targetShortfall'],
];

export const INCOME_METRICS: Metrics<FigureIn<'income'>> = [
  ['Wages', 'wages'],
  ['Social Security', 'socialSecurity'],
  ['Pension', 'pension'],
  ['Annuity', 'annuity'],
  ['TIPS ladder', 'tipsLadder'],
  ['Recurring income', 'recurring'],
  ['One-time income', 'oneTime'],
  ['Taxable yield', 'taxableYield'],
  ['Tax-exempt interest', 'taxExemptInterest'],
  ['Total gross income', 'total'],
];

export const WITHDRAWAL_METRICS: Metrics<FigureIn<'withdrawals'>> = [
  ['Cash', 'cash'],
  ['Taxable', 'taxable'],
  ['Traditional', 'traditional'],
  ['Roth', 'roth'],
  ['HSA', 'hsa'],
  ['Roth conversions', 'rothConversions'],
  ['RMDs', 'rmd'],
  ['QCDs', 'qcd'],
];

export const IRMAA_METRICS: Metrics<FigureIn<'irmaa'>> = [
  ['IRMAA surcharge', 'surcharge'],
  ['Total Medicare premiums', 'totalMedicarePremiums'],
  ['Years in a surcharge tier', 'surchargeTierYears', 'number'],
  ['Maximum IRMAA tier', 'maxTier', 'number'],
];

export const ESTATE_METRICS: Metrics<FigureIn<'estate'>> = [
  ['Gross net worth', 'grossNetWorth'],
  ['After-tax estate to heirs', 'afterTaxEstate'],
  ['Estimated heir income tax', 'heirTax'],
  ['Charitable destination', 'charity'],
];

export const ESTATE_CATEGORY_METRICS: Metrics<
  FigureOf<ScenarioPlanComparison['estate']['byCategory']>
> = [
  ['Cash', 'cash'],
  ['Taxable', 'taxable'],
  ['Traditional', 'traditional'],
  ['Roth', 'roth'],
  ['HSA', 'hsa'],
];

export const RISK_METRICS: Metrics<FigureOf<RiskComparison>> = [
  ['Portfolio success rate', 'successRate', 'percent'],
  ['Required-floor success rate', 'requiredFloorSuccessRate', 'percent'],
  ['Target-lifestyle success rate', 'targetLifestyleSuccessRate', 'percent'],
  ['Median target attainment', 'targetAttainmentP50', 'percent'],
  ['Expected shortfall on failing paths', 'expectedShortfallDollars'],
  ['Average total shortfall', 'averageTotalShortfallDollars'],
  ['Probability of a spending cut', 'probabilityOfAdjustment', 'percent'],
  ['After-tax estate p10', 'estateP10'],
  ['After-tax estate p50', 'estateP50'],
  ['After-tax estate p90', 'estateP90'],
];

export const ANNUAL_METRICS: Metrics<AnnualValueKey> = [
  ['Tax-exempt interest', 'taxExemptInterest'],
  ['Gross income', 'income'],
  ['Intended spending', 'spendingIntended'],
  ['Funded spending', 'spendingFunded'],
  ['Tax', 'tax'],
  ['Penalties', 'penalties'],
  ['Medicare premiums', 'medicarePremiums'],
  ['IRMAA surcharge', 'irmaaSurcharge'],
  ['IRMAA tier', 'irmaaTier', 'number'],
  ['MAGI', 'magi'],
  ['Total shortfall', 'shortfall'],
  ['Required shortfall', 'requiredShortfall'],
  ['Target shortfall', 'targetShortfall'],
  ['Investable assets', 'investable'],
  ['Net worth', 'netWorth'],
  ['Total withdrawals', 'withdrawals'],
  ['Traditional withdrawals', 'traditionalWithdrawals'],
  ['Roth withdrawals', 'rothWithdrawals'],
  ['Roth conversion', 'rothConversion'],
  ['RMD', 'rmd'],
  ['QCD', 'qcd'],
];
