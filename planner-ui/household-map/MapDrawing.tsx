import { type CSSProperties, type ReactNode, useMemo, useState } from 'react';
import { MapBox } from './MapBox.tsx';
import styles from './MapDrawing.module.css';
import { moveBetweenBoxes, nodeIdAt } from './mapKeys.ts';
import type { MapEdgeView, MapNodeView, MapViewModel } from './mapViewModel.ts';
import { quietLabels } from './quietLabels.ts';

interface MapDrawingProps {
  readonly view: MapViewModel;
  /** Read out, not shown. */
  readonly label: string;
  readonly scale: number;
  /** The scale on paper. By default the same as `scale`. */
  readonly printScale?: number;
  /**
   * Returns the content of a box. If the content can take the focus, the arrow keys move between
   * the boxes.
   */
  readonly box: (node: MapNodeView) => ReactNode;
}

/**
 * Draws all boxes of a map and the lines between them. Pointing at a box or focusing it highlights
 * its lines.
 */
export function MapDrawing({ view, label, scale, printScale = scale, box }: MapDrawingProps) {
  const [asked, setAsked] = useState<string | null>(null);
  const near = useMemo(() => neighbours(view.edges, asked), [view.edges, asked]);
  /** If the pointer is on no box, the lines of the focused box stay highlighted. */
  const ask = (at: EventTarget | null) =>
    setAsked(nodeIdAt(at) ?? nodeIdAt(document.activeElement));
  const size = { '--width': view.width, '--height': view.height };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a `fieldset` is for form fields
    <div
      role="group"
      aria-label={label}
      className={styles['drawing']}
      style={{ ...size, '--screen-scale': scale, '--print-scale': printScale } as CSSProperties}
      data-asked={asked !== null}
      onFocus={({ target }) => ask(target)}
      onBlur={() => setAsked(null)}
      onPointerOver={({ target }) => ask(target)}
      onPointerLeave={() => ask(null)}
      onKeyDown={(event) => moveBetweenBoxes(event, view.nodes)}
    >
      <Lines view={view} asked={asked} />
      {view.columns.map(({ id, label: column, x }) => (
        <span key={id} className={styles['column']} style={{ left: x }}>
          {column}
        </span>
      ))}
      {view.nodes.map((node) => (
        <MapBox
          key={node.id}
          node={node}
          isNear={near.has(node.id)}
          style={{ left: node.x, top: node.y, width: node.w, minHeight: node.h }}
        >
          {box(node)}
        </MapBox>
      ))}
      <AskedWords view={view} asked={asked} />
    </div>
  );
}

interface LinesProps {
  readonly view: MapViewModel;
  readonly asked: string | null;
}

function Lines({ view, asked }: LinesProps) {
  const quiet = useMemo(() => quietLabels(view), [view]);
  return (
    <svg width={view.width} height={view.height} aria-hidden="true">
      {view.edges.map((edge, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: if a plan repeats an id, two lines may be alike
        <path key={index} d={edge.path} data-kind={edge.kind} data-asked={isOf(asked, edge)} />
      ))}
      {view.edges.map((edge, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: as above
        <Words key={index} edge={edge} isQuiet={quiet.has(edge)} />
      ))}
    </svg>
  );
}

/** The labels of the highlighted lines, drawn over the boxes. Otherwise boxes could hide them. */
function AskedWords({ view, asked }: LinesProps) {
  return (
    <svg className={styles['asked']} width={view.width} height={view.height} aria-hidden="true">
      {view.edges.map(
        // biome-ignore lint/suspicious/noArrayIndexKey: if a plan repeats an id, two lines may be alike
        (edge, index) => isOf(asked, edge) && <Words key={index} edge={edge} />,
      )}
    </svg>
  );
}

function Words({
  edge: { label, labelX, labelY },
  isQuiet = false,
}: {
  readonly edge: MapEdgeView;
  readonly isQuiet?: boolean;
}) {
  if (label === null) return null;
  return (
    <text x={labelX} y={labelY - 4} textAnchor="middle" data-quiet={isQuiet}>
      {label}
    </text>
  );
}

function isOf(nodeId: string | null, { from, to }: MapEdgeView): boolean {
  return from === nodeId || to === nodeId;
}

function neighbours(edges: readonly MapEdgeView[], asked: string | null): ReadonlySet<string> {
  const touching = edges.filter((edge) => isOf(asked, edge));
  return new Set([asked ?? '', ...touching.flatMap(({ from, to }) => [from, to])]);
}
