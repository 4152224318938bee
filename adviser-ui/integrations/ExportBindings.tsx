import { useState } from 'react';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import type { Option } from '#planner-ui/kit/option.ts';
import { formatKestrixCivilDate } from '../annual-review/formatKestrixCivilDate.ts';
import { shortDay } from '../monitoring/shortDay.ts';
import { recordVisualKind, recordVisualLabel } from '../plan-records/recordPresentation.ts';
import { connectorBindingCopy } from './reviewTexts.ts';
import type { LivePlanRecord, OpenConnection } from './useConnectionData.ts';

interface PublishedIds {
  readonly publishedPlanRecordId: string | null;
  readonly publishedAnnualReviewId: string | null;
}

interface ExportBindingsProps {
  readonly open: OpenConnection;
  readonly isSaving: boolean;
  readonly onSave: (chosen: PublishedIds) => Promise<void>;
}

/**
 * Lets the user choose the client's plan record and annual review whose status and date are sent to
 * the CRM.
 */
export function ExportBindings({ open, isSaving, onSave }: ExportBindingsProps) {
  const { clientId, publishedPlanRecordId, publishedAnnualReviewId } = open;
  const [picked, setPicked] = useState<Partial<PublishedIds>>({});
  const chosen = { publishedPlanRecordId, publishedAnnualReviewId, ...picked };
  const isChanged =
    chosen.publishedPlanRecordId !== publishedPlanRecordId ||
    chosen.publishedAnnualReviewId !== publishedAnnualReviewId;
  const save = async () => {
    await onSave(chosen);
    setPicked({});
  };
  return (
    <section aria-label={connectorBindingCopy('heading')}>
      <h3>{connectorBindingCopy('heading')}</h3>
      {clientId === null ? (
        <p>{connectorBindingCopy('unbound')}</p>
      ) : (
        <>
          <SelectField
            label={connectorBindingCopy('planRecord')}
            options={choicesOf(
              open.planRecords.map((record) => ({
                value: record.id,
                label: recordName(record, open),
              })),
              chosen.publishedPlanRecordId,
            )}
            value={chosen.publishedPlanRecordId ?? ''}
            onCommit={(id) => setPicked({ ...picked, publishedPlanRecordId: id || null })}
          />
          <SelectField
            label={connectorBindingCopy('annualReview')}
            options={choicesOf(
              open.annualReviews.map(({ id, reviewDate }) => ({
                value: id,
                label: `Review of ${formatKestrixCivilDate(reviewDate)}`,
              })),
              chosen.publishedAnnualReviewId,
            )}
            value={chosen.publishedAnnualReviewId ?? ''}
            onCommit={(id) => setPicked({ ...picked, publishedAnnualReviewId: id || null })}
          />
          <Button small disabled={!isChanged} isWorking={isSaving} onClick={save}>
            {connectorBindingCopy('save')}
          </Button>
        </>
      )}
    </section>
  );
}

/** "Retire in 2028, approved Mar 4" */
function recordName(record: LivePlanRecord, { plans }: OpenConnection): string {
  const plan = plans.find(({ id }) => id === record.sourcePlanId)?.name ?? 'Deleted plan';
  const state = recordVisualLabel(recordVisualKind(record)).toLowerCase();
  const sinceIso = record.lifecycle.history.at(-1)?.atIso ?? record.createdAtIso;
  return `${plan}, ${state} ${shortDay(sinceIso)}`;
}

/**
 * The options of a field. If the chosen record is not among them, an entry for it stays in the list
 * until the user picks another.
 */
function choicesOf(options: readonly Option<string>[], chosenId: string | null): Option<string>[] {
  const stale = { value: chosenId ?? '', label: connectorBindingCopy('stale') };
  return [
    { value: '', label: connectorBindingCopy('none') },
    ...options,
    ...(isStaleBindingId(chosenId, options) ? [stale] : []),
  ];
}

function isStaleBindingId(id: string | null, options: readonly Option<string>[]): boolean {
  return id !== null && !options.some(({ value }) => value === id);
}
