import { type MapPoint, NODE_H, NODE_W } from './mapLayout.ts';

/** The text on a line of the map, and its position. */
export interface LineWords {
  readonly label: string | null;
  readonly labelX: number;
  readonly labelY: number;
}

/**
 * The lines whose text would overlap a box or the text of an earlier line, so that it should be
 * faded.
 */
export function quietLabels<Line extends LineWords>({
  nodes,
  edges,
}: {
  readonly nodes: readonly MapPoint[];
  readonly edges: readonly Line[];
}): ReadonlySet<Line> {
  const taken = nodes.map(({ x, y }) => ({
    left: x,
    top: y,
    right: x + NODE_W,
    bottom: y + NODE_H,
  }));
  const quiet = new Set<Line>();
  for (const edge of edges) {
    const words = wordsArea(edge);
    if (taken.some((area) => overlap(area, words))) quiet.add(edge);
    else taken.push(words);
  }
  return quiet;
}

interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

// The average width of a letter in small type, so that the texts need not be measured in the
// window.
const LETTER_WIDTH = 6.4;
const LINE_HEIGHT = 15;

function wordsArea({ label, labelX, labelY }: LineWords): Area {
  const half = ((label ?? '').length * LETTER_WIDTH) / 2;
  const bottom = labelY;
  return { left: labelX - half, top: bottom - LINE_HEIGHT, right: labelX + half, bottom };
}

function overlap(one: Area, other: Area): boolean {
  return (
    one.left < other.right &&
    one.right > other.left &&
    one.top < other.bottom &&
    one.bottom > other.top
  );
}
