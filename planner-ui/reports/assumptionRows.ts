/*
 * Turns the assumptions and the parameter provenance of a report into label and value pairs for
 * text tables. Both builders return their rows in a fixed order, so the order in the code is the
 * order of the result. Values that the report model already holds as text go in as they are;
 * percentages are formatted here.
 */
import type { ReportBlocks, ReportProvenance } from '#report-model/reportBlocks.ts';
import type { TextRow } from './recommendationRows.ts';
import { fmtPct } from './reportFormats.ts';

/** The assumptions behind a report's figures. */
export function assumptionRows(assumptions: ReportBlocks['assumptions']): TextRow[] {
  // One row stands here for each assumption shown, present or not: a tax override of 0 still gives
  // a row, with the value "None".
  return [
    ['General inflation', fmtPct(assumptions.inflationPct)],
    ['Healthcare extra inflation', fmtPct(assumptions.healthcareExtraInflationPct)],
    ['Default return', fmtPct(assumptions.defaultReturnPct)],
    ['Safe withdrawal rate', fmtPct(assumptions.safeWithdrawalRatePct)],
    ['State effective tax override', overrideText(assumptions.stateEffectiveTaxPct)],
    ['Local income tax', fmtPct(assumptions.localIncomeTaxPct)],
    ['Heir tax rate', fmtPct(assumptions.heirTaxRatePct, 0)],
    ['Roth conversions', assumptions.rothConversionSummary],
    ['Withdrawal order', assumptions.withdrawalOrderSummary],
    ['Spending policy', assumptions.spendingPolicySummary],
  ];
}

/** Without an override, the state's own rules apply, so that "0.0%" would be misleading. */
const overrideText = (pct: number): string => (pct > 0 ? fmtPct(pct) : 'None');

/** Which editions of the law's figures were used. */
export function provenanceRows({
  acaCoverageYears = [],
  projectedParameters = null,
  ...provenance
}: ReportProvenance): TextRow[] {
  // The rows are collected by `push`, so that an optional row lands between the fixed ones rather
  // than after them.
  const rows: TextRow[] = [['Federal parameter set', String(provenance.federalParameterPackYear)]];
  // A missing list counts as an empty one through the default above, and neither gives a row.
  if (acaCoverageYears.length > 0) {
    rows.push(['ACA premium tax credit figures', acaCoverageYearsText(acaCoverageYears)]);
  }
  rows.push(['State parameter set', String(provenance.stateParameterPackYear)]);
  // Null and a missing value both leave the row out.
  if (projectedParameters !== null) {
    rows.push(['Projected parameter years', projectedParameters]);
  }
  return [
    ...rows,
    ['Parameter data as of', provenance.parameterDataAsOf],
    ['Parameter data basis', provenance.parameterDataBasis],
  ];
}

/**
 * One entry for 2026 with the sources A and B gives "2026 (A; B)"; further years follow after a
 * comma.
 */
const acaCoverageYearsText = (years: NonNullable<ReportProvenance['acaCoverageYears']>): string =>
  years
    .map(
      ({ coverageYear, applicablePercentageSource, povertyGuidelineSource }) =>
        `${coverageYear} (${applicablePercentageSource}; ${povertyGuidelineSource})`,
    )
    .join(', ');
