/*
 * Shows the choice between one client and the whole firm, and leads on to the preview. The
 * component keeps no state of its own: the chosen scope lives in `offboarding`, and each choice is
 * written back through `setScope`. The client field appears only while the scope is a client.
 */
import { SearchSelectField } from '#planner-ui/form/SearchSelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions } from '#planner-ui/kit/Card.tsx';
import { ChoiceButtons } from '#planner-ui/kit/ChoiceButtons.tsx';
import styles from './OffboardingScreen.module.css';
import { distinctName, STEP_TITLES } from './offboardingTexts.ts';
import type { StepProps } from './stepProps.ts';

/** The first step: chooses a client or the whole firm. */
export function ChoiceStep({ offboarding, said }: StepProps) {
  const { clients, scope, setScope, showPreview, isBusy } = offboarding;
  // Undefined if the library has no clients.
  const [first] = clients;
  return (
    <Card title={STEP_TITLES.choice}>
      <ChoiceButtons
        label="What to remove"
        options={[
          {
            value: 'client',
            label: 'A client',
            description: 'With all plans and records. The rest of the library stays.',
          },
          {
            value: 'firm',
            label: 'The whole firm',
            description: 'All clients, records and settings. An empty library stays.',
          },
        ]}
        value={scope?.kind ?? null}
        onCommit={(kind) => {
          // Choosing "A client" selects the first client at once, so a client scope has an id from
          // the start. Without clients the scope becomes null, which leaves neither option chosen
          // and the client field hidden.
          if (kind === 'firm') setScope({ kind });
          else setScope(first ? { kind, clientId: first.id } : null);
        }}
      />
      {scope?.kind === 'client' && (
        <div className={styles['field']}>
          <SearchSelectField
            label="Client"
            options={clients.map((client) => ({
              value: client.id,
              label: distinctName(client, clients),
            }))}
            value={scope.clientId}
            onCommit={(clientId) => setScope({ kind: 'client', clientId })}
          />
        </div>
      )}
      {said}
      <CardActions>
        <Button kind="main" working="Counting…" isWorking={isBusy} onClick={showPreview}>
          Show what would be deleted
        </Button>
      </CardActions>
    </Card>
  );
}
