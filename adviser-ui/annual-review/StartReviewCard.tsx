import { useEffect, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import { localCivilDate } from '#archive-parser/records/monitoring/reviewQueueDates.ts';
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { DateField } from '#planner-ui/form/DateField.tsx';
import { SearchSelectField } from '#planner-ui/form/SearchSelectField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { choicesByName } from '../library/libraryChoices.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { shortDay } from '../monitoring/shortDay.ts';
import styles from './AnnualReview.module.css';
import { REVIEW_TEMPLATES_ADDRESS } from './AnnualReviewTemplatesPanel.tsx';
import { annualReviewErrorText } from './annualReviewTexts.ts';
import type { AnnualReviewLists } from './useAnnualReviewLists.ts';

interface StartReviewCardProps {
  readonly desktop: DesktopApi;
  readonly lists: AnnualReviewLists;
}

export function StartReviewCard({ desktop, lists }: StartReviewCardProps) {
  const navigate = useNavigate();
  const [chosen, setChosen] = useState({ clientId: '', templateId: '', sessionId: '' });
  const [reviewDate, setReviewDate] = useState(() => localCivilDate(new Date()));
  const [owner, setOwner] = useState('');
  const { isBusy, change } = useRecordChanges({ tell: lists.tell, textOf: annualReviewErrorText });
  useEffect(() => {
    desktop.adviser.getState().then((state) => {
      const name = state.ok ? state.value.acting?.displayName : undefined;
      setOwner((typed) => typed || (name ?? ''));
    });
  }, [desktop]);

  const clients = (lists.clients ?? []).filter(
    ({ archived, corrupted }) => !archived && !corrupted,
  );
  const templates = lists.templates ?? [];
  const completed = (lists.sessions ?? []).filter(({ status }) => status === 'completed');
  // Finished scans of the chosen household, newest first. The first one is used unless another is
  // chosen.
  const scans = completed.filter(({ selection }) => selection.includes(chosen.clientId));
  const scan = scans.find(({ id }) => id === chosen.sessionId) ?? scans[0];
  const template = templates.find(({ id }) => id === chosen.templateId) ?? templates[0];

  const start = async () => {
    if (!template || !scan) return;
    await change(
      () =>
        desktop.annualReviews.create({
          clientId: chosen.clientId,
          templateId: template.id,
          sourceSessionId: scan.id,
          owner,
          reviewDate,
        }),
      ({ reviewId }) => navigate(`/annual-review/${reviewId}`),
    );
  };

  return (
    <Pane
      label="Start a review"
      isCard
      foot={
        <PaneFoot>
          <NoticeBar notice={lists.notice} onDismiss={() => lists.tell(null)} />
          <FootLine>
            <Button
              kind="main"
              disabled={!template || !scan || owner.trim() === '' || reviewDate === ''}
              working="Starting…"
              isWorking={isBusy}
              onClick={start}
            >
              Start review
            </Button>
          </FootLine>
        </PaneFoot>
      }
    >
      <h2 className={styles['title']}>Start a review</h2>
      {lists.templates?.length === 0 && (
        <EmptyState action={<ButtonLink to={REVIEW_TEMPLATES_ADDRESS}>Make a template</ButtonLink>}>
          A review follows a template: the checks that your firm makes once a year. There is none
          yet.
        </EmptyState>
      )}
      {lists.sessions && completed.length === 0 && (
        <EmptyState action={<ButtonLink to="/scan">Scan households</ButtonLink>}>
          A review starts from what a scan has found. No scan is finished yet.
        </EmptyState>
      )}
      {template && completed.length > 0 && (
        <>
          <SearchSelectField
            label="Client"
            placeholder="Choose a household"
            options={choicesByName(clients)}
            value={chosen.clientId}
            onCommit={(clientId) => setChosen({ ...chosen, clientId })}
          />
          <SelectField
            label="Template"
            options={templates.map(({ id, name }) => ({ value: id, label: name }))}
            value={template.id}
            onCommit={(templateId) => setChosen({ ...chosen, templateId })}
          />
          {chosen.clientId !== '' && !scan ? (
            <p>
              No finished scan has looked at this household yet. <Link to="/scan">Scan it</Link>{' '}
              first.
            </p>
          ) : (
            <SelectField
              label="Scan"
              disabled={!scan}
              placeholder="Choose a household first"
              options={scans.map((session) => ({ value: session.id, label: scanLabel(session) }))}
              value={scan?.id ?? ''}
              onCommit={(sessionId) => setChosen({ ...chosen, sessionId })}
            />
          )}
          <TextField label="Owner" value={owner} onCommit={setOwner} />
          <DateField label="Review date" value={reviewDate} onCommit={setReviewDate} />
        </>
      )}
    </Pane>
  );
}

const scanLabel = ({ completedAtIso, createdAtIso, selection }: ScanSession) =>
  `${shortDay(completedAtIso ?? createdAtIso)}, ${countOf(selection.length, 'household')}`;
