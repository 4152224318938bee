import type { MapViewModel } from './mapViewModel.ts';

interface MapTotalsLineProps {
  readonly totals: MapViewModel['totals'];
  /** Says whose totals are shown, if not the whole household's: "for Ann". */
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
