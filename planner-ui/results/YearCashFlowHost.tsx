/*
 * Keeps the open cash-flow dialog in the address: query parameters name the year and the view, and
 * the dialog is drawn from them. Opening adds a history entry, while corrections, view changes and
 * closing replace the current one. Only the wish to show all lines is component state, tied to the
 * year it was made for.
 */
import { useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import type { DollarAdjuster } from './flowChartData.ts';
import {
  correctedFlowParams,
  FLOW_VIEW_PARAM,
  FLOW_YEAR_PARAM,
  flowViewToSankey,
  parseFlowViewParam,
  parseFlowYearParam,
  sankeyToFlowView,
  stripFlowParams,
} from './flowUrl.ts';
import { YearCashFlowDialog } from './YearCashFlowDialog.tsx';
import { buildYearCashFlowSankey } from './yearCashFlowModel.ts';

interface YearCashFlowHostProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
  readonly displayAmount: DollarAdjuster;
  readonly dollarMode: 'today' | 'nominal';
}

/** Opens a year's cash flow, so that going back closes it again. */
export function useOpenCashFlow(): (year: number) => void {
  const [params, setParams] = useSearchParams();
  return (year) => {
    // Works on a copy, so parameters that belong to other parts of the page survive.
    const opened = new URLSearchParams(params);
    opened.set(FLOW_YEAR_PARAM, String(year));
    opened.set(FLOW_VIEW_PARAM, 'cash');
    setParams(opened, { preventScrollReset: true });
  };
}

/** Shows the cash flow of the year that the address names. */
export function YearCashFlowHost({
  plan,
  years,
  displayAmount,
  dollarMode,
}: YearCashFlowHostProps) {
  const [params, setParams] = useSearchParams();
  const [showAllYear, setShowAllYear] = useState<number | null>(null);
  // A string rather than an object, so the effect compares it by value and does not run again for
  // equal parameters.
  const corrected = correctedFlowParams(params, years)?.toString() ?? null;
  useEffect(() => {
    // Replaces the entry, or going back would land on the uncorrected address and be corrected
    // forward again.
    if (corrected !== null) setParams(corrected, { replace: true, preventScrollReset: true });
  }, [corrected, setParams]);

  const year = parseFlowYearParam(params.get(FLOW_YEAR_PARAM), years);
  const result = years.find((projected) => projected.year === year);
  // If 2040 was expanded and the address moves to 2041, the comparison fails and 2041 starts
  // without the extra lines.
  const showAll = year !== null && showAllYear === year;
  const model = useMemo(
    () => result && buildYearCashFlowSankey(plan, result, { showAll }),
    [plan, result, showAll],
  );
  // A year that is missing or not projected finds no result, hence no model and no dialog.
  if (!model) return null;

  const replace = (changed: URLSearchParams) =>
    setParams(changed, { replace: true, preventScrollReset: true });
  return (
    <YearCashFlowDialog
      model={model}
      displayAmount={displayAmount}
      dollarMode={dollarMode}
      viewId={flowViewToSankey(parseFlowViewParam(params.get(FLOW_VIEW_PARAM)).view)}
      onViewChange={(view) => {
        const changed = new URLSearchParams(params);
        changed.set(FLOW_VIEW_PARAM, sankeyToFlowView(view));
        replace(changed);
      }}
      onShowAll={() => setShowAllYear(year)}
      onClose={() => {
        // Forgotten on closing, so opening the same year again starts afresh.
        setShowAllYear(null);
        replace(stripFlowParams(params));
      }}
    />
  );
}
