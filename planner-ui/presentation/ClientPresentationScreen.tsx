import { useEffect, useState } from 'react';
import type {
  ClientPresentationApi,
  ClientPresentationState,
} from '#window-bridge/presentationApi.ts';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';
import { Card } from '../kit/Card.tsx';
import { type Column, DataTable } from '../kit/DataTable.tsx';
import { followStoredTheme } from '../shell/theme.ts';
import styles from './ClientPresentationScreen.module.css';
import { HouseholdMapSection } from './HouseholdMapSection.tsx';
import { PairGrid } from './PairGrid.tsx';

type Presentation = Pick<ClientPresentationApi, 'onState' | 'ready'>;

/** What a client sees on the second display: what the adviser shows, or nothing. */
export function ClientPresentationScreen({
  presentation,
}: {
  readonly presentation: Presentation;
}) {
  const state = useLatestState(presentation);
  useEffect(followStoredTheme, []);
  const fontScale = state?.fontScale ?? 100;
  useEffect(() => {
    document.documentElement.style.setProperty('--text-scale', `${fontScale / 100}`);
  }, [fontScale]);
  return state?.kind === 'content' ? <ClientView payload={state.payload} /> : <PrivacyScreen />;
}

/** States may overtake one another; only one that is newer than the last is taken. */
function useLatestState({ onState, ready }: Presentation): ClientPresentationState | null {
  const [latest, setLatest] = useState<ClientPresentationState | null>(null);
  useEffect(() => {
    const stop = onState((state) =>
      setLatest((last) => (state.sequence > (last?.sequence ?? 0) ? state : last)),
    );
    ready();
    return stop;
  }, [onState, ready]);
  return latest;
}

function PrivacyScreen() {
  return (
    <main className={styles['privacy']} aria-label="Presentation privacy screen">
      Corvanta
    </main>
  );
}

function ClientView({ payload }: { readonly payload: ClientPresentationPayload }) {
  return (
    <main className={styles['view']}>
      <header>
        <p>{payload.householdName}</p>
        <h1>{payload.scenarioLabel}</h1>
        <p>{payload.scenarioDescription}</p>
        <p className={styles['freshness']}>{payload.freshness}</p>
      </header>
      <Card title="Household overview">
        <PairGrid rows={payload.householdFacts} />
      </Card>
      {payload.householdMap && <HouseholdMapSection map={payload.householdMap} />}
      <Card title="Plan comparison">
        <PairGrid rows={payload.headline} />
      </Card>
      <div className={styles['sideBySide']}>
        <Card title="Sustainable spending">
          <PairGrid rows={payload.capacity} />
        </Card>
        <Card title="Monte Carlo success">
          <PairGrid rows={payload.risk} />
        </Card>
      </div>
      <Card title="Income milestones">
        <DataTable
          label="Income milestones"
          columns={MILESTONE_COLUMNS}
          rows={payload.timeline}
          rowKey={(_row, index) => index}
        />
      </Card>
    </main>
  );
}

const MILESTONE_COLUMNS: readonly Column<ClientPresentationPayload['timeline'][number]>[] = [
  { title: 'Year', cell: ({ year }) => year },
  { title: 'Baseline income', cell: ({ baselineIncome }) => baselineIncome },
  { title: 'Proposal income', cell: ({ proposalIncome }) => proposalIncome },
  { title: 'Change', cell: ({ incomeChange }) => incomeChange },
  { title: 'Proposal spending', cell: ({ proposalSpending }) => proposalSpending },
  { title: 'Proposal tax', cell: ({ proposalTax }) => proposalTax },
];
