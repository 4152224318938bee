import { useDeferredValue, useMemo, useState } from 'react';
import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { hasUnassignedCash, yearDisplayFigures } from '#engine/projection/yearFigures.ts';
import {
  startYearDollarsWord,
  startYearDollarsWordCapitalized,
} from '../editor/fields/startYearWords.ts';
import {
  ACCOUNT_CATEGORIES,
  ACCOUNT_CATEGORY_COLOR,
  ACCOUNT_CATEGORY_LABEL,
  UNASSIGNED_CASH_COLOR,
  UNASSIGNED_CASH_KEY,
  UNASSIGNED_CASH_LABEL,
} from '../explain/accountCategories.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import type { ChartSeries } from '../kit/ChartFrame.tsx';
import { useSoundPlan } from '../workspace/PlanProvider.tsx';
import { useProjection } from '../workspace/useProjection.ts';
import { AnswerCard } from './AnswerCard.tsx';
import { BucketLensCard } from './BucketLensCard.tsx';
import { downloadCsv } from './csvDownload.ts';
import { DollarsToggle } from './DollarsToggle.tsx';
import { FireLens } from './FireLens.tsx';
import { InheritedSchedulesSection } from './InheritedSchedulesSection.tsx';
import { buildLedgerCsv } from './ledgerCsv.ts';
import { CreditLegend, ResultsNotices } from './ResultsNotices.tsx';
import styles from './ResultsPage.module.css';
import { fireLeads, ledgerFlags } from './resultsFacts.ts';
import {
  buildExpenseRows,
  buildIncomeRows,
  buildResultsRows,
  dollarAdjuster,
  EXPENSE_CATEGORIES,
  INCOME_SOURCES,
} from './resultsRows.ts';
import { SavePlanFile } from './SavePlanFile.tsx';
import { YearByYearLedger } from './YearByYearLedger.tsx';
import { type ChartRow, YearlyMoneyChart } from './YearlyMoneyChart.tsx';

export function ResultsPage() {
  const plan = useDeferredValue(useSoundPlan());
  const [dollars, setDollars] = useState<DollarMode>('today');
  const view = useProjection(plan, projectionStartYear(plan, new Date()), {
    captureAnnualCashFlow: true,
  });
  const { result, basis } = view;
  const { years } = result;
  const adj = useMemo(() => dollarAdjuster(basis, dollars), [basis, dollars]);
  const figures = useMemo(() => years.map((year) => yearDisplayFigures(plan, year)), [plan, years]);
  const flags = useMemo(() => ledgerFlags(plan, years), [plan, years]);
  const rows = useMemo(() => buildResultsRows(view, plan, dollars), [view, plan, dollars]);
  const incomeRows = useMemo(() => buildIncomeRows(view, dollars), [view, dollars]);
  const expenseRows = useMemo(() => buildExpenseRows(view, dollars), [view, dollars]);

  const dollarLabel = dollars === 'today' ? `${startYearDollarsWord(plan)} $` : 'nominal $';
  const toggle = (
    <DollarsToggle
      value={dollars}
      onChange={setDollars}
      startYearLabel={startYearDollarsWordCapitalized(plan)}
    />
  );
  const fireLens = <FireLens view={view} plan={plan} rows={rows} dollarLabel={dollarLabel} />;
  const isFireFirst = fireLeads(plan, view);
  const balanceSeries = years.some(hasUnassignedCash)
    ? [...BALANCE_SERIES, UNASSIGNED_SERIES]
    : BALANCE_SERIES;

  return (
    <div className={styles['page']}>
      <AnswerCard plan={plan} view={view} />
      {isFireFirst && fireLens}
      <Card title="Balances by account type" action={toggle}>
        <YearlyMoneyChart
          stacked
          title={`Balances by account type, year by year, in ${dollarLabel}`}
          rows={rows}
          series={withAmounts(balanceSeries, rows)}
        />
      </Card>
      <ResultsNotices plan={plan} years={years} adj={adj} />
      <div className={styles['sideBySide']}>
        <Card title="Income">
          <YearlyMoneyChart
            stacked
            title={`Income by source, year by year, in ${dollarLabel}`}
            rows={incomeRows}
            series={withAmounts(INCOME_SOURCES, incomeRows)}
          />
        </Card>
        <Card title="Expenses">
          <YearlyMoneyChart
            stacked
            title={`Expenses by kind, year by year, in ${dollarLabel}`}
            rows={expenseRows}
            series={withAmounts(EXPENSE_CATEGORIES, expenseRows)}
          />
        </Card>
      </div>
      <Card
        title="Year by year"
        action={
          <div className={styles['actions']}>
            {toggle}
            <Button
              onClick={() =>
                downloadCsv(buildLedgerCsv(plan, view), `${slugOf(plan.name)}-ledger.csv`)
              }
            >
              Download CSV
            </Button>
            <SavePlanFile plan={plan} startYear={view.startYear} name={slugOf(plan.name)} />
          </div>
        }
      >
        <YearByYearLedger
          plan={plan}
          years={years}
          adj={adj}
          dollars={dollars}
          dollarLabel={dollarLabel}
          figures={figures}
          {...flags}
        />
        <CreditLegend figures={figures} />
      </Card>
      <InheritedSchedulesSection plan={plan} years={years} startYear={view.startYear} adj={adj} />
      <BucketLensCard result={result} adj={adj} />
      {!isFireFirst && fireLens}
    </div>
  );
}

const BALANCE_SERIES: readonly ChartSeries[] = ACCOUNT_CATEGORIES.map((key) => ({
  key,
  label: ACCOUNT_CATEGORY_LABEL[key],
  color: ACCOUNT_CATEGORY_COLOR[key],
}));

const UNASSIGNED_SERIES: ChartSeries = {
  key: UNASSIGNED_CASH_KEY,
  label: UNASSIGNED_CASH_LABEL,
  color: UNASSIGNED_CASH_COLOR,
};

/** A household has few of the kinds there are, and a legend of the others would only distract. */
function withAmounts(
  series: readonly ChartSeries[],
  rows: readonly ChartRow[],
): readonly ChartSeries[] {
  return series.filter(({ key }) => rows.some((row) => (row[key] ?? 0) > 0.5));
}

function slugOf(name: string): string {
  return name.replace(/[^A-Za-z0-9_]+/g, '-').toLowerCase();
}
