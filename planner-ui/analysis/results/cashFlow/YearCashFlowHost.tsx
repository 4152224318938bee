/*
 * Keeps the open year and view of the cash-flow dialog in the address, so that links and the back
 * button work on them. useOpenCashFlow writes a year there, and YearCashFlowHost reads it, finds
 * that year's result, builds the chart model and shows the dialog. Opening adds a history entry;
 * correcting, changing the view and closing replace the current one. Only the choice to show all
 * lines is state of the component.
 */
import { useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import type { DollarAdjuster } from '../dollarAdjuster.ts';
import {
  correctedFlowParams,
  FLOW_VIEW_PARAM,
  FLOW_YEAR_PARAM,
  flowViewToSankey,
  parseFlowViewParam,
  parseFlowYearParam,
  sankeyToFlowView,
  stripFlowParams,
  withOpenFlow,
} from './flowUrl.ts';
import { YearCashFlowDialog } from './YearCashFlowDialog.tsx';
import { buildYearCashFlowSankey } from './yearCashFlowModel.ts';

interface YearCashFlowHostProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
  readonly displayAmount: DollarAdjuster;
  readonly dollarMode: DollarMode;
}

/** Returns a function that opens a year's cash flow. Going back closes it again. */
export function useOpenCashFlow(): (year: number) => void {
  const [params, setParams] = useSearchParams();
  return (year) => setParams(withOpenFlow(params, year));
}

/** Shows the cash flow of the year that the address names. */
export function YearCashFlowHost({
  plan,
  years,
  displayAmount,
  dollarMode,
}: YearCashFlowHostProps) {
  const [params, setParams] = useSearchParams();
  // A string lets the effect compare by value. Null means nothing to correct, while '' is a
  // correction that empties the query, as for ?flowYear=1999.
  const corrected = correctedFlowParams(params, years)?.toString() ?? null;
  useEffect(() => {
    if (corrected !== null) setParams(corrected, { replace: true });
  }, [corrected, setParams]);

  const year = parseFlowYearParam(params.get(FLOW_YEAR_PARAM), years);
  // Holds the year and not a flag, so another year starts with its small lines grouped.
  const [showAllYear, setShowAllYear] = useState<number | null>(null);
  // Groups the small lines of a year again after it was closed, even by the back button.
  if (year === null && showAllYear !== null) setShowAllYear(null);

  // Without a valid year nothing is found, and the host renders nothing.
  const result = years.find((projected) => projected.year === year);
  const showAll = year !== null && showAllYear === year;
  const model = useMemo(
    () => result && buildYearCashFlowSankey(plan, result, { showAll }),
    [plan, result, showAll],
  );
  if (!model) return null;
  return (
    <YearCashFlowDialog
      model={model}
      displayAmount={displayAmount}
      dollarMode={dollarMode}
      viewId={flowViewToSankey(parseFlowViewParam(params.get(FLOW_VIEW_PARAM)).view)}
      onViewChange={(view) => {
        // Works on a copy, because params belongs to the router.
        const changed = new URLSearchParams(params);
        changed.set(FLOW_VIEW_PARAM, sankeyToFlowView(view));
        setParams(changed, { replace: true });
      }}
      onShowAll={() => setShowAllYear(year)}
      onClose={() => setParams(stripFlowParams(params), { replace: true })}
    />
  );
}
