import { type MouseEvent, useMemo } from 'react';
import {
  compareScenarios,
  type ScenarioDiffEntry,
  type ScenarioOverviewRow,
} from '#engine/compare/scenarioOverview.ts';
import type { Plan } from '#engine/model/plan.ts';
import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { usePlan } from '../../form/planContext.ts';
import { Bar } from '../../kit/Bar.tsx';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { type Column, DataTable } from '../../kit/DataTable.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { Toned } from '../../kit/Toned.tsx';
import { TypeChip } from '../../kit/TypeChip.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { scenarioOverviewError } from './detail/comparisonErrors.ts';
import { fieldName } from './fieldName.ts';
import styles from './OverviewCard.module.css';
import { SCENARIO_CHANGES_NOTHING } from './scenarioComparison.ts';
import { withDistinctNames } from './scenarioNames.ts';

interface OverviewCardProps {
  readonly plan: Plan;
  readonly startYear: number;
  readonly selectedId: string | null;
  readonly onSelect: (scenarioId: string) => void;
}

/** Lists the plan and its scenarios, with a row for each. */
export function OverviewCard({ plan, startYear, selectedId, onSelect }: OverviewCardProps) {
  const overview = useMemo(() => overviewOf(plan, startYear), [plan, startYear]);
  return (
    <Card
      title="Side-by-side"
      hint={plan.scenarios.length > 0 && 'Amounts are in each year’s own dollars.'}
    >
      {plan.scenarios.length === 0 ? (
        <EmptyState>
          No scenarios yet. Add one above. “{TRUSTEES_DEFAULT_SS_HAIRCUT.cutPct}% SS cut” and
          “retire 2 years earlier” are classics.
        </EmptyState>
      ) : 'error' in overview ? (
        <Notice kind="bad">{overview.error}</Notice>
      ) : (
        <OverviewTable rows={overview.rows} selectedId={selectedId} onSelect={onSelect} />
      )}
    </Card>
  );
}

function overviewOf(plan: Plan, startYear: number) {
  try {
    const rows = compareScenarios(plan, { startYear, taxCalculatorForPlan: taxCalculatorFor });
    return { rows: withDistinctNames(rows) };
  } catch (error) {
    return { error: scenarioOverviewError(error) };
  }
}

interface OverviewTableProps extends Pick<OverviewCardProps, 'selectedId' | 'onSelect'> {
  readonly rows: readonly ScenarioOverviewRow[];
}

function OverviewTable({ rows, selectedId, onSelect }: OverviewTableProps) {
  const most = Math.max(...rows.map(({ summary }) => summary?.endingNetWorth ?? 0));
  const figure = (title: string, of: 'endingAfterTaxEstate' | 'lifetimeTaxesAndPenalties') => ({
    title,
    cell: ({ summary, changesNothing }: ScenarioOverviewRow) =>
      summary && !changesNothing ? fmtMoneyCompact(summary[of]) : '—',
  });
  const columns: readonly Column<ScenarioOverviewRow>[] = [
    {
      title: 'Compare',
      cell: ({ scenarioId, name }) =>
        scenarioId === null ? (
          'Baseline'
        ) : (
          <label className={styles['choice']}>
            <input
              type="radio"
              name="compared-scenario"
              aria-label={`Compare ${name}`}
              checked={scenarioId === selectedId}
              onChange={() => onSelect(scenarioId)}
            />
          </label>
        ),
    },
    {
      title: 'Scenario',
      isText: true,
      cell: ({ name, error, changesNothing }) => (
        <>
          <strong className={styles['name']}>{name}</strong>
          {error !== null && (
            <p>
              <Toned tone="bad">{error}</Toned>
            </p>
          )}
          {changesNothing && <p>{SCENARIO_CHANGES_NOTHING}</p>}
        </>
      ),
    },
    {
      title: 'Ending net worth',
      cell: ({ scenarioId, summary, changesNothing }) =>
        summary && !changesNothing ? (
          <Bar
            isBelow
            share={summary.endingNetWorth / most}
            tone={scenarioId === null || scenarioId === selectedId ? 'accent' : 'muted'}
          >
            {fmtMoneyCompact(summary.endingNetWorth)}
          </Bar>
        ) : (
          '—'
        ),
    },
    figure('After-tax estate', 'endingAfterTaxEstate'),
    figure('Lifetime tax plus penalties', 'lifetimeTaxesAndPenalties'),
    {
      title: 'Depletes',
      cell: ({ summary, changesNothing }) =>
        summary && !changesNothing ? (summary.depletionYear ?? 'never') : '—',
    },
    { title: 'Changed', isText: true, cell: ({ diff }) => <ChangedFields diff={diff} /> },
    {
      title: '',
      cell: ({ scenarioId, name }) =>
        scenarioId !== null && <RemoveScenario scenarioId={scenarioId} name={name} />,
    },
  ];
  return (
    <DataTable
      grow
      label="Deterministic overview (nominal dollars)"
      regionLabel="Scenario overview table"
      columns={columns}
      rows={rows}
      rowKey={({ scenarioId }) => scenarioId ?? 'plan'}
    />
  );
}

const MOST_CHIPS = 4;

function ChangedFields({ diff }: { readonly diff: readonly ScenarioDiffEntry[] }) {
  const others = diff.length - MOST_CHIPS;
  return (
    <span className={styles['changed']}>
      {diff.slice(0, MOST_CHIPS).map(({ path, baseValue, scenarioValue }) => (
        <span
          key={path}
          title={`${path}: ${JSON.stringify(baseValue)} → ${JSON.stringify(scenarioValue)}`}
        >
          <TypeChip>{fieldName(path)}</TypeChip>
        </span>
      ))}
      {others > 0 && <TypeChip>{`+${others} more`}</TypeChip>}
    </span>
  );
}

interface RemoveScenarioProps {
  readonly scenarioId: string;
  readonly name: string;
}

function RemoveScenario({ scenarioId, name }: RemoveScenarioProps) {
  const { update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const remove = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // Moves the focus to a neighboring row, because it would be lost with the removed one. If no
    // scenario is left, moves it to the form.
    const row = currentTarget.closest('tr');
    const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
    const next = neighbour?.querySelector('button') ?? document.querySelector('main select');
    if (next instanceof HTMLElement) next.focus();
    update((draft) => {
      draft.scenarios = draft.scenarios.filter(({ id }) => id !== scenarioId);
    });
  };
  return (
    <Button kind="quiet" small disabled={isReadOnly} aria-label={`Remove ${name}`} onClick={remove}>
      Remove
    </Button>
  );
}
