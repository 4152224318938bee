import type { Plan } from '#engine/model/plan.ts';
import { MAP_COLUMN_LABELS, type MapColumnId } from '../../household-map/mapLayout.ts';
import { Button } from '../../kit/Button.tsx';
import { FilterSelect } from '../../kit/FilterSelect.tsx';
import { optionsByName } from '../../kit/option.ts';
import { usePrivacy } from '../../workspace/privacy.tsx';
import styles from './MapControls.module.css';

interface MapControlsProps {
  readonly people: Plan['household']['people'];
  readonly zoom: number;
  readonly onZoom: (zoom: number) => void;
  /** Empty if the map is not limited to one person. */
  readonly focusPersonId: string;
  readonly onFocusPerson: (personId: string) => void;
  readonly hiddenGroups: readonly MapColumnId[];
  readonly onHideGroups: (groups: readonly MapColumnId[]) => void;
}

/** Lets the user choose what the map shows, and how large. */
export function MapControls(props: MapControlsProps) {
  const { people, zoom, onZoom, focusPersonId, onFocusPerson } = props;
  const { hideAmounts, setHideAmounts } = usePrivacy();
  return (
    <div className={`${styles['controls']} no-print`}>
      <Button small onClick={() => setHideAmounts(!hideAmounts)}>
        {hideAmounts ? 'Show amounts' : 'Hide amounts'}
      </Button>
      <FilterSelect
        label="Zoom level"
        caption="Zoom"
        options={ZOOM_STEPS.map((step) => ({
          value: String(step),
          label: `${Math.round(step * 100)}%`,
        }))}
        value={String(zoom)}
        onCommit={(step) => onZoom(Number(step))}
      />
      {people.length > 1 && (
        <FilterSelect
          label="Focus on"
          caption="Focus on"
          options={[{ value: '', label: 'Whole household' }, ...optionsByName(people)]}
          value={focusPersonId}
          onCommit={onFocusPerson}
        />
      )}
      <GroupFilters {...props} />
      <Button small onClick={() => window.print()}>
        Print map
      </Button>
    </div>
  );
}

const ZOOM_STEPS = [0.75, 1, 1.25, 1.5];

export const FILTER_COLUMNS: readonly MapColumnId[] = [
  'income',
  'accounts',
  'propertyDebt',
  'protection',
];

function GroupFilters({
  hiddenGroups,
  onHideGroups,
}: Pick<MapControlsProps, 'hiddenGroups' | 'onHideGroups'>) {
  return (
    <fieldset className={styles['groups']} aria-label="Show groups">
      {FILTER_COLUMNS.map((column) => (
        <label key={column}>
          <input
            type="checkbox"
            checked={!hiddenGroups.includes(column)}
            onChange={({ target: { checked } }) => {
              const others = hiddenGroups.filter((hidden) => hidden !== column);
              onHideGroups(checked ? others : [...others, column]);
            }}
          />{' '}
          {MAP_COLUMN_LABELS[column]}
        </label>
      ))}
    </fieldset>
  );
}
