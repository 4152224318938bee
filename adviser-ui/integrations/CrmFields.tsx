import { useState } from 'react';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import styles from './ConnectionDetails.module.css';
import { connectorBindingCopy, providerFieldNoun } from './reviewTexts.ts';

interface CustomFieldIds {
  readonly planStatusFieldId: string | null;
  readonly reviewDateFieldId: string | null;
}

interface CrmFieldsProps {
  readonly connectorId: string;
  readonly stored: CustomFieldIds;
  readonly isSaving: boolean;
  readonly onSave: (fields: CustomFieldIds) => Promise<void>;
}

/**
 * Lets the user name the fields of the CRM contact that receive the plan status and the review
 * date.
 */
export function CrmFields({ connectorId, stored, isSaving, onSave }: CrmFieldsProps) {
  const [typed, setTyped] = useState<{ readonly status?: string; readonly date?: string }>({});
  const { status = stored.planStatusFieldId ?? '', date = stored.reviewDateFieldId ?? '' } = typed;
  const fields = {
    planStatusFieldId: status.trim() || null,
    reviewDateFieldId: date.trim() || null,
  };
  const isChanged =
    fields.planStatusFieldId !== stored.planStatusFieldId ||
    fields.reviewDateFieldId !== stored.reviewDateFieldId;
  const noun = providerFieldNoun(connectorId);
  return (
    <section aria-label={connectorBindingCopy('fieldsHeading')}>
      <h3>{connectorBindingCopy('fieldsHeading')}</h3>
      <Fields>
        <TextField
          label={`${noun} for plan status`}
          value={status}
          onCommit={(text) => setTyped({ ...typed, status: text })}
        />
        <TextField
          label={`${noun} for review date`}
          value={date}
          onCommit={(text) => setTyped({ ...typed, date: text })}
        />
      </Fields>
      <p className={styles['hint']}>{connectorBindingCopy('fieldsHint')}</p>
      <p className={styles['remark']}>{connectorBindingCopy('fieldsWarning')}</p>
      {connectorId === 'redtail' && (
        <p className={styles['remark']}>
          Fill the field in once for this contact in Redtail. Then it is found.
        </p>
      )}
      <Button
        small
        disabled={!isChanged}
        isWorking={isSaving}
        onClick={async () => {
          await onSave(fields);
          setTyped({});
        }}
      >
        {connectorBindingCopy('saveFields')}
      </Button>
    </section>
  );
}
