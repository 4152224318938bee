import type {
  PresentationHouseholdMap,
  PresentationMapEdge,
  PresentationMapNode,
} from '#window-bridge/presentationPayload.ts';
import { Card } from '../kit/Card.tsx';
import { type Column, DataTable } from '../kit/DataTable.tsx';
import styles from './HouseholdMapSection.module.css';
import { edgeIdentity, edgeLabelPoint, identityKeys, nodeIdentity } from './mapItems.ts';

/** Who and what belongs to the household, without a single amount. */
export function HouseholdMapSection({ map }: { readonly map: PresentationHouseholdMap }) {
  const { width, height, nodes, edges } = map;
  const nodeKeys = identityKeys(nodes, nodeIdentity);
  const edgeKeys = identityKeys(edges, edgeIdentity);
  return (
    <Card title="Household map">
      <p>Amounts hidden</p>
      <div className={styles['frame']}>
        <div className={styles['drawing']} style={{ width, height }}>
          <svg width={width} height={height} aria-hidden="true">
            {edges.map((edge, index) => (
              <HouseholdMapEdgeGraphic key={edgeKeys[index]} edge={edge} />
            ))}
          </svg>
          {nodes.map((node, index) => (
            <MapNode key={nodeKeys[index]} node={node} />
          ))}
        </div>
      </div>
      <h3>Text list of this map</h3>
      <DataTable
        label="Text list of this map"
        columns={LIST_COLUMNS}
        rows={nodes}
        rowKey={(_node, index) => nodeKeys[index] ?? index}
      />
    </Card>
  );
}

function HouseholdMapEdgeGraphic({
  edge: { path, label },
}: {
  readonly edge: PresentationMapEdge;
}) {
  const point = label === undefined ? null : edgeLabelPoint(path);
  return (
    <g>
      <path d={path} />
      {point && (
        <text x={point.x} y={point.y - 4} textAnchor="middle">
          {label}
        </text>
      )}
    </g>
  );
}

function MapNode({ node }: { readonly node: PresentationMapNode }) {
  const { x, y, width, height, kind, label, typeLabel, completeness, amountHidden } = node;
  return (
    <div
      className={styles['node']}
      data-kind={kind}
      style={{ left: x, top: y, width, minHeight: height }}
    >
      <strong>{label}</strong>
      <span>
        {typeLabel} · {COMPLETENESS_CAPTIONS[completeness]}
      </span>
      {amountHidden && <span>•••</span>}
    </div>
  );
}

const COMPLETENESS_CAPTIONS: Readonly<Record<PresentationMapNode['completeness'], string>> = {
  complete: 'complete',
  partial: 'facts missing',
  unknown: 'not known',
};

const LIST_COLUMNS: readonly Column<PresentationMapNode>[] = [
  { title: 'Item', isText: true, cell: ({ label }) => label },
  { title: 'Type', isText: true, cell: ({ typeLabel }) => typeLabel },
  { title: 'Amount', isText: true, cell: ({ amountHidden }) => (amountHidden ? 'hidden' : '—') },
  { title: 'Connected to', isText: true, cell: ({ relations }) => relations.join('; ') || '—' },
  {
    title: 'Status',
    isText: true,
    cell: ({ completeness }) => COMPLETENESS_CAPTIONS[completeness],
  },
];
