import { formatYearList } from '#engine/foundation/yearLists.ts';
import { premiumTaxCreditOnProjectedIncomeTax } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import type { ReportBlocks } from './reportBlocks.ts';

type AcaYear = Pick<YearResult, 'year' | 'aca'>;

/** What the marketplace coverage of a year costs, and which credit is expected for it. */
export type AcaLedgerRow = ReportBlocks['aca-ledger']['rows'][number];

/**
 * A row for each year with marketplace premiums. No rows if the plan's `applyAcaCredit` is false.
 */
export function acaLedgerSummary(years: readonly AcaYear[]): readonly AcaLedgerRow[] {
  return years.flatMap(({ year, aca }) =>
    aca
      ? {
          year,
          grossEnrollmentPremium: aca.grossEnrollmentPremium,
          applicableSlcspPremium: aca.applicableSlcspPremium,
          modeledAllowablePtc: aca.modeledAllowablePtc,
          economicNetPremium: aca.economicNetPremium,
          readiness: aca.readiness,
        }
      : [],
  );
}

/**
 * The years whose credit depends on an income tax computed with brackets that are not published
 * yet.
 */
export function acaProjectedIncomeTaxYears(years: readonly AcaYear[]): number[] {
  return years.filter(premiumTaxCreditOnProjectedIncomeTax).map(({ year }) => year);
}

/** Names the years of `acaProjectedIncomeTaxYears` in a sentence. Null if there are none. */
export function acaProjectedIncomeTaxNote(years: readonly AcaYear[]): string | null {
  const projected = acaProjectedIncomeTaxYears(years);
  return projected.length === 0
    ? null
    : `In ${formatYearList(projected)}, the credit rests on an income tax by projected brackets.`;
}
