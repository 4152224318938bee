import type { HouseholdMapNode, HouseholdMapNodeKind } from './householdMapNode.ts';

// Pixels of the drawing at its full size: five columns fill a card in a window of 1,280 pixels.
export const NODE_W = 152;
export const NODE_H = 52;
export const COL_GAP = 44;
export const ROW_GAP = 8;
/** The height of the row with the names of the columns. */
export const HEADER_H = 28;

/**
 * People are in the middle, because most lines lead to them. If they were at an end, more lines
 * would run behind other columns.
 */
export const MAP_COLUMN_ORDER = [
  'propertyDebt',
  'income',
  'people',
  'accounts',
  'protection',
] as const;
export type MapColumnId = (typeof MAP_COLUMN_ORDER)[number];

export const MAP_COLUMN_LABELS: Readonly<Record<MapColumnId, string>> = {
  propertyDebt: 'Property and debts',
  income: 'Income',
  people: 'People',
  accounts: 'Accounts and pensions',
  protection: 'Insurance and estate',
};

export const KIND_TO_COLUMN: Readonly<Record<HouseholdMapNodeKind, MapColumnId>> = {
  person: 'people',
  formerSpouse: 'people',
  income: 'income',
  account: 'accounts',
  // Pensions and annuities are in the column beside the heirs, because they can also pass to the
  // survivor.
  guaranteedIncome: 'accounts',
  ladder: 'accounts',
  property: 'propertyDebt',
  debt: 'propertyDebt',
  insurance: 'protection',
  estate: 'protection',
};

export interface MapLayout {
  /** Only columns that are not empty. */
  readonly columns: readonly {
    readonly id: MapColumnId;
    readonly label: string;
    readonly nodeIds: readonly string[];
  }[];
  readonly positions: ReadonlyMap<string, MapCell>;
  readonly rowCount: number;
}

/** A place in the layout, counted from 0. Empty columns do not count. */
export interface MapCell {
  readonly col: number;
  readonly row: number;
}

export function layoutHouseholdGraph(graph: {
  readonly nodes: readonly HouseholdMapNode[];
}): MapLayout {
  const columns = MAP_COLUMN_ORDER.map((id) => ({
    id,
    label: MAP_COLUMN_LABELS[id],
    nodeIds: graph.nodes.filter(({ kind }) => KIND_TO_COLUMN[kind] === id).map((node) => node.id),
  })).filter(({ nodeIds }) => nodeIds.length > 0);
  return {
    columns,
    positions: new Map(
      columns.flatMap(({ nodeIds }, col) => nodeIds.map((id, row) => [id, { col, row }])),
    ),
    rowCount: Math.max(0, ...columns.map(({ nodeIds }) => nodeIds.length)),
  };
}

export interface MapPoint {
  readonly x: number;
  readonly y: number;
}

/** The upper left corner of the box in a cell. */
export function nodeXY({ col, row }: MapCell): MapPoint {
  return { x: columnX(col), y: HEADER_H + row * (NODE_H + ROW_GAP) };
}

export const columnX = (col: number): number => col * (NODE_W + COL_GAP);

export function mapSize({ columns, rowCount }: MapLayout) {
  return {
    width: stretch(columns.length, NODE_W, COL_GAP),
    height: HEADER_H + stretch(rowCount, NODE_H, ROW_GAP),
  };
}

function stretch(count: number, size: number, gap: number): number {
  return count === 0 ? 0 : count * size + (count - 1) * gap;
}

/**
 * The curve from one box to another, as the text of an SVG path. It joins the sides that face each
 * other or, within a column, the right side of `from` and the left side of `to`. The client
 * presentation takes the first two and the last two numbers as the ends of the curve.
 */
export function edgePath(from: MapPoint, to: MapPoint): string {
  const goesRight = from.x <= to.x;
  const start = { x: goesRight ? from.x + NODE_W : from.x, y: from.y + NODE_H / 2 };
  const end = { x: goesRight ? to.x : to.x + NODE_W, y: to.y + NODE_H / 2 };
  const isUpright = Math.abs(start.x - end.x) < 1;
  const middle = (start.x + end.x) / 2;
  const [first, second] = isUpright ? [start.x - NODE_H, end.x - NODE_H] : [middle, middle];
  return `M ${start.x} ${start.y} C ${first} ${start.y}, ${second} ${end.y}, ${end.x} ${end.y}`;
}
