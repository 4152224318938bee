import type { YearResult } from '#engine/projection/yearResult.ts';

type YearAca = NonNullable<YearResult['aca']>;

/** What the marketplace coverage of a year costs, and which credit is expected for it. */
interface AcaLedgerRow
  extends Pick<
    YearAca,
    | 'grossEnrollmentPremium'
    | 'applicableSlcspPremium'
    | 'modeledAllowablePtc'
    | 'economicNetPremium'
    | 'readiness'
  > {
  readonly year: number;
}

/** A row for each year with marketplace coverage. */
export function acaLedgerSummary(
  years: readonly Pick<YearResult, 'year' | 'aca'>[],
): readonly AcaLedgerRow[] {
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
