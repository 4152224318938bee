import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { BadYears, MarkedYear } from '../../charts/YearMarks.tsx';
import { hardestYear } from './notableYears.ts';

/** Marks in a chart the year that the answer names, and those that are lived without savings. */
export function NamedYear({ view }: { readonly view: PlanProjection }) {
  const { depletionYear, endYear } = view.result;
  if (depletionYear !== null) {
    return (
      <>
        <BadYears from={depletionYear} to={endYear} />
        <MarkedYear year={depletionYear} label={`${depletionYear}: the money runs out`} />
      </>
    );
  }
  const hardest = hardestYear(view)?.year.year;
  return hardest !== undefined && <MarkedYear year={hardest} label={`${hardest}: hardest year`} />;
}
