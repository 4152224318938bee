/*
 * Turns a household graph into a flat model that can be drawn without further lookups. Nodes are
 * first filtered by person and column, then edges are reduced to those with both ends still shown,
 * and only then is the layout computed, so positions and size fit what is visible. Every box and
 * line then gets its texts and coordinates from that one layout. The static variant builds the
 * same model for a whole plan and adds a scale that makes it fit a given room.
 */
import type { Plan } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { connectedNodeIds } from './connectedNodes.ts';
import {
  buildHouseholdGraph,
  enteredTotalsOfNodes,
  type HouseholdGraph,
} from './householdGraph.ts';
import type {
  EditSurface,
  HouseholdMapEdge,
  HouseholdMapNode,
  NodeCompleteness,
} from './householdMapNode.ts';
import {
  columnX,
  edgePath,
  KIND_TO_COLUMN,
  layoutHouseholdGraph,
  type MapCell,
  type MapColumnId,
  type MapLayout,
  type MapPoint,
  mapSize,
  NODE_H,
  NODE_W,
  nodeXY,
} from './mapLayout.ts';
import { amountText, boxName, edgeNote, relationText, subtypeLabel } from './mapTexts.ts';
import { personNodeId } from './nodeIds.ts';

/** A map ready to be drawn, with all its texts. */
export interface MapViewModel {
  readonly nodes: readonly MapNodeView[];
  readonly edges: readonly MapEdgeView[];
  readonly columns: readonly {
    readonly id: MapColumnId;
    readonly label: string;
    readonly x: number;
  }[];
  readonly width: number;
  readonly height: number;
  /** Null while amounts are hidden. */
  readonly totals: MapTotals | null;
  /** `shown` if a person is in focus or nodes are left out. */
  readonly scope: 'household' | 'shown';
  readonly amountsHidden: boolean;
}

export interface MapNodeView extends MapPoint, MapCell {
  readonly id: string;
  readonly kind: HouseholdMapNode['kind'];
  readonly label: string;
  readonly typeLabel: string;
  /** Null if there is no amount or amounts are hidden. */
  readonly amountText: string | null;
  /**
   * Stays true while amounts are hidden, unlike `amountText`, which is null in both cases.
   */
  readonly hasAmount: boolean;
  readonly completenessState: NodeCompleteness['state'];
  readonly missing: readonly string[];
  readonly notes: readonly string[];
  /**
   * One sentence for each visible line that touches the box, worded from its side, such as "Owned
   * by Ann (joint)".
   */
  readonly relations: readonly string[];
  /** The page of the plan on which the item is edited. */
  readonly to: string;
  readonly ariaLabel: string;
  readonly w: number;
  readonly h: number;
}

export interface MapEdgeView extends Pick<HouseholdMapEdge, 'id' | 'kind' | 'from' | 'to'> {
  readonly label: string | null;
  readonly path: string;
  /**
   * The midpoint between the centres of the two boxes, not the corner of the text.
   */
  readonly labelX: number;
  readonly labelY: number;
}

interface MapTotals {
  readonly assetsText: string;
  readonly liabilitiesText: string;
  readonly netWorthText: string;
}

interface MapOptions {
  readonly hideAmounts?: boolean;
  /** Shows only this person's part of the household. If empty, shows all of it. */
  readonly focusPersonId?: string;
  /** The columns to show in addition to that of the people. By default all columns. */
  readonly visibleColumns?: readonly MapColumnId[];
}

/**
 * Filters, lays out and words the graph. Nothing is kept between calls, so a change of focus,
 * columns or hidden amounts needs a new model.
 */
export function buildMapViewModel(graph: HouseholdGraph, options: MapOptions = {}): MapViewModel {
  const { hideAmounts = false, focusPersonId = '' } = options;
  const nodes = shownNodes(graph, options);
  // Serves twice: it gives the name of the box at the other end of a line, and its keys are the
  // set of shown nodes.
  const labels = new Map(nodes.map(({ id, label }) => [id, label]));
  // Both ends must be shown. An edge to a node that was left out would make `cellOf` throw, as the
  // layout knows the shown nodes only.
  const edges = graph.edges.filter(({ from, to }) => labels.has(from) && labels.has(to));
  const layout = layoutHouseholdGraph({ nodes });
  // Comparing counts is enough, because `shownNodes` only filters the graph's nodes. Listing every
  // column therefore still gives the whole household, while a person in focus never does, even if
  // no node drops out.
  const isWhole = focusPersonId === '' && nodes.length === graph.nodes.length;
  return {
    nodes: nodes.map((node) => nodeView(node, { edges, labels, layout, hideAmounts })),
    edges: edges.map((edge) => edgeView(edge, layout)),
    columns: layout.columns.map(({ id, label }, col) => ({ id, label, x: columnX(col) })),
    ...mapSize(layout),
    totals: hideAmounts
      ? null
      : totalsTexts(isWhole ? graph.totals : enteredTotalsOfNodes(graph, new Set(labels.keys()))),
    scope: isWhole ? 'household' : 'shown',
    amountsHidden: hideAmounts,
  };
}

/**
 * Keeps the graph's order. A node must pass both the column filter and the focus filter.
 */
