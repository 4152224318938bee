import { type ReactNode, useMemo, useState } from 'react';
import { formatYearList } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { type YearFigures, yearDisplayFigures } from '#engine/projection/yearFigures.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { NoticeBar } from '../../kit/NoticeBar.tsx';
import { serializeSinglePlan } from '../../plans/planFile.ts';
import type { DollarAdjuster } from './flowChartData.ts';
import { buildLedgerCsv } from './ledgerCsv.ts';
import { ACA_CREDIT_MARKER, ACA_CREDIT_MARKER_EXPLAINER } from './ledgerTexts.ts';
import styles from './ResultsPage.module.css';
import { ledgerFlags } from './resultsFacts.ts';
import { saveCsv, savedFileNotice } from './savedFile.ts';
import { YearByYearLedger } from './YearByYearLedger.tsx';

interface LedgerCardProps {
  readonly plan: Plan;
  readonly view: PlanProjection;
  readonly adj: DollarAdjuster;
  readonly dollars: DollarMode;
  readonly dollarLabel: string;
  readonly dollarsToggle: ReactNode;
}

/** Every year in figures, to be read here or taken along as a file. */
export function LedgerCard({ plan, view, dollarsToggle, ...display }: LedgerCardProps) {
  const { years } = view.result;
  const figures = useMemo(() => years.map((year) => yearDisplayFigures(plan, year)), [plan, years]);
  const flags = useMemo(() => ledgerFlags(plan, years), [plan, years]);
  const [notice, setNotice] = useState<string | null>(null);
  const { desktop } = window;
  const fileName = plan.name.replace(/[^A-Za-z0-9_]+/g, '-').toLowerCase();
  const saveLedger = async () => {
    setNotice(await saveCsv(buildLedgerCsv(plan, view), `${fileName}-ledger.csv`));
  };
  const savePlan = async (to: NonNullable<typeof desktop>) => {
    const content = serializeSinglePlan(plan, view.startYear);
    const answer = await to.savePlanFile(content, { suggestedName: `${fileName}.json` });
    setNotice(savedFileNotice(answer));
  };
  return (
    <Card
      title="Year by year"
      action={
        <div className={styles['actions']}>
          {dollarsToggle}
          <Button onClick={saveLedger}>Download CSV</Button>
          {desktop && <Button onClick={() => savePlan(desktop)}>Save plan file</Button>}
        </div>
      }
    >
      <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
      <YearByYearLedger plan={plan} years={years} figures={figures} {...flags} {...display} />
      <CreditLegend figures={figures} />
    </Card>
  );
}

/** Explains the mark that the ledger sets on years with a premium tax credit. */
function CreditLegend({ figures }: { readonly figures: readonly YearFigures[] }) {
  if (!figures.some(({ premiumTaxCreditYear }) => premiumTaxCreditYear)) return null;
  const projected = figures
    .filter((year) => year.premiumTaxCreditOnProjectedIncomeTax)
    .map(({ year }) => year);
  return (
    <p className={styles['note']}>
      {ACA_CREDIT_MARKER} {ACA_CREDIT_MARKER_EXPLAINER}
      {projected.length > 0 &&
        ` In ${formatYearList(projected)}, the income beside the credit is taxed by projected brackets.`}
    </p>
  );
}
