import type { AnnualReview } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import { MAX_ANNUAL_REVIEW_OWNER_CHARS } from '#archive-parser/records/recordLimits.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { DateField } from '#planner-ui/form/DateField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import styles from './AnnualReview.module.css';
import { LongTextField } from './LongTextField.tsx';
import { hasDirtyDrafts, type ReviewDetails, type useAnnualReview } from './useAnnualReview.ts';

interface AnnualReviewDetailsProps {
  readonly record: AnnualReview;
  readonly details: ReviewDetails;
  readonly review: ReturnType<typeof useAnnualReview>;
}

/** The owner, date and summary of a review, and the template and scan that it is based on. */
export function AnnualReviewDetails({ record, details, review }: AnnualReviewDetailsProps) {
  const { isReadOnly, setDetails, saveDetails } = review;
  return (
    <Pane label="Details">
      <div className={styles['details']}>
        <TextField
          label="Owner"
          disabled={isReadOnly}
          maxLength={MAX_ANNUAL_REVIEW_OWNER_CHARS}
          value={details.owner}
          onCommit={(owner) => setDetails({ ...details, owner })}
        />
        <DateField
          label="Review date"
          disabled={isReadOnly}
          value={details.reviewDate}
          onCommit={(reviewDate) => setDetails({ ...details, reviewDate })}
        />
        <LongTextField
          label="Summary"
          rows={9}
          disabled={isReadOnly}
          value={details.completionNarrative}
          onCommit={(completionNarrative) => setDetails({ ...details, completionNarrative })}
        />
        {!isReadOnly && (
          <Button
            small
            disabled={!hasDirtyDrafts(record, details, {})}
            onClick={() => saveDetails(details)}
          >
            Save details
          </Button>
        )}
        <Fold title="Where this comes from" isLate>
          <Provenance record={record} />
        </Fold>
      </div>
    </Pane>
  );
}

function Provenance({ record }: { readonly record: AnnualReview }) {
  const { templateSnapshot: template, sourceCapture: source, attachments } = record;
  return (
    <>
      <Facts
        items={[
          { term: 'Template', value: `${template.name}, revision ${template.revision}` },
          { term: 'Scan', value: formatUpdated(source.sessionCompletedAtIso ?? '') },
          { term: 'Plan screened', value: formatUpdated(source.entry.screenedAtIso) },
          { term: 'Engine', value: source.sessionEngineVersion },
          { term: 'Projected from', value: source.projectionStartYear },
          { term: 'Last change', value: formatUpdated(record.updatedAtIso) },
          { term: 'By', value: record.actor ?? '—' },
          { term: 'Attached', value: attachments.length },
        ]}
      />
      <pre className={styles['captured']}>{JSON.stringify(source, null, 2)}</pre>
    </>
  );
}