function shownNodes(
  graph: HouseholdGraph,
  { focusPersonId = '', visibleColumns }: MapOptions,
): readonly HouseholdMapNode[] {
  // Null means that nobody is in focus and lets every node pass. It is not the same as an empty
  // set, which would hide them all.
  const inFocus =
    focusPersonId === '' ? null : connectedNodeIds(graph, personNodeId(focusPersonId));
  return graph.nodes.filter(({ id, kind }) => {
    const column = KIND_TO_COLUMN[kind];
    // The column of the people cannot be switched off here, but the focus can still remove a
    // person from it. Without `visibleColumns` every column passes; with an empty list only people
    // do.
    const isInColumns = column === 'people' || (visibleColumns?.includes(column) ?? true);
    return isInColumns && (inFocus?.has(id) ?? true);
  });
}

/**
 * What a box needs to know beyond its own node. `edges` and `labels` must come from the same
 * filtered nodes as `layout`.
 */
interface Surroundings {
  readonly edges: readonly HouseholdMapEdge[];
  readonly labels: ReadonlyMap<string, string>;
  readonly layout: MapLayout;
  readonly hideAmounts: boolean;
}

function nodeView(
  node: HouseholdMapNode,
  { edges, labels, layout, hideAmounts }: Surroundings,
): MapNodeView {
  const { id, kind, label, completeness, notes, editSurface } = node;
  const cell = cellOf(id, layout);
  // Null for a hidden amount as well as for none. `boxName` also gets the node itself, so it can
  // say "amount hidden" in the first case and nothing in the second.
  const shownAmount = hideAmounts ? null : amountText(node);
  return {
    id,
    kind,
    label,
    typeLabel: subtypeLabel(node),
    amountText: shownAmount,
    hasAmount: node.amount !== null,
    completenessState: completeness.state,
    missing: completeness.missing,
    notes,
    relations: edges
      .filter(({ from, to }) => from === id || to === id)
      .map((edge) =>
        relationText(edge, id, labels.get(edge.from === id ? edge.to : edge.from) ?? ''),
      ),
    to: EDIT_SURFACE_ROUTES[editSurface],
    ariaLabel: boxName(node, shownAmount),
    ...nodeXY(cell),
    w: NODE_W,
    h: NODE_H,
    ...cell,
  };
}

/** The page for each `EditSurface`, within a plan's address. */
export const EDIT_SURFACE_ROUTES: Readonly<Record<EditSurface, string>> = {
  household: 'household',
  socialSecurity: 'social-security',
  income: 'income',
  accounts: 'accounts',
  insurance: 'insurance',
  incomeFloor: 'income-floor',
};

/**
 * Expects both ends to be in the layout, which holds for the edges that `buildMapViewModel` has
 * filtered.
 */
function edgeView(edge: HouseholdMapEdge, layout: MapLayout): MapEdgeView {
  const { id, kind, from, to } = edge;
  const start = nodeXY(cellOf(from, layout));
  const end = nodeXY(cellOf(to, layout));
  return {
    id,
    kind,
    from,
    to,
    label: edgeNote(edge),
    path: edgePath(start, end),
    labelX: (start.x + end.x + NODE_W) / 2,
    labelY: (start.y + end.y + NODE_H) / 2,
  };
}

/**
 * Throws instead of falling back to a default cell, so that a mismatch between nodes, edges and
 * layout shows up at once and not as a box in the wrong place.
 */
function cellOf(nodeId: string, { positions }: MapLayout): MapCell {
  const cell = positions.get(nodeId);
  if (!cell) throw new Error(`node "${nodeId}" has no place on the map that shows it`);
  return cell;
}

function totalsTexts({ assets, liabilities, netWorth }: HouseholdGraph['totals']): MapTotals {
  return {
    assetsText: fmtMoney(assets),
    liabilitiesText: fmtMoney(liabilities),
    netWorthText: fmtMoney(netWorth),
  };
}

interface StaticMapOptions {
  readonly hideAmounts?: boolean;
  /** The width of the room for the drawing. A smaller drawing is not enlarged. */
  readonly fitWidthPx?: number | undefined;
  readonly fitHeightPx?: number | undefined;
}

/** The map of a whole household, for places where it cannot be clicked. */
export function buildStaticMapModel(
  plan: Plan,
  { hideAmounts = false, fitWidthPx, fitHeightPx }: StaticMapOptions = {},
) {
  // The model keeps its unscaled coordinates. Whoever draws it must apply `scale`, while the
  // returned width and height already include it.
  const vm = buildMapViewModel(buildHouseholdGraph(plan), { hideAmounts });
  const scale = scaleToFit(vm, fitWidthPx, fitHeightPx);
  return { vm, scale, width: vm.width * scale, height: vm.height * scale };
}

/**
 * The defaults also apply when a caller passes undefined, as `buildStaticMapModel` does, so a side
 * without a limit has no effect.
 */
export function scaleToFit(
  { width, height }: Pick<MapViewModel, 'width' | 'height'>,
  fitWidth = Number.POSITIVE_INFINITY,
  fitHeight = Number.POSITIVE_INFINITY,
): number {
  // The 1 prevents enlarging. A drawing of 800 by 400 in a room of 1600 by 200 gives min(1, 2,
  // 0.5) = 0.5.
  return Math.min(1, fitWidth / width, fitHeight / height);
}
