import { useMemo, useState } from 'react';
import { compareStartYear, EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { ButtonLink } from '../../kit/Button.tsx';
import { Card, CardParts } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { LiveStatus } from '../../kit/LiveStatus.tsx';
import { Notice } from '../../kit/Notice.tsx';
import type { Option } from '../../kit/option.ts';
import { Signed, Toned } from '../../kit/Toned.tsx';
import { useClockYear } from '../../workspace/useClockYear.ts';
import styles from './ComparePlansPage.module.css';
import { type ComparedPlans, comparePlans } from './comparedPlans.ts';
import { SAME_PLAN_NOTICE } from './comparisonTexts.ts';
import type { HeadlineRow } from './headlineRows.ts';
import { type LoadedPlans, useLoadedPlans } from './useLoadedPlans.ts';
import { usePlanChoices } from './usePlanChoices.ts';

/** Shows two plans side by side, and says which of them does better. */
export function ComparePlansPage() {
  return (
    <>
      <nav aria-label="Back to plans">
        <ButtonLink small to="/">
          Back to plans
        </ButtonLink>
      </nav>
      <h1>Compare plans</h1>
      <p>
        Two saved plans side by side: a plan and its duplicate with one thing changed, or the same
        household from one year to the next. Examples that were opened on this device are listed
        too. Two examples run from {EXAMPLE_FIXED_YEAR}, the year they are set in. An example beside
        one of your plans runs from your plan's first year instead, and the page says so under the
        table.
      </p>
      <Choices />
    </>
  );
}

function Choices() {
  const choices = usePlanChoices();
  if (choices === null) {
    return (
      <p role="status" aria-label="Loading plans" aria-busy="true">
        …
      </p>
    );
  }
  if (choices === 'unreadable') {
    return (
      <Card title="Your plans could not be read">
        <p>
          Storage is unavailable in this browser right now, so there is nothing to compare yet.
          Reloading the page tries again.
        </p>
      </Card>
    );
  }
  if (choices.length < 2) {
    return (
      <Card title="Two plans are needed">
        <EmptyState action={<ButtonLink to="/examples">Look at an example</ButtonLink>}>
          Duplicate an existing plan or create another plan before comparing.
        </EmptyState>
      </Card>
    );
  }
  return <ComparisonCard choices={choices} />;
}

function ComparisonCard({ choices }: { readonly choices: readonly Option<string>[] }) {
  const [baselineId, setBaselineId] = useState(choices[0]?.value ?? '');
  const [proposalId, setProposalId] = useState(
    () => choices.find(({ value }) => value !== baselineId)?.value ?? '',
  );
  const { plans, notice } = useLoadedPlans(baselineId, proposalId);
  const compared = useComparison(plans);
  const isSame = plans?.baseline != null && plans.baseline.id === plans.proposal?.id;
  return (
    <>
      {notice !== null && <Notice kind="warn">{notice}</Notice>}
      <LiveStatus message={isSame ? SAME_PLAN_NOTICE : ''} />
      <Card
        title="Which plan does better?"
        answer={compared?.ok ? compared.answer : plans ? undefined : '…'}
      >
        <CardParts>
          <SelectField
            label="Plan A"
            options={choices}
            value={baselineId}
            onCommit={setBaselineId}
          />
          <SelectField
            label="Plan B"
            options={choices}
            value={proposalId}
            onCommit={setProposalId}
          />
        </CardParts>
        {plans && compared === null && <Notice kind="info">{SAME_PLAN_NOTICE}</Notice>}
        <div role="alert">
          {compared?.ok === false && <Notice kind="warn">{compared.refusal}</Notice>}
        </div>
        {plans && compared?.ok && <Comparison plans={plans} {...compared} />}
      </Card>
    </>
  );
}

/** Compares the two chosen plans. Null if one is missing, or if both are the same plan. */
function useComparison(plans: LoadedPlans | null): ComparedPlans | null {
  const clockYear = useClockYear();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the start year depends on the current year
  return useMemo(() => {
    const { baseline, proposal } = plans ?? {};
    if (!baseline || !proposal || baseline.id === proposal.id) return null;
    return comparePlans(baseline, proposal, compareStartYear(baseline, proposal, new Date()));
  }, [plans, clockYear]);
}

interface ComparisonProps extends Extract<ComparedPlans, { ok: true }> {
  readonly plans: LoadedPlans;
}

function Comparison({ plans, rows, notes }: ComparisonProps) {
  const [nameA = '', nameB = ''] = [plans.baseline, plans.proposal].map((plan) => plan?.name);
  const isSameName = nameA === nameB;
  return (
    <>
      <DataTable
        grow
        label="Plan comparison"
        columns={[
          { title: 'Metric', isText: true, cell: ({ label }) => label },
          { title: isSameName ? `${nameA} (A)` : nameA, cell: ({ baseline }) => baseline },
          { title: isSameName ? `${nameB} (B)` : nameB, cell: ({ proposal }) => proposal },
          { title: 'Plan B − Plan A', cell: Difference },
        ]}
        rows={rows}
        rowKey={({ label }) => label}
      />
      <div className={styles['notes']}>
        {notes.map((note) => (
          <p key={note}>{note}</p>
        ))}
        <p>
          Success % (deterministic) is 100% where the money lasts in steady markets, and 0% where it
          runs out. In how many varied markets it lasts stands at the top of each plan, as “Market
          success”.
        </p>
        <p>
          Plan B − Plan A: <Toned tone="good">green</Toned> means Plan B does better on that row and{' '}
          <Toned tone="bad">red</Toned> means worse. Lifetime tax reads lower as better, every other
          row higher or later as better. A dash means the pair has no difference on that row. ≥ or ≤
          means one plan never runs out, so the gap is at least or at most that many years.
        </p>
      </div>
    </>
  );
}

/** Smaller differences round to zero and stay uncolored. */
const LEAST_COLOURED = 0.5;

function Difference({ difference, delta, better }: HeadlineRow) {
  if (delta === null || Math.abs(delta) < LEAST_COLOURED) return difference;
  return (
    <Signed value={delta} better={better}>
      {difference}
    </Signed>
  );
}
