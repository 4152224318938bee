import { useState } from 'react';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { connectorBindingCopy } from './reviewTexts.ts';
import type { OpenConnection } from './useConnectionData.ts';

interface ActivityAnchorProps {
  readonly open: OpenConnection;
  readonly isSaving: boolean;
  readonly onSave: (linkId: string) => Promise<void>;
}

/** Lets the user choose the person in the CRM who gets the household's tasks and notes. */
export function ActivityAnchor({ open, isSaving, onSave }: ActivityAnchorProps) {
  const { contactLinks, activityAnchorProviderId, crmRecords } = open;
  const [picked, setPicked] = useState<string | null>(null);
  const anchor = contactLinks.find(({ providerId }) => providerId === activityAnchorProviderId);
  const storedId = anchor?.linkId ?? '';
  const chosenId = picked ?? storedId;
  const nameOf = (id: string) =>
    crmRecords.find(({ kind, providerId }) => kind === 'Person' && providerId === id)?.name ??
    'Contact';
  return (
    <section>
      <SelectField
        label={connectorBindingCopy('anchor')}
        options={[
          { value: '', label: connectorBindingCopy('none') },
          ...contactLinks.map(({ linkId, providerId }) => ({
            value: linkId,
            label: `${nameOf(providerId)} (${providerId})`,
          })),
        ]}
        value={chosenId}
        onCommit={setPicked}
      />
      <Button
        small
        disabled={chosenId === '' || chosenId === storedId}
        isWorking={isSaving}
        onClick={async () => {
          await onSave(chosenId);
          setPicked(null);
        }}
      >
        {connectorBindingCopy('saveAnchor')}
      </Button>
    </section>
  );
}
