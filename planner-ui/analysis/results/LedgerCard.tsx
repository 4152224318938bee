import { type ReactNode, useMemo, useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { type YearFigures, yearDisplayFigures } from '#engine/projection/yearFigures.ts';
import { acaProjectedIncomeTaxNote } from '#report-model/acaLedgerSummary.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { NoticeBar } from '../../kit/NoticeBar.tsx';
import { serializeSinglePlan } from '../../plans/planFile.ts';
import { downloadStandaloneReport } from '../../reports/downloadStandaloneReport.ts';
import { useReportBranding } from '../../reports/reportBranding.tsx';
import { saveCsv, savedFileNotice } from '../../reports/savedFile.ts';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { NO_FIGURES, projectionOf } from '../../workspace/useProjection.ts';
import type { DollarAdjuster } from './dollarAdjuster.ts';
import { buildLedgerCsv } from './ledgerCsv.ts';
import { ACA_CREDIT_MARKER, ACA_CREDIT_MARKER_EXPLAINER } from './ledgerTexts.ts';
import { MarkedYears, markedYears } from './MarkedYears.tsx';
import { MarketplaceYears } from './MarketplaceYears.tsx';
import styles from './ResultsPage.module.css';
import { ledgerFlags } from './resultsFacts.ts';
import { YearByYearLedger } from './YearByYearLedger.tsx';

interface LedgerCardProps {
  readonly plan: Plan;
  readonly view: PlanProjection;
  readonly adj: DollarAdjuster;
  readonly dollars: DollarMode;
  readonly dollarLabel: string;
  readonly dollarsToggle: ReactNode;
}

/** Shows the figures of every year, with buttons that save them as a file. */
export function LedgerCard({ plan, view, dollarsToggle, ...display }: LedgerCardProps) {
  const { years } = view.result;
  const figures = useMemo(() => years.map((year) => yearDisplayFigures(plan, year)), [plan, years]);
  const flags = useMemo(() => ledgerFlags(plan, years), [plan, years]);
  const [notice, setNotice] = useState<string | null>(null);
  const { hasLayeredSpending, hasAmt, hasCarryforward } = flags;
  return (
    <div className={styles['ledger']} data-wide={hasLayeredSpending || hasAmt || hasCarryforward}>
      <Card
        title="Year by year"
        action={
          <div className={styles['actions']}>
            {dollarsToggle}
            <FileButtons tell={setNotice} />
          </div>
        }
      >
        <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
        <MarkedYears view={view} />
        <YearByYearLedger
          plan={plan}
          years={years}
          figures={figures}
          markedYears={markedYears(view)}
          {...flags}
          {...display}
        />
        <CreditLegend figures={figures} years={years} />
        <MarketplaceYears years={years} adj={display.adj} />
      </Card>
    </div>
  );
}

/**
 * Saves files from the latest valid version of the plan, which the page may not show yet right
 * after an edit. This is a component of its own, because otherwise each keystroke would render the
 * whole table again.
 */
function FileButtons({ tell }: { readonly tell: (notice: string | null) => void }) {
  const plan = useSoundPlan();
  const branding = useReportBranding();
  const { desktop } = window;
  const fileName = plan.name.replace(/[^A-Za-z0-9_]+/g, '-').toLowerCase();
  const startYear = projectionStartYear(plan, new Date());
  const withFigures = async (save: (view: PlanProjection) => Promise<string | null>) => {
    const view = projectionOf(plan, startYear);
    tell(view === null ? NO_FIGURES : await save(view));
  };
  const saveLedger = (view: PlanProjection) =>
    saveCsv(buildLedgerCsv(plan, view), `${fileName}-ledger.csv`);
  const saveReport = ({ result, summary }: PlanProjection) =>
    downloadStandaloneReport({ plan, result, summary, startYear, branding });
  const savePlan = async (to: NonNullable<typeof desktop>) => {
    const content = serializeSinglePlan(plan, startYear);
    tell(savedFileNotice(await to.savePlanFile(content, { suggestedName: `${fileName}.json` })));
  };
  return (
    <>
      <Button onClick={() => withFigures(saveLedger)}>Download CSV</Button>
      <Button onClick={() => withFigures(saveReport)}>Save web report</Button>
      {desktop && <Button onClick={() => savePlan(desktop)}>Save plan file</Button>}
    </>
  );
}

/** Explains the mark that the ledger sets on years with a premium tax credit. */
function CreditLegend({
  figures,
  years,
}: {
  readonly figures: readonly YearFigures[];
  readonly years: PlanProjection['result']['years'];
}) {
  if (!figures.some(({ premiumTaxCreditYear }) => premiumTaxCreditYear)) return null;
  const projectedNote = acaProjectedIncomeTaxNote(years);
  return (
    <p className={styles['note']}>
      {ACA_CREDIT_MARKER} {ACA_CREDIT_MARKER_EXPLAINER}
      {projectedNote && ` ${projectedNote}`}
    </p>
  );
}
