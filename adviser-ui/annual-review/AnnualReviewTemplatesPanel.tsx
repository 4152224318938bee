/*
 * Shows the firm's templates for annual reviews as foldable records with a button to add another.
 * useReviewTemplates owns the drafts and the calls to the API; the panel decides from its flags
 * what may be seen and done. Each record changes and saves its draft through that shared object,
 * while deletion comes back here to be confirmed first. Messages leave through onNotice.
 */
import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { MAX_ANNUAL_REVIEW_TEMPLATES } from '#archive-parser/records/recordLimits.ts';
import { useModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { RecordList } from '#planner-ui/kit/RecordList.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { DeletionQuestion } from '../firm/DeletionQuestion.tsx';
import firmPanel from '../firm/FirmPanel.module.css';
import { ReviewTemplateRecord } from './ReviewTemplateRecord.tsx';
import type { TemplateDraft } from './templateDrafts.ts';
import { useReviewTemplates } from './useReviewTemplates.ts';

/**
 * Serves as the element id, as the hash that is compared with the address, and as the path of the
 * record list.
 */
const ANCHOR = 'annual-review-templates';
/**
 * Built from the same constant, so links to this address keep matching the panel if the anchor is
 * renamed.
 */
export const REVIEW_TEMPLATES_ADDRESS = `/firm#${ANCHOR}`;

interface AnnualReviewTemplatesPanelProps {
  readonly reviews: DesktopApi['annualReviews'];
  readonly onNotice: (notice: string | null) => void;
}

/** Edits the templates for annual reviews. Each lists what the firm checks with a client. */
export function AnnualReviewTemplatesPanel({ reviews, onNotice }: AnnualReviewTemplatesPanelProps) {
  const templates = useReviewTemplates(reviews, onNotice);
  // Before the read has ended, neither records nor the empty text appear. The empty text also
  // needs a readable list, so a failed read is not taken for having no templates. Adding is
  // disabled before the read, for an unreadable list, and once MAX_ANNUAL_REVIEW_TEMPLATES drafts
  // exist.
  const { drafts, isRead, isUnreadable } = templates;
  // Shared by askToRemove, which opens the question for a draft, and DeletionQuestion, which shows
  // it.
  const removal = useModalPrompt<TemplateDraft, true>();
  const panel = useRef<HTMLDivElement>(null);
  const isWanted = useLocation().hash === `#${ANCHOR}`;
  // Waits for the read because the records appear only then. Scrolling earlier would aim at a
  // panel whose content is still to come. The effect runs again only when one of the two flags
  // changes.
  useEffect(() => {
    if (isRead && isWanted) panel.current?.scrollIntoView();
  }, [isRead, isWanted]);

  const askToRemove = async (draft: TemplateDraft) => {
    // The draft is removed only after a truthy answer. Any other answer leaves it as it is.
    if (await removal.ask(draft)) await templates.remove(draft);
  };
  return (
    <div ref={panel} id={ANCHOR} className={firmPanel['panel']} aria-busy={!isRead}>
      <Card
        title="Annual review templates"
        hint="Define the detector and manual checks used for future annual reviews. Each template needs a unique name, at least one required check, and at least one live (non-deprecated) detector check. Saved reviews embed their own template snapshot, so later edits never rewrite history."
      >
        {isUnreadable && (
          <Notice kind="bad">
            The saved annual-review templates could not be read. This is not an empty template list;
            saving is disabled so the unreadable configuration cannot be overwritten.
          </Notice>
        )}
        {isRead && !isUnreadable && drafts.length === 0 && (
          <EmptyState>No annual-review templates yet.</EmptyState>
        )}
        {isRead && (
          <RecordList path={ANCHOR} startsFolded>
            {drafts.map((draft) => (
              <ReviewTemplateRecord
                key={draft.localId}
                draft={draft}
                templates={templates}
                tell={onNotice}
                onRemove={() => askToRemove(draft)}
              />
            ))}
          </RecordList>
        )}
        <div className={firmPanel['add']}>
          <Button
            disabled={!isRead || isUnreadable || drafts.length >= MAX_ANNUAL_REVIEW_TEMPLATES}
            onClick={() => addAndFocus(templates.add)}
          >
            Add annual-review template
          </Button>
        </div>
      </Card>
      <DeletionQuestion removal={removal} title="Delete annual-review template" noun="template">
        Existing annual reviews are unchanged.
      </DeletionQuestion>
    </div>
  );
}
