/*
 * Flattens a year's statement into table rows of one common shape and sorts them. Each type of
 * line has its own row builder, which starts from a row of empty values and overrides what applies
 * to it. Metadata rows are built last, because they quote the labels of the lines they describe.
 * The functions that name uses and transfers are exported so that the chart views can show the
 * same names as the table.
 */
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  MetadataLine,
  SourceLine,
  TransferLine,
  UseLine,
} from '#engine/projection/cashFlow/cashFlowLines.ts';
import type { AnnualCashFlowStatement } from '#engine/projection/cashFlow/statement.ts';
import {
  endpointNodeId,
  type PlanIndex,
  type ResolvedLineLabel,
  resolveEndpoint,
  resolveLineLabel,
} from './cashFlowLineLabels.ts';
import {
  positionIn,
  SOURCE_KIND_LABEL,
  SOURCE_KIND_ORDER,
  TRANSFER_KIND_LABEL,
  TRANSFER_KIND_ORDER,
  USE_KIND_LABEL,
  USE_KIND_ORDER,
} from './yearCashFlowKinds.ts';
import type { YearCashFlowTableRow } from './yearCashFlowTypes.ts';

/** Returns a row for every line of the statement, even if no chart draws the line. */
export function buildTable(
  index: PlanIndex,
  { sourceLines, useLines, transferLines, taxCharacterMetadata }: AnnualCashFlowStatement,
): readonly YearCashFlowTableRow[] {
  const rows = [
    ...sourceLines.map((line) => sourceTableRow(index, line)),
    ...useLines.map((line) => fundedUseTableRow(index, line)),
    ...transferLines.map((line) => transferTableRow(index, line)),
  ];
  // Metadata can refer to a source, use or transfer line, so the labels of all three must exist
  // before the metadata rows are built.
  const labels = new Map(rows.map(({ id, label }) => [id, label]));
  const metadata = taxCharacterMetadata.map((line) => metadataTableRow(index, line, labels));
  return [...rows, ...metadata].sort(compareTableRows);
}

type CommonPart = Pick<
  YearCashFlowTableRow,
  | 'label'
  | 'entityLabels'
  | 'unresolved'
  | 'requestedPlanDollars'
  | 'fundedPlanDollars'
  | 'unfundedPlanDollars'
  | 'debitPlanDollars'
  | 'creditPlanDollars'
  | 'penaltyClass'
  | 'taxCharacter'
  | 'lineageNotes'
>;

/**
 * Null means that a figure does not apply, which is not the same as zero. `place` relies on this:
 * it takes a non-null `requestedPlanDollars` as the sign of a use, so only use rows may set it.
 * Builders must spread this part first, or it would overwrite their own values.
 */
function rowOf({ label, entityLabels, unresolved }: ResolvedLineLabel): CommonPart {
  return {
    label,
    entityLabels,
    unresolved,
    requestedPlanDollars: null,
    fundedPlanDollars: null,
    unfundedPlanDollars: null,
    debitPlanDollars: null,
    creditPlanDollars: null,
    penaltyClass: null,
    taxCharacter: [],
    lineageNotes: [],
  };
}

const HOUSEHOLD_CASH = { ref: 'householdCash', label: 'Household cash' } as const;

function sourceTableRow(index: PlanIndex, line: SourceLine): YearCashFlowTableRow {
  const resolved = resolveLineLabel(index, line.identities, SOURCE_KIND_LABEL[line.kind]);
  // Only a deposit after the solve can name a destination of its own. Without one, the row points
  // to household cash like any other source.
  const destination = line.role === 'postSolveDeposit' ? line.postSolveDestination : undefined;
  return {
    ...rowOf(resolved),
    id: line.id,
    view: line.role === 'postSolveDeposit' ? 'postSolve' : 'cashFlow',
    kind: line.kind,
    sourceRef: resolved.sourceRef,
    sourceLabel: resolved.label,
    targetRef: destination ? endpointNodeId(destination) : HOUSEHOLD_CASH.ref,
    targetLabel: destination ? resolveEndpoint(index, destination).label : HOUSEHOLD_CASH.label,
    amountPlanDollars: line.amountPlanDollars,
    taxCharacter: line.taxCharacter ?? [],
  };
}

/**
 * The row's amount is what was paid, not what was asked for: a use of 100 with 70 funded has the
 * amount 70 and shows 100 and 30 in its other columns. A use without identities gets a target made
 * from its kind.
 */
function fundedUseTableRow(index: PlanIndex, line: UseLine): YearCashFlowTableRow {
  const resolved = resolveUseLabel(index, line);
  return {
    ...rowOf(resolved),
    id: line.id,
    view: 'cashFlow',
    kind: line.kind,
    sourceRef: HOUSEHOLD_CASH.ref,
    sourceLabel: HOUSEHOLD_CASH.label,
    targetRef: line.identities.length === 0 ? `use:${line.kind}` : resolved.sourceRef,
    targetLabel: resolved.label,
    amountPlanDollars: line.fundedPlanDollars,
    requestedPlanDollars: line.requestedPlanDollars,
    fundedPlanDollars: line.fundedPlanDollars,
    unfundedPlanDollars: line.unfundedPlanDollars,
    penaltyClass: line.penaltyClass ?? null,
  };
}

