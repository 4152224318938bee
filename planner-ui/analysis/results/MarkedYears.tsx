import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { Button } from '../../kit/Button.tsx';
import { flowButtonId } from './ledgerTexts.ts';
import { hardestYear, highestTaxYear } from './notableYears.ts';
import styles from './ResultsPage.module.css';
import { shortYears, shortYearsText } from './shortYears.ts';

/** Says which rows of the ledger stand out, and leads to them. */
export function MarkedYears({ view }: { readonly view: PlanProjection }) {
  const short = shortYears(view);
  if (short.length > 0) {
    // `split` keeps the years, so that every second part is a year.
    const parts = shortYearsText(short, view.result.endYear).split(/(\d{4})/);
    return (
      <p className={`no-print ${styles['marked']}`}>
        Not all can be paid{' '}
        {parts.map((part, index) =>
          index % 2 === 0 ? part : <RowLink key={part} year={Number(part)} />,
        )}
        .
      </p>
    );
  }
  const hardest = hardestYear(view)?.year.year;
  const taxed = highestTaxYear(view)?.year;
  if (hardest === undefined && taxed === undefined) return null;
  return (
    <p className={`no-print ${styles['marked']}`}>
      Marked:{' '}
      {hardest !== undefined && (
        <>
          <RowLink year={hardest} />, the hardest year
        </>
      )}
      {hardest !== undefined && taxed !== undefined && (hardest === taxed ? ' and ' : ', and ')}
      {taxed !== undefined && taxed !== hardest && (
        <>
          <RowLink year={taxed} />,{' '}
        </>
      )}
      {taxed !== undefined &&
        (taxed === hardest ? 'the one with the highest tax' : 'with the highest tax')}
      .
    </p>
  );
}

/**
 * The hardest year and the one with the highest tax, whose rows are marked. Empty if a year has a
 * shortfall, because the rows of such years stand out anyway.
 */
export function markedYears(view: PlanProjection): readonly number[] {
  if (view.result.depletionYear !== null) return [];
  return [hardestYear(view)?.year, highestTaxYear(view)].flatMap((year) => year?.year ?? []);
}

function RowLink({ year }: { readonly year: number }) {
  return (
    <Button kind="link" onClick={() => document.getElementById(flowButtonId(year))?.focus()}>
      {year}
    </Button>
  );
}
