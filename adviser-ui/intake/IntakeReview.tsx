import { useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientNameOf, useClients } from '../library/useClients.ts';
import { CandidateTable } from './CandidateTable.tsx';
import { DocumentPage } from './DocumentPage.tsx';
import { blankRequiredRows } from './firmTemplateChecklist.ts';
import { IntakeApproval } from './IntakeApproval.tsx';
import { IntakeGlance } from './IntakeGlance.tsx';
import { IntakeRemarks } from './IntakeRemarks.tsx';
import { intakeChecklist } from './intakeChecklist.ts';
import { readIntakeDraft } from './intakeDraft.ts';
import { glanceEntries, isPage, noteKey } from './intakeGlance.ts';
import { goIntoRow } from './rowVerbs.ts';
import { useFirmIntakeTemplates } from './useFirmIntakeTemplates.ts';
import type { OpenIntake } from './useIntakeSession.ts';

interface IntakeReviewProps {
  readonly session: IntakeSession;
  readonly intake: OpenIntake;
  readonly desktop: DesktopApi;
}

/**
 * The page of one intake: at the left an overview of its entries, at the right the entries in full.
 */
export function IntakeReview({ session, intake, desktop }: IntakeReviewProps) {
  const { candidates, notes, draftPlanJson } = session;
  const clientName = clientNameOf(useClients(desktop.library, intake.tell), session.clientId);
  const templates = useFirmIntakeTemplates(desktop.library);
  const draft = useMemo(() => readIntakeDraft(draftPlanJson), [draftPlanJson]);
  const checklist = useMemo(
    () => intakeChecklist(session, templates, draft.plan),
    [session, templates, draft],
  );
  const missing = checklist?.state === 'ok' ? blankRequiredRows(checklist.rows) : [];
  const entries = glanceEntries(session, missing);
  const [openKey, setOpenKey] = useState(
    () => (entries.find(({ isSettled }) => !isSettled) ?? entries[0])?.key ?? null,
  );
  const openPage = notes.find((note, place) => isPage(note) && noteKey(place) === openKey);
  return (
    <Workbench left="names">
      <IntakeGlance
        session={session}
        intake={intake}
        clientName={clientName}
        entries={entries}
        openKey={openKey}
        onOpen={(key) => {
          // Opening a row changes its height, so it is rendered before it is scrolled into view.
          flushSync(() => setOpenKey(key));
          showInCard(key);
        }}
        onEnter={goInto}
      />
      <Pane
        label="Intake"
        isCard
        foot={
          <IntakeApproval
            session={session}
            intake={intake}
            draft={draft}
            clientName={clientName}
            desktop={desktop}
            onAcceptedAll={goInto}
          />
        }
      >
        {openPage && <DocumentPage page={openPage} id={openKey ?? ''} />}
        {!openPage && candidates.length > 0 && (
          <CandidateTable session={session} intake={intake} openKey={openKey} onOpen={setOpenKey} />
        )}
        <IntakeRemarks session={session} intake={intake} checklist={checklist} />
      </Pane>
    </Workbench>
  );
}

/**
 * Scrolls to an entry of the intake: to the beginning of a text, but to a table row only if a part
 * of the row is out of sight.
 */
function showInCard(key: string): void {
  const shown = document.getElementById(key);
  shown?.scrollIntoView({ block: shown.matches('tr') ? 'nearest' : 'start' });
}

/**
 * Moves the focus to an entry of the intake: to the buttons of a table row, or to a text as a
 * whole.
 */
function goInto(key: string): void {
  const shown = document.getElementById(key);
  if (shown?.matches('tr')) goIntoRow(shown);
  else shown?.focus();
}