/**
 * Names a use of money. A penalty is named as such, because the name of its account alone would read
 * like money that is paid into the account.
 */
export function resolveUseLabel(
  index: PlanIndex,
  { kind, identities }: UseLine,
): ResolvedLineLabel {
  const kindLabel = USE_KIND_LABEL[kind];
  const resolved = resolveLineLabel(index, identities, kindLabel);
  return kind === 'earlyWithdrawalPenalty' && identities.length > 0
    ? { ...resolved, label: `${kindLabel} · ${resolved.label}` }
    : resolved;
}

/**
 * The row's amount is the debit, and the credit is kept beside it. The row counts as unresolved if
 * the line itself or either end is unresolved. If the line has no identities, its two ends serve
 * as the entity labels.
 */
function transferTableRow(index: PlanIndex, line: TransferLine): YearCashFlowTableRow {
  const resolved = resolveLineLabel(index, line.identities, TRANSFER_KIND_LABEL[line.kind]);
  const source = resolveEndpoint(index, line.source);
  const destination = resolveEndpoint(index, line.destination);
  return {
    ...rowOf(resolved),
    id: line.id,
    view: 'transfers',
    kind: line.kind,
    label: transferLabel(index, line),
    entityLabels:
      line.identities.length > 0 ? resolved.entityLabels : [source.label, destination.label],
    sourceRef: endpointNodeId(line.source),
    sourceLabel: source.label,
    targetRef: endpointNodeId(line.destination),
    targetLabel: destination.label,
    amountPlanDollars: line.debitPlanDollars,
    debitPlanDollars: line.debitPlanDollars,
    creditPlanDollars: line.creditPlanDollars,
    taxCharacter: line.taxCharacter ?? [],
    lineageNotes: line.lineage ?? [],
    unresolved: resolved.unresolved || source.unresolved || destination.unresolved,
  };
}

/** Names a transfer after what it is about, or otherwise after its source and destination. */
export function transferLabel(index: PlanIndex, line: TransferLine): string {
  const kindLabel = TRANSFER_KIND_LABEL[line.kind];
  const { label } = resolveLineLabel(index, line.identities, kindLabel);
  // A label equal to the kind's name says nothing more specific about this transfer, so its two
  // ends name it better.
  if (label !== kindLabel) return label;
  const source = resolveEndpoint(index, line.source);
  const destination = resolveEndpoint(index, line.destination);
  return `${source.label} → ${destination.label}`;
}

function metadataTableRow(
  index: PlanIndex,
  { id, identities, taxCharacter, relatedLineId }: MetadataLine,
  labels: ReadonlyMap<string, string>,
): YearCashFlowTableRow {
  const resolved = resolveLineLabel(index, identities, taxCharacter.kind);
  // An id without a known label is shown as it is, so the reference is not lost.
  const related = relatedLineId !== undefined && {
    relationship: 'characterizes',
    lineId: relatedLineId,
    lineLabel: labels.get(relatedLineId) ?? relatedLineId,
  };
  return {
    ...rowOf(resolved),
    id,
    view: 'taxCharacter',
    kind: taxCharacter.kind,
    sourceRef: resolved.sourceRef,
    sourceLabel: resolved.label,
    targetRef: '',
    targetLabel: '',
    amountPlanDollars: taxCharacter.amountPlanDollars,
    taxCharacter: [taxCharacter],
    lineageNotes: related ? [related] : [],
  };
}

/**
 * A difference of 0 passes the decision on to the next criterion: group, then kind, then id.
 */
function compareTableRows(a: YearCashFlowTableRow, b: YearCashFlowTableRow): number {
  const [groupOfA, kindOfA] = place(a);
  const [groupOfB, kindOfB] = place(b);
  return groupOfA - groupOfB || kindOfA - kindOfB || compareCodeUnits(a.id, b.id);
}

/**
 * Sources are group 0, uses 1, transfers 2, deposits after the solve 3 and tax character 4.
 * Sources and uses share the view `cashFlow`, so the requested amount tells them apart. A use that
 * requested 0 still lands in group 1, because the test is against null.
 */
function place({ view, kind, requestedPlanDollars }: YearCashFlowTableRow): [number, number] {
  if (view === 'transfers') return [2, positionIn(TRANSFER_KIND_ORDER, kind)];
  if (view === 'postSolve') return [3, positionIn(SOURCE_KIND_ORDER, kind)];
  if (view === 'taxCharacter') return [4, 0];
  if (requestedPlanDollars !== null) return [1, positionIn(USE_KIND_ORDER, kind)];
  return [0, positionIn(SOURCE_KIND_ORDER, kind)];
}
