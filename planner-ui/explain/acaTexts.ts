import { formatYearList } from '#engine/foundation/yearLists.ts';
import { acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { AcaActionabilityVeto } from '#engine/optimizer/types/vetoes.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { acaLedgerSummary, acaProjectedIncomeTaxYears } from '#report-model/acaLedgerSummary.ts';
import { REMOVED_BY_PHRASE } from './unpricedCreditTexts.ts';

type VetoYears = Pick<
  AcaActionabilityVeto,
  'baselineNonActionableYears' | 'candidateNonActionableYears'
>;

/** The years whose premium tax credit cannot be priced, in the current plan or in a candidate. */
export function acaVetoYears({
  baselineNonActionableYears,
  candidateNonActionableYears,
}: VetoYears): number[] {
  const years = new Set([...baselineNonActionableYears, ...candidateNonActionableYears]);
  return [...years].sort((a, b) => a - b);
}

/**
 * Says why the optimizer recommends no schedule while the premium tax credit of some years cannot
 * be priced.
 */
export function acaVetoExplanation(
  veto: VetoYears & Pick<AcaActionabilityVeto, 'supportCodes' | 'vetoedCandidateIds'>,
): string {
  const { supportCodes, vetoedCandidateIds } = veto;
  const years = acaVetoYears(veto);
  const [span, stay] =
    years.length === 1 ? ['that year', 'it stays'] : ['those years', 'they stay'];
  const isUnpublished =
    supportCodes.length === 1 && supportCodes[0] === 'tax-year-parameters-unsupported';
  const lead = isUnpublished
    ? `This plan carries marketplace (ACA) coverage in ${formatYearList(years)}, and Corvanta doesn't have the credit's figures for ${span} yet.`
    : `The marketplace (ACA) evidence for ${formatYearList(years)} could not be priced as actionable on the full projection.`;
  const blocked =
    vetoedCandidateIds.length > 0
      ? ' A blocked candidate row can still show favorable deltas. Those figures leave the unpriced ACA effect out.'
      : '';
  return `${lead} Conversion income changes the ACA premium tax credit, and the projection cannot measure that change in ${span}, so no conversion schedule is presented as actionable while ${stay} unpriced.${blocked}`;
}

type HealthcarePlan = { readonly expenses: Pick<Plan['expenses'], 'healthcare'> };
type AcaYear = Pick<YearResult, 'year' | 'aca'>;

/**
 * Says how far the premium tax credit is priced. Begins with a comma, because the report appends it
 * to its sentence on health insurance. Empty if the plan claims no credit.
 */
export function acaReportStatus(plan: HealthcarePlan, years: readonly AcaYear[]): string {
  if (!plan.expenses.healthcare.applyAcaCredit) return '';
  const rows = acaLedgerSummary(years);
  if (rows.length === 0) return ', ACA credit requested; annual evidence required';
  const priced = rows.filter(({ readiness }) => readiness === 'actionable').length;
  const unpriced = 'unsupported years use gross premium';
  if (priced === 0) {
    return `, ACA credit not modeled; ${unpriced}${removedDetailsClause(plan, years)}`;
  }
  const projected = acaProjectedIncomeTaxYears(years);
  const note =
    projected.length === 0 ? '' : `; ${formatYearList(projected)} ${PROJECTED_INCOME_TAX_PHRASE}`;
  return priced === rows.length
    ? `, ACA credit modeled for evidenced years${note}`
    : `, ACA credit modeled for supported years; ${unpriced}${note}${removedDetailsClause(plan, years)}`;
}

const PROJECTED_INCOME_TAX_PHRASE = 'with projected income-tax brackets';

/** Says which edits removed premium details that the credit needs. Empty if none did. */
export function removedDetailsClause(
  { expenses }: HealthcarePlan,
  years: readonly AcaYear[],
): string {
  const edits = new Set(
    years.flatMap(({ year, aca }) =>
      aca?.supportCodes.includes('missing-year-contract')
        ? (acaContractRemovalFor(expenses.healthcare, year) ?? [])
        : [],
    ),
  );
  const isOutdatedExample = edits.delete('exampleNoLongerMatched');
  const phrases = [...edits].map((edit) => REMOVED_BY_PHRASE[edit]);
  const clauses = [
    ...(phrases.length > 0 ? [`the credit details were removed by ${phrases.join(' and ')}`] : []),
    ...(isOutdatedExample
      ? [
          "the library example's credit details no longer matched the plan's premium and were already left out",
        ]
      : []),
  ];
  return clauses.map((clause) => `; ${clause}`).join('');
}
