import type { KeyboardEvent } from 'react';
import type { MapNodeView } from './mapViewModel.ts';

/** Leads with the arrow keys from one `MapBox` to the next. */
export function moveBetweenBoxes(
  event: KeyboardEvent<HTMLElement>,
  nodes: readonly MapNodeView[],
): void {
  const current = nodes.find(({ id }) => id === nodeIdAt(event.target));
  if (!current || !STEPS[event.key]) return;
  // Or the page would scroll under the box that takes the focus.
  event.preventDefault();
  const next = nodeInDirection(nodes, current, event.key);
  const box = next && `[data-node="${CSS.escape(next.id)}"] > *`;
  if (box) event.currentTarget.querySelector<HTMLElement>(box)?.focus();
}

/** The node whose box this is, or stands in. */
export function nodeIdAt(target: EventTarget | null): string | null {
  const box = target instanceof Element ? target.closest<HTMLElement>('[data-node]') : null;
  return box?.dataset['node'] ?? null;
}

type Place = Pick<MapNodeView, 'col' | 'row'>;

/** The box to which an arrow key leads. */
export function nodeInDirection<Node extends Place>(
  nodes: readonly Node[],
  { col, row }: Place,
  key: string,
): Node | undefined {
  const [columns, rows] = STEPS[key] ?? [0, 0];
  const column = nodes.filter((node) => node.col === col + columns);
  if (rows !== 0) return column.find((node) => node.row === row + rows);
  // A shorter column ends above: its last box is the nearest.
  return column.find((node) => node.row === row) ?? column.at(-1);
}

const STEPS: Readonly<Record<string, readonly [columns: number, rows: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
