import type { MapViewModel } from './mapViewModel.ts';

interface MapTotalsLineProps {
  readonly totals: MapViewModel['totals'];
  /** Says what the totals cover, if not the whole household: "for Ann", "for the items shown". */
  readonly scope?: string | null;
}

export function MapTotalsLine({ totals, scope }: MapTotalsLineProps) {
  if (!totals) return 'Amounts hidden';
  return (
    <>
      As entered{scope && ` ${scope}`}: assets <strong>{totals.assetsText}</strong> · debts{' '}
      <strong>{totals.liabilitiesText}</strong> · net <strong>{totals.netWorthText}</strong>
    </>
  );
}
