/*
 * Shows map nodes as a table, one row per node, so that the drawing's content can also be read as
 * text. Cells without content get a dash or a word instead of staying blank.
 */
import type { ReactNode } from 'react';
import { DataTable } from '../kit/DataTable.tsx';
import styles from './MapTextList.module.css';
import type { MapNodeView } from './mapViewModel.ts';

interface MapTextListProps {
  readonly nodes: readonly MapNodeView[];
  /**
   * Replaces the content of the "Item" cell. Without it, the cell shows the node's plain label.
   */
  readonly name?: (node: MapNodeView) => ReactNode;
}

/** The boxes of the map and their connections, in words. */
export function MapTextList({ nodes, name = ({ label }) => label }: MapTextListProps) {
  return (
    <DataTable
      grow
      dense
      label={MAP_TEXT_LIST}
      columns={[
        {
          title: 'Item',
          isText: true,
          cell: (node) => <span className={styles['name']}>{name(node)}</span>,
        },
        { title: 'Type', isText: true, cell: typeAndNotes },
        { title: 'Amount', isText: true, cell: amountCell },
        {
          title: 'Connected to',
          isText: true,
          // Joining an empty list gives an empty string, which `||` turns into the dash.
          cell: ({ relations }) => relations.join('; ') || '—',
        },
        { title: 'Status', isText: true, cell: ({ missing }) => missing.join('; ') || 'Complete' },
      ]}
      rows={nodes}
      rowKey={({ id }) => id}
    />
  );
}

export const MAP_TEXT_LIST = 'Text list of this map';

function typeAndNotes({ typeLabel, notes }: MapNodeView): string {
  return notes.length === 0 ? typeLabel : `${typeLabel}, ${notes.join('; ')}`;
}

/**
 * A missing `amountText` has two meanings: "hidden" if the item has an amount, a dash if it has
 * none.
 */
function amountCell({ amountText, hasAmount }: MapNodeView): string {
  return amountText ?? (hasAmount ? 'hidden' : '—');
}
