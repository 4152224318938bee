import type { ScalarComparison } from '#engine/compare/figures.ts';
import type { Plan } from '#engine/model/plan.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { moneyLastsValue } from '#report-model/moneyLastsValue.ts';
import {
  lastsDifference,
  moneyDifference,
  percentagePointDifference,
  yearsDifference,
  yearsThatCount,
} from './differenceTexts.ts';
import type { PlanHeadlineComparison } from './planHeadlines.ts';

/** A row of the comparison table: one figure of both plans, formatted. */
export interface HeadlineRow {
  readonly label: string;
  readonly baseline: string;
  readonly proposal: string;
  readonly difference: string;
  /** The number that decides the color of `difference`. Null if there is nothing to compare. */
  readonly delta: number | null;
  readonly better: 'more' | 'less';
}

export function headlineRows(
  comparison: PlanHeadlineComparison,
  plans: { readonly baseline: Plan; readonly proposal: Plan },
): readonly HeadlineRow[] {
  const { startYear, moneyBasis, endYear, moneyLasts, depletionAge } = comparison;
  const isToday = moneyBasis === 'today';
  const ending = `(${isToday ? startYear : endYear.baseline}\u00a0$)`;
  const money = (
    label: string,
    { baseline, proposal, delta }: ScalarComparison,
    better: HeadlineRow['better'] = 'more',
  ): HeadlineRow => ({
    label,
    baseline: fmtMoneyCompact(baseline),
    proposal: fmtMoneyCompact(proposal),
    difference: moneyDifference(delta),
    delta,
    better,
  });
  const lasts = (side: 'baseline' | 'proposal') => {
    const figures = moneyLasts[side];
    const value = moneyLastsValue(figures, startYear);
    return figures.depletionYear === null ? `${value} through ${figures.endYear}` : value;
  };
  const success = comparison.deterministicSuccessPct;
  return [
    {
      label: 'Money lasts',
      baseline: lasts('baseline'),
      proposal: lasts('proposal'),
      difference: lastsDifference(moneyLasts),
      delta: yearsThatCount(moneyLasts),
      better: 'more',
    },
    money(`Ending net worth ${ending}`, comparison.endingNetWorth),
    money(`Ending investable ${ending}`, comparison.endingInvestable),
    money(`After-tax estate ${ending}`, comparison.endingAfterTaxEstate),
    {
      label: 'Success % (deterministic)',
      baseline: `${success.baseline}%`,
      proposal: `${success.proposal}%`,
      difference: percentagePointDifference(success.delta),
      delta: success.delta,
      better: 'more',
    },
    {
      label: depletionAgeLabel(comparison, plans),
      baseline: ageText(depletionAge.baseline),
      proposal: ageText(depletionAge.proposal),
      difference: comparison.depletionAgeDeltaWithheld
        ? 'different people'
        : yearsDifference(depletionAge.delta),
      delta: depletionAge.delta,
      better: 'more',
    },
    money(
      `Lifetime tax + penalties ${isToday ? ending : '(nominal)'}`,
      comparison.lifetimeTaxesAndPenalties,
      'less',
    ),
  ];
}

const ageText = (age: number | null): string => (age === null ? '—' : String(Math.round(age)));

function depletionAgeLabel(
  { depletionAgePersonId: ids }: PlanHeadlineComparison,
  { baseline, proposal }: { readonly baseline: Plan; readonly proposal: Plan },
): string {
  const nameIn = ({ household }: Plan, personId: string | null) =>
    household.people.find(({ id }) => id === personId)?.name;
  const [inA, inB] = [nameIn(baseline, ids.baseline), nameIn(proposal, ids.proposal)];
  if (inA === undefined || inB === undefined) return 'Depletion age';
  return `Depletion age (${inA === inB ? inA : `${inA} in A, ${inB} in B`})`;
}
