import type { MapViewModel } from './mapViewModel.ts';

interface MapTotalsLineProps {
  readonly totals: MapViewModel['totals'];
  /** Of what they are the totals, where that is not the whole household: "for Ann". */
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
