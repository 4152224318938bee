import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { MAX_BATCH_SESSIONS } from '#archive-parser/records/recordLimits.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientNameOf } from '../../library/useClients.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import { HouseholdChoice } from '../../monitoring/scan/HouseholdChoice.tsx';
import { migrationErrorNotice } from './migrationTexts.ts';

interface NewBatchCardProps {
  readonly desktop: DesktopApi;
  readonly sessions: readonly IntakeSession[];
  readonly clients: readonly LibraryClient[];
}

export function NewBatchCard({ desktop, sessions, clients }: NewBatchCardProps) {
  const navigate = useNavigate();
  const [leftOut, setLeftOut] = useState<ReadonlySet<string>>(
    () => new Set(sessions.map(({ id }) => id)),
  );
  const [notice, tell] = useState<string | null>(null);
  const { isBusy, change } = useRecordChanges({
    tell,
    textOf: (reason) => migrationErrorNotice(reason, 'create the batch'),
  });
  const chosen = sessions.map(({ id }) => id).filter((id) => !leftOut.has(id));
  const areTooMany = chosen.length > MAX_BATCH_SESSIONS;
  const create = () =>
    change(
      () => desktop.migrations.createBatch(chosen),
      ({ id }) => navigate(`/intake/migrations/${id}`),
    );
  return (
    <Pane
      label="New batch"
      isCard
      head={<h2>New batch</h2>}
      foot={
        <PaneFoot>
          <NoticeBar notice={notice} onDismiss={() => tell(null)} />
          <FootLine
            says={
              areTooMany
                ? `A batch has at most ${MAX_BATCH_SESSIONS} households.`
                : countOf(chosen.length, 'household')
            }
          >
            <Button
              kind="main"
              disabled={chosen.length === 0 || areTooMany}
              working="Creating…"
              isWorking={isBusy}
              onClick={create}
            >
              Create batch
            </Button>
          </FootLine>
        </PaneFoot>
      }
    >
      {sessions.length === 0 ? (
        <EmptyState action={<ButtonLink to="/intake">Begin an intake</ButtonLink>}>
          A batch is made of intakes that wait for a decision, one for each household. There is none
          that could join.
        </EmptyState>
      ) : (
        <HouseholdChoice
          label="Open intakes"
          households={sessions.map(({ id, clientId, sourceName }) => ({
            id,
            name: `${clientNameOf(clients, clientId)} · ${sourceName}`,
          }))}
          leftOut={leftOut}
          onChange={setLeftOut}
        />
      )}
    </Pane>
  );
}
