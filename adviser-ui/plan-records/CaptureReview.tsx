/*
 * Shows what the stored draft holds and lets the adviser submit it, discard it or open it.
 * Submitting and discarding go through one shared hook, which reports through the parent's notice
 * and gives both buttons a common busy flag. On success they call back to the parent, which owns
 * the draft and decides what is shown next. Nothing here edits the draft: other content means
 * discarding it and capturing again.
 */
import type { LivePlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions } from '#planner-ui/kit/Card.tsx';
import { versionStampLine } from '#planner-ui/shell/versionStamps.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import styles from './CaptureRecordFlow.module.css';
import { planRecordErrorText } from './planRecordErrorCopy.ts';
import { RecordFacts, StoredDiffReview } from './RecordPieces.tsx';

interface CaptureReviewProps {
  readonly draft: LivePlanRecord;
  readonly adviserName: string;
  /**
   * The parent's notice setter, so a message outlives this card; null clears it.
   */
  readonly tell: (notice: string | null) => void;
  readonly onSubmitted: () => void;
  readonly onDiscarded: () => void;
}

/** Shows the stored draft before it is submitted for approval. */
export function CaptureReview(props: CaptureReviewProps) {
  const { draft, adviserName, tell, onSubmitted, onDiscarded } = props;
  const { isBusy, change } = useRecordChanges({ tell, textOf: planRecordErrorText });
  const { disclosure, versions, rationale, scenarioDiff } = draft.body.payload;
  // Taken from the draft as it was handed over and sent with both calls, so the library is told
  // which state of the draft the adviser was looking at.
  const { revision } = draft.lifecycle;
  return (
    <Card
      title="Review stored capture"
      hint={`Created as ${adviserName}. The stored scenario diff below was computed at capture and is not recalculated here.`}
    >
      <div className={styles['part']}>
        <StoredDiffReview diff={scenarioDiff} />
        <RecordFacts
          items={[
            ['Disclosure version', <code key="disclosure">{disclosure.version}</code>],
            ['Recorded versions', versionStampLine(versions)],
            ['Rationale', rationale],
          ]}
        />
      </div>
      <CardActions>
        <Button
          kind="main"
          isWorking={isBusy}
          onClick={() =>
            change(() => clientLibrary().submitPlanRecord(draft.id, revision), onSubmitted)
          }
        >
          Submit for approval
        </Button>
        <Button
          isWorking={isBusy}
          onClick={() =>
            change(
              () => clientLibrary().discardPlanRecordDraft(draft.id, revision),
              () => {
                // The parent drops its draft here, which takes this card off the page. The message
                // set next still appears, because the parent holds it.
                onDiscarded();
                tell(
                  'Draft discarded. Capture again to change the source, predecessor, or rationale.',
                );
              },
            )
          }
        >
          Discard draft
        </Button>
        <ButtonLink kind="quiet" to={`/records/${draft.id}`}>
          Open draft
        </ButtonLink>
      </CardActions>
    </Card>
  );
}
