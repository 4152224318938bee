import type { ViewName } from './yearCashFlowTypes.ts';

// The address contains the year whose cash flow is open, so that links can open it and the back
// button closes it.

export const FLOW_YEAR_PARAM = 'flowYear';
export const FLOW_VIEW_PARAM = 'flowView';

type FlowView = 'cash' | 'transfers';

export const flowViewToSankey = (view: FlowView): ViewName =>
  view === 'transfers' ? 'transfers' : 'cashFlow';
export const sankeyToFlowView = (view: ViewName): FlowView =>
  view === 'transfers' ? 'transfers' : 'cash';

/** Reads a year from the address. Null if it is missing or not a year of the projection. */
export function parseFlowYearParam(
  raw: string | null,
  years: readonly { readonly year: number }[],
): number | null {
  if (raw === null || !/^[0-9]+$/.test(raw)) return null;
  const year = Number(raw);
  return years.some((projected) => projected.year === year) ? year : null;
}

export function parseFlowViewParam(raw: string | null): {
  readonly view: FlowView;
  readonly invalid: boolean;
} {
  if (!raw) return { view: 'cash', invalid: false };
  if (raw === 'cash' || raw === 'transfers') return { view: raw, invalid: false };
  return { view: 'cash', invalid: true };
}

export function withOpenFlow(params: URLSearchParams, year: number): URLSearchParams {
  const opened = new URLSearchParams(params);
  opened.set(FLOW_YEAR_PARAM, String(year));
  opened.set(FLOW_VIEW_PARAM, 'cash' satisfies FlowView);
  return opened;
}

export function stripFlowParams(params: URLSearchParams): URLSearchParams {
  const others = new URLSearchParams(params);
  others.delete(FLOW_YEAR_PARAM);
  others.delete(FLOW_VIEW_PARAM);
  return others;
}

/**
 * Returns corrected parameters if the address names a year or a view that does not exist, or a view
 * without a year. Null if it needs no correction.
 */
export function correctedFlowParams(
  params: URLSearchParams,
  years: readonly { readonly year: number }[],
): URLSearchParams | null {
  const rawYear = params.get(FLOW_YEAR_PARAM);
  const rawView = params.get(FLOW_VIEW_PARAM);
  if (parseFlowYearParam(rawYear, years) === null) {
    return rawYear === null && rawView === null ? null : stripFlowParams(params);
  }
  if (!parseFlowViewParam(rawView).invalid) return null;
  const corrected = new URLSearchParams(params);
  corrected.set(FLOW_VIEW_PARAM, 'cash');
  return corrected;
}
