/*
 * Shows one annual review in three panes: the names of its checks, a card for each check, and the
 * details. useAnnualReview gives the record together with the details and notes being edited, and
 * the cards and the details pane receive that same object. Notices are told through the lists
 * object from the route and appear in the foot of the middle pane. Finalizing goes through three
 * gates in order: no unsaved drafts, a record that may be finalized, and a confirmation.
 */
import { type MouseEvent, type ReactNode, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { AnnualReview } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import {
  canFinalizeAnnualReview,
  unsettledChecks,
} from '#archive-parser/records/monitoring/annualReviewCompletion.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { PickList } from '#planner-ui/kit/PickList.tsx';
import { PickName } from '#planner-ui/kit/PickName.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientAddress } from '../library/clientAddress.ts';
import { shortDay } from '../monitoring/shortDay.ts';
import styles from './AnnualReview.module.css';
import { AnnualReviewCheckCard, checkElementId } from './AnnualReviewCheckCard.tsx';
import { AnnualReviewDetails } from './AnnualReviewDetails.tsx';
import { choiceOf, SHORT_OUTCOME_LABELS, unsettledText } from './annualReviewTexts.ts';
import { FinalizedPill } from './FinalizedPill.tsx';
import { hasDirtyDrafts, useAnnualReview } from './useAnnualReview.ts';
import { type AnnualReviewLists, clientNameOf } from './useAnnualReviewLists.ts';

interface AnnualReviewSheetProps {
  readonly reviewId: string;
  readonly desktop: DesktopApi;
  /**
   * Supplies client names for the heading and carries the notice that this sheet shows and
   * dismisses.
   */
  readonly lists: AnnualReviewLists;
}

/** One review: its checks with the findings of the scan, and what is left to do. */
export function AnnualReviewSheet({ reviewId, desktop, lists }: AnnualReviewSheetProps) {
  const review = useAnnualReview(reviewId, desktop.annualReviews, lists);
  // isReadOnly decides whether the discard button is offered. The Finalize button depends on
  // record.finalizedAtIso instead, which swaps it for the pill.
  const { record, details, notes, isReadOnly } = review;
  const navigate = useNavigate();
  // The questions asked by confirm appear through the dialogs element, so it has to stay rendered
  // at the end of the Workbench.
  const { confirm, dialogs } = useDialogs();
  // Built before the early return because both layouts show it. A notice is therefore visible even
  // when there is no record to show.
  const notice = <NoticeBar notice={lists.notice} onDismiss={() => lists.tell(null)} />;
  // All hooks of this component stand above this return, since React needs the same hooks in the
  // same order on each render. The empty panes keep the three-part layout in place.
  if (!record || !details) {
    return (
      <Workbench left="names">
        <Pane label="Checks" head={<Heading title="Annual review" />}>
          {null}
        </Pane>
        <Pane label="Review" isCard foot={<PaneFoot>{notice}</PaneFoot>}>
          {null}
        </Pane>
        <Pane label="Details">{null}</Pane>
      </Workbench>
    );
  }

  const discard = async () => {
    const isSure = await confirm({
      title: 'Discard this draft?',
      body: 'Its outcomes and notes go with it, and cannot be brought back.',
      confirmLabel: 'Discard',
      danger: true,
    });
    // Leaving for the list is passed on as a callback, so a declined question changes nothing and
    // stays on the sheet.
    if (isSure) await review.discard(() => navigate('/annual-review'));
  };
  const finalize = async ({ currentTarget }: MouseEvent<HTMLButtonElement>) => {
    // Checked first because the next test sees only the record. Edits that are still in details or
    // notes would not be counted there, nor be part of what is sealed.
    if (hasDirtyDrafts(record, details, notes)) return lists.tell('Save your changes first');
    // Stops before the question is asked, so nobody confirms a step that the record does not allow
    // yet.
    if (!canFinalizeAnnualReview(record)) {
      return lists.tell(
        'Complete all checks and accept exceptions for unavailable or not-evaluable required detector checks first.',
      );
    }
    // Looked up before the first await, while the button is still in the page. Once the button has
    // been removed, its card could not be reached from it.
    const card = currentTarget.closest<HTMLElement>('[data-card="true"]');
    const isSure = await confirm({
      title: 'Finalize this review?',
      body: 'It is sealed with the findings of its scan as they stand now, and can never be changed again.',
      confirmLabel: 'Finalize',
    });
    // The card takes the focus, because the button disappears once the review is finalized.
    if (isSure) await review.finalize(() => card?.focus());
  };
  // Checks and name come from the snapshot inside the record, not from the current templates, so
  // later edits to a template do not alter what is shown here.
  const { checks, name } = record.templateSnapshot;
  // One result feeds three places: the count in the foot, the marks in the list of names and the
  // status text beside Finalize. With 5 checks of which 2 are unsettled, the foot says "3 of 5
  // checks done".
  const unsettled = unsettledChecks(record);
  const { sessionCompletedAtIso } = record.sourceCapture;
  return (
    <Workbench left="names">
      <Pane
        label="Checks"
        head={
          <Heading
            title={
              <Link to={clientAddress(record.clientId)}>
                {clientNameOf(lists, record.clientId)}
              </Link>
            }
          >
            {name}, scan of {shortDay(sessionCompletedAtIso)}
          </Heading>
        }
        foot={
          <>
            <span>
              {checks.length - unsettled.length} of {checks.length} checks done
            </span>
            {!isReadOnly && (
              <Button kind="quiet" onClick={discard}>
                Discard draft
              </Button>
            )}
          </>
        }
      >
        <CheckNames record={record} unsettled={unsettled.map(({ check }) => check.id)} />
      </Pane>
      <Pane
        label="Review"
        isCard
        foot={
          <PaneFoot>
            {notice}
            {record.finalizedAtIso ? (
              <FootLine
                says={
                  <>
                    <FinalizedPill atIso={record.finalizedAtIso} />
                    {record.finalizedBy && ` by ${record.finalizedBy}`}
                  </>
                }
              />
            ) : (
              <FootLine says={<span role="status">{unsettledText(unsettled)}</span>}>
                <Button kind="main" onClick={finalize}>
                  Finalize…
                </Button>
              </FootLine>
            )}
          </PaneFoot>
        }
      >
        {checks.map((check) => (
          <AnnualReviewCheckCard key={check.id} check={check} record={record} review={review} />
        ))}
      </Pane>
      <AnnualReviewDetails record={record} details={details} review={review} />
      {dialogs}
    </Workbench>
  );
}

interface HeadingProps {
  readonly title: ReactNode;
  readonly children?: ReactNode;
}

function Heading({ title, children }: HeadingProps) {
  return (
    <div className={styles['heading']}>
      <Link to="/annual-review">Annual reviews</Link>
      <h1>{title}</h1>
      <p>{children}</p>
    </div>
  );
}

interface CheckNamesProps {
  readonly record: AnnualReview;
  /**
   * Ids of the checks, not the checks themselves. A name whose id is among them gets the waiting
   * look.
   */
  readonly unsettled: readonly string[];
}

/** Lists the checks with their outcomes. Choosing a check scrolls to it. */
function CheckNames({ record, unsettled }: CheckNamesProps) {
  const { checks } = record.templateSnapshot;
  // The first check starts as the open one, or null if the template has no checks. useState reads
  // this value on the first render only, which suffices because the sheet is rebuilt for another
  // review.
  const [open, setOpen] = useState(checks[0]?.id ?? null);
  return (
    <PickList
      label="Checks"
      items={checks}
      itemKey={({ id }) => id}
      openKey={open}
      onOpen={({ id }) => {
        setOpen(id);
        // The id comes from the module of the card, so both sides build it alike. If no element
        // bears it, nothing scrolls and the choice is still marked.
        document.getElementById(checkElementId(id))?.scrollIntoView({ block: 'start' });
      }}
    >
      {({ id, label }) => {
        // A check without an entry in checkOutcomes gets an empty state text beside its label;
        // otherwise the outcome is turned into a choice and that into its short label.
        const entry = record.checkOutcomes.find(({ checkId }) => checkId === id);
        return (
          <PickName
            state={entry ? SHORT_OUTCOME_LABELS[choiceOf(entry.outcome)] : ''}
            look={unsettled.includes(id) ? 'waiting' : undefined}
          >
            {label}
          </PickName>
        );
      }}
    </PickList>
  );
}
