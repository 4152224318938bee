/*
 * Walks an adviser through capturing a record on one page, where the step follows from two values:
 * the acting adviser in the lists and the stored draft. Without an acting adviser the settings
 * panel is shown; with one and no draft, the capture form; once the capture hook hands over a
 * draft, the review takes the form's place. Submitting leaves for the record's own page, while
 * discarding clears the draft and brings the form back.
 */
import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { LivePlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import { AdviserPanel } from '../settings/AdviserPanel.tsx';
import { CaptureForm, useCapture } from './CaptureForm.tsx';
import styles from './CaptureRecordFlow.module.css';
import { CaptureReview } from './CaptureReview.tsx';
import type { RecordLists } from './useRecordLists.ts';

interface CaptureRecordFlowProps {
  readonly lists: RecordLists;
  readonly adviser: AdviserApi;
}

/** Captures a plan as a record: first a form, then a review of the stored draft. */
export function CaptureRecordFlow({ lists, adviser }: CaptureRecordFlowProps) {
  const navigate = useNavigate();
  // Null during the form step; a value switches the page to the review.
  const [draft, setDraft] = useState<LivePlanRecord | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  /** Whether the form replaces another step of this page, and so takes the focus. */
  const [isFormNext, setFormNext] = useState(false);
  // Called here and not inside the form, because the header also needs the chosen plan and the
  // busy flag, and because the hook then stays mounted while the review stands in for the form.
  const capture = useCapture(lists, setNotice, setDraft);
  return (
    <main className={styles['page']}>
      <PlanLine planId={capture.planId || null} />
      <header>
        <Link to="/records">Records</Link>
        <h1>Capture record</h1>
        <p>
          Main freezes the plan, recorded results, and the stored scenario diff. This screen sends
          only the source, predecessor, and rationale.
        </p>
        {!draft && !capture.isBusy && (
          <ButtonLink small to="/records">
            Cancel
          </ButtonLink>
        )}
      </header>
      <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
      {lists.isRead && !lists.acting && (
        <AdviserPanel
          adviser={adviser}
          onActing={() => {
            // Set along with the reread, so that the form which replaces the panel already asks
            // for the focus when it mounts.
            setFormNext(true);
            lists.readAgain();
          }}
        />
      )}
      {lists.acting && !draft && !lists.refusal && (
        <TakesFocus isWanted={isFormNext}>
          <CaptureForm lists={lists} capture={capture} />
        </TakesFocus>
      )}
      {/* Without the list of records, the new record's predecessor is unknown, so the form is not
          shown. */}
      {lists.refusal && <EmptyState>{lists.refusal}</EmptyState>}
      {lists.acting && draft && (
        <TakesFocus>
          <CaptureReview
            draft={draft}
            adviserName={lists.acting.displayName}
            tell={setNotice}
            onSubmitted={() => navigate(`/records/${draft.id}`)}
            onDiscarded={() => {
              // React batches both updates, so the form mounts with the focus already wanted.
              setFormNext(true);
              setDraft(null);
            }}
          />
        </TakesFocus>
      )}
    </main>
  );
}
