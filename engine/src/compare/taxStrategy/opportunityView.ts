/*
 * Builds the tax opportunity view from an evaluation and the projected years of its proposal. The
 * evaluation is parsed first, and the projected years are then bound to its annual rows. Each row
 * gives one year of the view: its ledger comes from the comparison, its other sections from the
 * projection or the ledger. Cross-checks of ACA counts and action years follow, and the result
 * goes through the view's own schema before it is frozen.
 */
import { deepFreeze } from '../../foundation/plainData.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import type { AnnualComparisonRow } from '../annualRows.ts';
import { boundYears } from './comparedYears.ts';
import { parseTaxStrategyEvaluation, type TaxStrategyEvaluation } from './evaluationSchema.ts';
import {
  buildAcaSection,
  buildBracketSection,
  buildIrmaaSection,
  viewMismatch,
} from './opportunitySections.ts';
import {
  LEDGER_FIELDS,
  parseTaxOpportunityView,
  RMD_PRESSURE_LEDGER_FIELDS,
  type TaxOpportunityView,
  type ViewYear,
  viewActionOrder,
} from './opportunityViewSchema.ts';
import { derivedProvenance } from './provenanceBinding.ts';
import { CURRENT_TAX_OPPORTUNITY_VIEW_VERSION, TAX_OPPORTUNITY_VIEW_KIND } from './storedFormat.ts';

/**
 * Shows how far each year of the proposal is from thresholds such as the next tax bracket, and
 * which actions the proposal plans.
 */
export function buildTaxOpportunityView(input: {
  readonly evaluation: unknown;
  readonly proposalYears: readonly YearResult[];
}): TaxOpportunityView {
  const evaluation = parseTaxStrategyEvaluation(input.evaluation);
  const { comparison, actions, limitations } = evaluation;
  const { annual } = comparison;
  // The result is looked up by calendar year. The listed figures are those in which a projected
  // year and its row are held against each other.
  const projected = boundYears(annual, input.proposalYears, {
    operation: 'buildTaxOpportunityView',
    side: 'proposal',
    figures: ['magi', 'tax', 'irmaaTier', 'irmaaSurcharge'],
    figuresIfCompared: [
      'acaGrossEnrollmentPremium',
      'acaModeledAllowablePtc',
      'acaEconomicNetPremium',
    ],
  });
  const years = annual.map((row) => viewYear(row, projected.get(row.year)));
  checkAcaYears(years, comparison.aca);
  // The schema also refuses such an action, but this check comes first and names the action by its
  // id.
  const stranded = actions.find(({ year }) => !annual.some((row) => row.year === year));
  if (stranded !== undefined) {
    const { actionId, year } = stranded;
    throw viewMismatch(`action ${actionId} year ${year} is not in comparison.annual`);
  }
  // Parsing precedes freezing so that an invalid view is never returned. The actions are sorted
  // into a copy, because the schema demands that order and the evaluation must stay as it was.
  return deepFreeze(
    parseTaxOpportunityView({
      kind: TAX_OPPORTUNITY_VIEW_KIND,
      version: CURRENT_TAX_OPPORTUNITY_VIEW_VERSION,
      provenance: derivedProvenance(evaluation),
      years,
      actions: actions.toSorted(viewActionOrder),
      limitations,
    }),
  );
}

/**
 * The tier and the tax-exempt interest of the ledger are handed on so that the sections can use or
 * check the compared figures. A row without a projected year keeps its ledger but has null
 * sections.
 */
function viewYear(row: AnnualComparisonRow, projected: YearResult | undefined): ViewYear {
  const ledger = ledgerFromAnnualProposal(row);
  return {
    year: row.year,
    ledger,
    bracket: projected ? buildBracketSection(projected, ledger.taxExemptInterest) : null,
    irmaa: projected ? buildIrmaaSection(projected, ledger.irmaaTier) : null,
    aca: projected ? buildAcaSection(projected) : null,
    rmdPressure: rmdPressureOf(ledger),
  };
}

export function ledgerFromAnnualProposal({ values }: AnnualComparisonRow): ViewYear['ledger'] {
  const figures = LEDGER_FIELDS.map((field) => [field, values[field].proposal]);
  return Object.fromEntries(figures) as ViewYear['ledger'];
}

/**
 * Renames ledger figures without recalculating them; `required`, for instance, is the ledger's
 * `rmd`.
 */
export function rmdPressureOf(ledger: ViewYear['ledger']): ViewYear['rmdPressure'] {
  const figures = Object.entries(RMD_PRESSURE_LEDGER_FIELDS);
  return Object.fromEntries(
    figures.map(([field, ledgerField]) => [field, ledger[ledgerField]]),
  ) as ViewYear['rmdPressure'];
}

function checkAcaYears(
  years: readonly ViewYear[],
  compared: TaxStrategyEvaluation['comparison']['aca'],
): void {
  for (const readiness of ['actionable', 'nonActionable'] as const) {
    // A year whose ACA section is null counts towards neither readiness.
    const count = years.filter(({ aca }) => aca?.readiness === readiness).length;
    const expected = compared[`${readiness}Years`].proposal;
    if (count !== expected) {
      throw viewMismatch(
        `aca ${readiness}-year count ${count} does not match comparison (${expected})`,
      );
    }
  }
}
