import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { ScrollRegion } from '../kit/ScrollRegion.tsx';
import { MapBoxText } from './MapBoxText.tsx';
import { MapDrawing } from './MapDrawing.tsx';
import { MAP_TEXT_LIST, MapTextList } from './MapTextList.tsx';
import { MapTotalsLine } from './MapTotalsLine.tsx';
import { completenessCaption } from './mapTexts.ts';
import { buildStaticMapModel, type MapNodeView } from './mapViewModel.ts';
import styles from './StaticHouseholdMap.module.css';

interface StaticHouseholdMapProps {
  readonly plan: Plan;
  readonly hideAmounts?: boolean;
  /** The width into which the drawing has to fit. By default, there is no limit. */
  readonly fitWidthPx?: number;
  readonly fitHeightPx?: number;
  /** `packet` is for paper: smaller type in the list, and boxes without the color of their kind. */
  readonly variant?: 'display' | 'packet';
}

/**
 * A household's map for places where it cannot be clicked, such as paper. A list below it describes
 * the boxes and their connections in words.
 */
export function StaticHouseholdMap({
  plan,
  hideAmounts = false,
  fitWidthPx,
  fitHeightPx,
  variant = 'display',
}: StaticHouseholdMapProps) {
  const { vm, scale } = useMemo(
    () => buildStaticMapModel(plan, { hideAmounts, fitWidthPx, fitHeightPx }),
    [plan, hideAmounts, fitWidthPx, fitHeightPx],
  );
  return (
    <div className={styles['map']} data-variant={variant}>
      <div className={styles['picture']}>
        <p>
          <MapTotalsLine totals={vm.totals} />
        </p>
        <ScrollRegion grow label="Household map">
          <MapDrawing view={vm} label="Household map diagram" scale={scale} box={PlainBox} />
        </ScrollRegion>
      </div>
      <h3>{MAP_TEXT_LIST}</h3>
      <MapTextList nodes={vm.nodes} />
    </div>
  );
}

function PlainBox(node: MapNodeView) {
  const { label, typeLabel, completenessState, amountText, hasAmount } = node;
  return (
    <div title={label}>
      <MapBoxText
        name={label}
        detail={typeLabel}
        figure={completenessCaption(completenessState)}
        more={amountText ?? (hasAmount ? '•••' : null)}
      />
    </div>
  );
}
