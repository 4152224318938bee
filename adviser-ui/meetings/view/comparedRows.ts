import type { MoneyLastsComparison } from '#engine/compare/compareMoneyLasts.ts';
import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import type { ScalarComparison } from '#engine/compare/figures.ts';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import { lastsDifference, yearsThatCount } from '#planner-ui/analysis/compare/differenceTexts.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { moneyLastsValue } from '#report-model/moneyLastsValue.ts';
import type { PresentationRow } from '#window-bridge/presentationPayload.ts';
import type { CalculationPhase } from './calculationPhase.ts';
import { proposalSlackCell } from './capacityTexts.ts';
import {
  capacityAmount,
  capacityDifference,
  changeOrNone,
  MISSING_FIGURE,
  pointsDifference,
  ratePercent,
  ratePoints,
} from './meetingFormats.ts';
import type { MeetingRiskComparison } from './meetingPaths.ts';
import { type RiskRunView, successRateLabel } from './riskTexts.ts';

/** A row of figures for the adviser's window. Most rows are also sent to the client's display. */
export interface ComparedRow extends PresentationRow {
  /**
   * Determines the color of the change in the adviser's window. Null if neither direction is
   * better, or if the figures are not known yet.
   */
  readonly gain: { readonly value: number; readonly better: 'more' | 'less' } | null;
}

/** Until the figures are known, the rows contain "…" in their place. */
export function headlineRows(comparison: ScenarioPlanComparison | null): readonly ComparedRow[] {
  const { headline, spending } = comparison ?? {};
  return [
    moneyRow('Ending after-tax estate', headline?.endingAfterTaxEstate, 'more'),
    moneyRow('Lifetime tax & penalties', headline?.lifetimeTaxesAndPenalties, 'less'),
    // Neither direction is better: funded spending includes health premiums, and paying less for
    // them is no loss.
    moneyRow('Funded spending', spending?.funded, null),
  ];
}

export function capacityRow(capacity: SpendingCapacityComparison | null): ComparedRow {
  const label = 'Annual spending capacity';
  if (!capacity) return unknownRow(label);
  const { maxBaseAnnual, baselineConverged, proposalConverged } = capacity;
  return {
    label,
    baseline: capacityAmount(maxBaseAnnual.baseline, baselineConverged),
    proposal: capacityAmount(maxBaseAnnual.proposal, proposalConverged),
    change: capacityDifference(capacity),
    gain: { value: maxBaseAnnual.delta ?? 0, better: 'more' },
  };
}

export function riskRow(risk: MeetingRiskComparison | null, view: RiskRunView | null): ComparedRow {
  const label = view ? successRateLabel(view) : 'Success rate';
  if (!risk) return unknownRow(label);
  const { successRate } = risk;
  const points = ratePoints(successRate);
  return {
    label,
    baseline: ratePercent(successRate.baseline),
    proposal: ratePercent(successRate.proposal),
    change: pointsDifference(points),
    gain: { value: points, better: 'more' },
  };
}

/** How long the money lasts, which only the adviser's window shows. */
export function moneyLastsRow(comparison: ScenarioPlanComparison | null): ComparedRow {
  const label = 'Money lasts';
  if (!comparison) return unknownRow(label);
  const { provenance, headline } = comparison;
  const { baseline, proposal } = headline.moneyLasts;
  return {
    label,
    baseline: moneyLastsValue(baseline, provenance.startYear),
    proposal: moneyLastsValue(proposal, provenance.startYear),
    change: moneyLastsChange(headline.moneyLasts),
    gain: { value: yearsThatCount(headline.moneyLasts) ?? 0, better: 'more' },
  };
}

export function moneyLastsChange(moneyLasts: MoneyLastsComparison): string {
  const text = lastsDifference(moneyLasts);
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** How far the spending capacity of each plan exceeds its current spending. */
export function slackRow(capacity: SpendingCapacityComparison | null): ComparedRow {
  const label = 'Above current spending';
  if (!capacity) return unknownRow(label);
  const { spendingSlack, baselineConverged } = capacity;
  return {
    label,
    baseline: capacityAmount(spendingSlack.baseline, baselineConverged),
    proposal: proposalSlackCell(capacity),
    change: changeOrNone(spendingSlack),
    gain: { value: spendingSlack.delta ?? 0, better: 'more' },
  };
}

/**
 * Replaces the figures with dashes if their calculation has failed. Otherwise the row would look as
 * if they were still to come.
 */
export const rowIn = ({ status }: CalculationPhase<unknown>, row: ComparedRow): ComparedRow =>
  status === 'error'
    ? { ...row, baseline: MISSING_FIGURE, proposal: MISSING_FIGURE, change: MISSING_FIGURE }
    : row;

function moneyRow(
  label: string,
  compared: ScalarComparison | undefined,
  better: 'more' | 'less' | null,
): ComparedRow {
  if (!compared) return unknownRow(label);
  return {
    label,
    baseline: fmtMoney(compared.baseline),
    proposal: fmtMoney(compared.proposal),
    change: changeOrNone(compared),
    // Rounded, because a change that is shown as $0 has no color.
    gain: better && { value: Math.round(compared.delta), better },
  };
}

const unknownRow = (label: string): ComparedRow => ({
  label,
  baseline: '…',
  proposal: '…',
  change: '…',
  gain: null,
});
