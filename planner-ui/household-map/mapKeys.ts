import type { KeyboardEvent } from 'react';
import type { MapNodeView } from './mapViewModel.ts';

/** Moves the focus from one `MapBox` to the next with the arrow keys. */
export function moveBetweenBoxes(
  event: KeyboardEvent<HTMLElement>,
  nodes: readonly MapNodeView[],
): void {
  const current = nodes.find(({ id }) => id === nodeIdAt(event.target));
  if (!current || !STEPS[event.key]) return;
  // Otherwise the page would scroll as well.
  event.preventDefault();
  const next = nodeInDirection(nodes, current, event.key);
  const box = next && `[data-node="${CSS.escape(next.id)}"] > *`;
  if (box) event.currentTarget.querySelector<HTMLElement>(box)?.focus();
}

/** The id of the node whose box contains `target`. Null if it is in no box. */
export function nodeIdAt(target: EventTarget | null): string | null {
  const box = target instanceof Element ? target.closest<HTMLElement>('[data-node]') : null;
  return box?.dataset['node'] ?? null;
}

type Place = Pick<MapNodeView, 'col' | 'row'>;

/** The node to which an arrow key leads from a place. */
export function nodeInDirection<Node extends Place>(
  nodes: readonly Node[],
  { col, row }: Place,
  key: string,
): Node | undefined {
  const [columns, rows] = STEPS[key] ?? [0, 0];
  const column = nodes.filter((node) => node.col === col + columns);
  if (rows !== 0) return column.find((node) => node.row === row + rows);
  // If the next column is shorter, its last box is the nearest.
  return column.find((node) => node.row === row) ?? column.at(-1);
}

const STEPS: Readonly<Record<string, readonly [columns: number, rows: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
