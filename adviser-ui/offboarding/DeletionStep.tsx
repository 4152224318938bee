/*
 * Shows the facts of the finished export and asks the user to type two texts before anything is
 * deleted. Both inputs are kept here and compared with the expected texts on each render, which
 * enables the button. Submitting hands the typed texts to `remove` from `offboarding`, and its
 * `isBusy` then covers the page with a dialog.
 */
import { useState } from 'react';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions } from '#planner-ui/kit/Card.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import type {
  OffboardingPreview,
  StartedOffboarding,
} from '#window-bridge/library/offboardingApi.ts';
import {
  OFFBOARDING_TYPED_ACKNOWLEDGMENT,
  typeableName,
} from '#window-bridge/library/offboardingTexts.ts';
import styles from './OffboardingScreen.module.css';
import type { StepProps } from './stepProps.ts';
import { TypedText } from './TypedText.tsx';

/**
 * `preview` decides what is deleted and which name must be typed, while `started` only supplies
 * the export's details for display.
 */
interface DeletionStepProps extends StepProps {
  readonly preview: OffboardingPreview;
  readonly started: StartedOffboarding;
  /** The client's name as the steps before have shown it. Not used for the whole firm. */
  readonly whom: string;
}

/** The last step: asks for confirmation, then deletes. */
export function DeletionStep({ preview, started, whom, offboarding, said }: DeletionStepProps) {
  const { firmName, clients, remove, isBusy } = offboarding;
  const [typedName, setTypedName] = useState('');
  const [typedAcknowledgment, setTypedAcknowledgment] = useState('');
  // Taken from the preview rather than from the current choice in `offboarding`, so the name asked
  // for belongs to what the preview covered.
  const { scope } = preview;
  const isClient = scope.kind === 'client';
  // The name to type goes through `typeableName` and can differ from `whom`, which is only
  // displayed. The lookup allows for a client that is no longer in the list.
  const name = isClient
    ? typeableName(clients.find(({ id }) => id === scope.clientId)?.name)
    : firmName;
  // Both comparisons are exact, so a different capital letter or an extra space keeps the button
  // disabled.
  const isConfirmed =
    typedName === name && typedAcknowledgment === OFFBOARDING_TYPED_ACKNOWLEDGMENT;
  return (
    <Card title="Delete" hint="The export holds for 30 minutes, and until the library changes.">
      <Facts
        items={[
          { term: 'File', value: started.fileName },
          { term: 'Export id', value: started.exportId },
          { term: 'Checksum ends in', value: started.manifestHashSuffix },
        ]}
      />
      <form
        className={styles['form']}
        onSubmit={(event) => {
          // Without this, the browser would submit the form itself and load a new page.
          event.preventDefault();
          // Passes on the texts as typed, not just the fact that they matched.
          remove({ typedName, typedAcknowledgment });
        }}
      >
        <TypedText
          label={isClient ? 'Type the name of the client:' : 'Type the name of your firm:'}
          text={name}
          value={typedName}
          onType={setTypedName}
        />
        <TypedText
          label="And type this:"
          text={OFFBOARDING_TYPED_ACKNOWLEDGMENT}
          value={typedAcknowledgment}
          onType={setTypedAcknowledgment}
        />
        {said}
        <CardActions>
          <Button type="submit" kind="destructive" disabled={!isConfirmed}>
            <span className={styles['whom']}>Delete {isClient ? whom : firmName}</span>
          </Button>
          This cannot be undone.
        </CardActions>
      </form>
      {/* The dialog cannot be closed. Otherwise the user could open a plan that is about to be
          deleted. */}
      {isBusy && (
        <KestrixModal label="Deleting" onClose={null}>
          <h2>Deleting</h2>
          <div role="status">
            The export is checked once more, then {isClient ? whom : firmName} is deleted. Do not
            switch off.
          </div>
        </KestrixModal>
      )}
    </Card>
  );
}
