import { fmtMoney, fmtSignedMoney } from '#report-model/moneyFormats.ts';
import type { ReportEvidence } from '#report-model/reportBlocks.ts';
import { claimAgeHeldText, claimAgeSearchRefusal } from '../explain/claimAgeTexts.ts';
import { fmtSignedYears } from './reportFormats.ts';

export type TextRow = readonly [name: string, text: string];

/** The optimizer's recommendation and the figures behind it, one row each. */
export function recommendationRows(evidence: ReportEvidence, startYear: number): TextRow[] {
  const { validation, claimAge } = evidence;
  return [
    ['Objective', evidence.objectiveLabel],
    ['Winner source', evidence.winnerSource],
    ['Winner', evidence.winnerLabel],
    ['Recommendation state', evidence.recommendationState],
    ...(validation ? validationRows(validation) : []),
    ...(claimAge ? claimAgeRows(claimAge, startYear) : []),
  ];
}

function validationRows(validation: NonNullable<ReportEvidence['validation']>): TextRow[] {
  const executed = `${Math.round(validation.executedConversionRatio * 100)}%`;
  const shortYear = validation.firstMateriallyUnexecutedYear;
  return [
    ['Baseline after-tax estate', fmtMoney(validation.baselineAfterTaxEstate)],
    ['Candidate after-tax estate', fmtMoney(validation.candidateAfterTaxEstate)],
    ['After-tax estate delta', fmtSignedMoney(validation.afterTaxEstateDelta)],
    ['Lifetime tax delta', fmtSignedMoney(validation.lifetimeTaxDelta)],
    ['Money-lasts delta', fmtSignedYears(validation.moneyLastsYearsDelta)],
    ['Requested conversions', fmtMoney(validation.requestedConversionTotal)],
    ['Executed conversions', `${fmtMoney(validation.executedConversionTotal)} (${executed})`],
    ...(shortYear === null
      ? []
      : [['First material execution shortfall', String(shortYear)] satisfies TextRow]),
  ];
}

function claimAgeRows(
  claimAge: NonNullable<ReportEvidence['claimAge']>,
  startYear: number,
): TextRow[] {
  const { outcome, unpricedAca = [], alreadyClaimed = [], winningClaimLabel } = claimAge;
  const nameOf = (id: string) => alreadyClaimed.find(({ personId }) => personId === id)?.name ?? id;
  const acaYearsRemoved = unpricedAca.flatMap(({ year, removedBy }) =>
    removedBy ? { edit: removedBy, years: [year] } : [],
  );
  const refusal =
    outcome &&
    claimAgeSearchRefusal({ outcome, unpricedAca, alreadyClaimed }, nameOf, startYear, {
      acaYearsRemoved,
    });
  if (refusal) return [['Social Security claim age', refusal]];
  const rows: TextRow[] = [
    ['SS claim combinations optimized', String(claimAge.combinationsEvaluated)],
    [
      'Recommended Social Security claim change',
      winningClaimLabel ?? 'None (current claim ages held)',
    ],
  ];
  if (alreadyClaimed.length > 0) {
    rows.push(['Social Security claim held', claimAgeHeldText(alreadyClaimed, nameOf)]);
  }
  if (winningClaimLabel === null) return rows;
  return [
    ...rows,
    ['Joint (claim + conversions) after-tax estate', fmtMoney(claimAge.jointExactEstate)],
    ['Best current-claim after-tax estate', fmtMoney(claimAge.currentClaimExactEstate)],
    [
      `Claim-change estate gain (${claimAge.estateYear} dollars)`,
      fmtSignedMoney(claimAge.claimChangeEstateGain),
    ],
  ];
}
