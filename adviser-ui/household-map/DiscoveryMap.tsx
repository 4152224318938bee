import { MapBox } from '#planner-ui/household-map/MapBox.tsx';
import { MapBoxText } from '#planner-ui/household-map/MapBoxText.tsx';
import { MissingMark } from '#planner-ui/household-map/MissingMark.tsx';
import { moveBetweenBoxes } from '#planner-ui/household-map/mapKeys.ts';
import type { MapViewModel } from '#planner-ui/household-map/mapViewModel.ts';
import styles from './DiscoveryMap.module.css';
import type { DiscoveryNode } from './discoveryViewModel.ts';

interface DiscoveryMapProps {
  readonly map: MapViewModel;
  /** One for each of `map.nodes`, in the same order. */
  readonly nodes: readonly DiscoveryNode[];
  readonly selectedKey: string | null;
  readonly onSelect: (nodeKey: string) => void;
  /**
   * Called after `onSelect` if the item was chosen without a pointer, as by keyboard, to move the
   * focus to its details.
   */
  readonly onEnter: () => void;
}

/**
 * The household's map without the lines between its boxes. Each box says how complete its item is,
 * and shows the status and source of its note.
 */
export function DiscoveryMap(props: DiscoveryMapProps) {
  const { map, nodes, selectedKey, onSelect, onEnter } = props;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a `fieldset` is for form fields
    <div
      role="group"
      aria-label="Household map. Use Tab or arrow keys to move between items."
      className={styles['map']}
      style={{ gridTemplateColumns: `repeat(${map.columns.length}, minmax(0, 1fr))` }}
      onKeyDown={(event) => moveBetweenBoxes(event, map.nodes)}
    >
      {map.columns.map(({ id, label }, column) => (
        <span key={id} style={{ gridArea: `1 / ${column + 1}` }}>
          {label}
        </span>
      ))}
      {map.nodes.map((node, index) => (
        <MapBox key={node.id} node={node} style={{ gridArea: `${node.row + 2} / ${node.col + 1}` }}>
          <button
            type="button"
            aria-pressed={node.id === selectedKey}
            aria-label={node.ariaLabel}
            title={node.label}
            onClick={({ detail: presses }) => {
              onSelect(node.id);
              if (presses === 0) onEnter();
            }}
          >
            <MapBoxText
              name={node.label}
              mark={<MissingMark {...node} />}
              {...linesOf(nodes[index])}
            />
          </button>
        </MapBox>
      ))}
    </div>
  );
}

/**
 * The lines below the name of a box: the `badge` of its note, if there is one, and how complete the
 * item is.
 */
function linesOf({ badge, completenessLabel = '' }: Partial<DiscoveryNode> = {}) {
  return badge ? { detail: badge, more: completenessLabel } : { detail: completenessLabel };
}

export function chosenBox(): HTMLElement | null {
  return document.querySelector('[data-node] > [aria-pressed="true"]');
}
