import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { type AcaLedgerRow, acaLedgerSummary } from '#report-model/acaLedgerSummary.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { unpricedCreditSentence } from '../../explain/unpricedCreditTexts.ts';
import { ButtonLink } from '../../kit/Button.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import type { DollarAdjuster } from './dollarAdjuster.ts';

interface UnpricedCreditProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
}

/** Warns about years in which the plan counts on a premium tax credit that cannot be calculated. */
export function UnpricedCreditNotice({ plan, years }: UnpricedCreditProps) {
  const { healthcare } = plan.expenses;
  if (!healthcare.applyAcaCredit) return null;
  const unpriced = years.flatMap(({ year, aca }) =>
    aca?.readiness === 'nonActionable' ? { year, codes: aca.supportCodes } : [],
  );
  if (unpriced.length === 0) return null;
  const sentence = unpricedCreditSentence(
    unpriced.map(({ year }) => year),
    unpriced.flatMap(({ codes }) => codes),
    healthcare,
    unpriced.filter(({ codes }) => codes.includes('missing-year-contract')).map(({ year }) => year),
  );
  return (
    <Notice
      kind="warn"
      action={
        <ButtonLink small to="../spending">
          Go to Healthcare
        </ButtonLink>
      }
    >
      <p>{sentence}</p>
      <p>The full premium is paid in {unpriced.length === 1 ? 'that year' : 'those years'}.</p>
    </Notice>
  );
}

interface MarketplaceYearsProps {
  readonly years: readonly YearResult[];
  readonly adj: DollarAdjuster;
}

/** Shows what marketplace coverage costs in each of its years, and the credit for it. */
export function MarketplaceYears({ years, adj }: MarketplaceYearsProps) {
  const rows = acaLedgerSummary(years);
  if (rows.length === 0) return null;
  const money = (amountOf: (row: AcaLedgerRow) => number | null) => (row: AcaLedgerRow) => {
    const amount = amountOf(row);
    return amount === null ? '—' : fmtMoney(adj(row.year, amount));
  };
  return (
    <Fold isLate title="Marketplace premiums and credits">
      <DataTable
        dense
        label="Marketplace premiums and credits"
        columns={[
          { title: 'Year', cell: ({ year }) => year },
          { title: 'Premium', cell: money((row) => row.grossEnrollmentPremium) },
          { title: 'Benchmark premium', cell: money((row) => row.applicableSlcspPremium) },
          {
            title: 'Premium tax credit',
            cell: (row) =>
              row.readiness === 'actionable'
                ? money(({ modeledAllowablePtc }) => modeledAllowablePtc)(row)
                : 'not counted',
          },
          { title: 'You pay', cell: money((row) => row.economicNetPremium) },
        ]}
        rows={rows}
        rowKey={({ year }) => year}
      />
    </Fold>
  );
}
