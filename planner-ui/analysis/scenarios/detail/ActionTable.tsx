import type {
  ScenarioActionAllocation,
  ScenarioActionComparisonRow,
  ScenarioActionRow,
  ScenarioActionScheduleDiagnostic,
} from '#engine/compare/actionRows.ts';
import { fmtMoneyCents } from '#report-model/moneyFormats.ts';
import { DataTable } from '../../../kit/DataTable.tsx';
import { Fold } from '../../../kit/Fold.tsx';
import styles from './ActionTable.module.css';

interface ActionTableProps {
  readonly rows: readonly ScenarioActionComparisonRow[];
}

/** One planned action as one of the two plans carries it out. */
interface ActionSide {
  readonly actionId: string;
  readonly scenario: 'Baseline' | 'Proposal';
  readonly action: ScenarioActionRow | null;
  readonly diagnostics: readonly ScenarioActionScheduleDiagnostic[];
}

/** Shows to the cent how both plans carry out their recorded conversions, gifts and withdrawals. */
export function ScenarioActionComparisonTable({ rows }: ActionTableProps) {
  return (
    <Fold title={`Retirement action execution (${rows.length} actions)`}>
      {rows.length === 0 ? (
        <p>Neither scenario published identity-bearing retirement actions.</p>
      ) : (
        <>
          <p>
            Exact execution evidence from the canonical scenario ledger. IDs are shown so each
            action, person, source, destination, and charity designation can be traced without
            inferring identity.
          </p>
          <DataTable
            dense
            label="Identity-bearing retirement actions (exact dollars and cents)"
            regionLabel="Retirement action execution"
            columns={COLUMNS}
            rows={rows.flatMap(sidesOf)}
            rowKey={({ actionId, scenario }) => `${scenario} ${actionId}`}
          />
        </>
      )}
    </Fold>
  );
}

const sidesOf = (row: ScenarioActionComparisonRow): ActionSide[] => [
  {
    actionId: row.actionId,
    scenario: 'Baseline',
    action: row.baseline,
    diagnostics: row.baselineScheduleDiagnostics,
  },
  {
    actionId: row.actionId,
    scenario: 'Proposal',
    action: row.proposal,
    diagnostics: row.proposalScheduleDiagnostics,
  },
];

const COLUMNS = [
  { title: 'Action ID', isText: true, cell: ({ actionId }: ActionSide) => <code>{actionId}</code> },
  { title: 'Scenario', isText: true, cell: ({ scenario }: ActionSide) => scenario },
  { title: 'Year', cell: ({ action }: ActionSide) => action?.year },
  {
    title: 'Kind',
    isText: true,
    cell: ({ action, scenario }: ActionSide) =>
      action ? <code>{action.kind}</code> : `Not present in ${scenario.toLowerCase()}`,
  },
  { title: 'Identity', isText: true, cell: ofAction(identity) },
  { title: 'Source allocations', isText: true, cell: ofAction(sourceAllocations) },
  { title: 'Amounts', isText: true, cell: ofAction(amounts) },
  {
    title: 'Status',
    isText: true,
    cell: ofAction(({ readiness, outcome }) => [readiness, outcome]),
  },
  { title: 'Reasons', isText: true, cell: ofAction(reasons) },
  {
    title: 'Schedule diagnostics',
    isText: true,
    cell: ({ diagnostics }: ActionSide) => <Lines texts={diagnostics.map(diagnosticText)} />,
  },
];

/** The cell stays empty if the plan does not have the action. */
function ofAction(linesOf: (action: ScenarioActionRow) => readonly string[]) {
  return ({ action }: ActionSide) => action && <Lines texts={linesOf(action)} />;
}

function Lines({ texts }: { readonly texts: readonly string[] }) {
  if (texts.length === 0) return '—';
  return (
    <ul className={styles['lines']}>
      {texts.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  );
}

function identity(action: ScenarioActionRow): string[] {
  return [
    `Person ID ${action.personId ?? '—'}`,
    `Destination account ID ${action.destinationAccountId ?? '—'}`,
    `Charity designation ID ${action.charityDesignationId ?? '—'}`,
  ];
}

function sourceAllocations(action: ScenarioActionRow): string[] {
  return action.sourceAllocations.map(
    (allocation) =>
      `${allocation.sourceAccountId} · allocation ${allocation.allocationId} · ${allocation.resolution}. ${amounts(allocation).join('; ')}`,
  );
}

function amounts(moved: ScenarioActionRow | ScenarioActionAllocation): string[] {
  return [
    `Requested ${fmtMoneyFromCents(moved.requestedAmountCents)}`,
    `Executed ${fmtMoneyFromCents(moved.executedAmountCents)}`,
    `Unexecuted ${fmtMoneyFromCents(moved.unexecutedAmountCents)}`,
  ];
}

const fmtMoneyFromCents = (cents: number): string => fmtMoneyCents(cents / 100);

function reasons(action: ScenarioActionRow): string[] {
  return action.reasons.map(({ code, message, personId, accountId, allocationId }) =>
    [
      `${code}: ${message}`,
      personId && `Person ID ${personId}.`,
      accountId && `Account ID ${accountId}.`,
      allocationId && `Allocation ID ${allocationId}.`,
    ]
      .filter(Boolean)
      .join(' '),
  );
}

function diagnosticText({
  reason,
  scheduledDate,
  executionSequence,
  collidingActionIds,
}: ScenarioActionScheduleDiagnostic): string {
  const message = reason.message.replace(/[.!?]+$/, '');
  return `${reason.code}: ${message}. Scheduled date ${scheduledDate ?? '—'}, sequence ${executionSequence}; colliding action IDs ${collidingActionIds.join(', ')}.`;
}
