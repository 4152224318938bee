import { type FormEvent, useState } from 'react';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { SearchSelectField } from '#planner-ui/form/SearchSelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import type { IntegrationsApi } from '#window-bridge/integrationsApi.ts';
import { choicesByName } from '../library/libraryChoices.ts';
import styles from './AddConnectionForm.module.css';
import { connectorAddConnectionCopy } from './connectorTexts.ts';
import { TokenField } from './TokenField.tsx';
import { answered } from './useConnectorOperations.ts';

interface AddConnectionFormProps {
  readonly connectorId: string;
  readonly clients: readonly LibraryClient[];
  readonly integrations: Pick<IntegrationsApi, 'setCredential'>;
  readonly isFirst: boolean;
  readonly isBusy: boolean;
  /** Called with the id of the new connection, to show it. */
  readonly onAdded: (connectionId: string) => Promise<void>;
}

/** Connects a client with the CRM. */
export function AddConnectionForm(props: AddConnectionFormProps) {
  const { connectorId, clients, integrations, isFirst, isBusy, onAdded } = props;
  const [token, setToken] = useState('');
  const [clientId, setClientId] = useState('');
  const [notice, setNotice] = useState('');
  const [isSubmitting, setSubmitting] = useState(false);
  const isDisabled = isBusy || isSubmitting;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    setSubmitting(true);
    const added = await answered(
      integrations.setCredential({ connectorId, connectionId: '', token, clientId }),
    );
    setToken('');
    if (added.ok) await onAdded(added.handle.connectionId);
    setSubmitting(false);
    setNotice(
      added.ok
        ? connectorAddConnectionCopy('added')
        : `Connection was not created (${added.reason}).`,
    );
  };
  return (
    <form className={styles['form']} onSubmit={submit}>
      <h3>{connectorAddConnectionCopy('heading')}</h3>
      {clients.length === 0 ? (
        <p>{connectorAddConnectionCopy('noClients')}</p>
      ) : (
        <>
          <Fields>
            <TokenField
              label={connectorAddConnectionCopy('token')}
              connectorId={connectorId}
              disabled={isDisabled}
              value={token}
              onCommit={setToken}
            />
            <SearchSelectField
              label={connectorAddConnectionCopy('client')}
              placeholder={connectorAddConnectionCopy('client')}
              disabled={isDisabled}
              options={choicesByName(clients)}
              value={clientId}
              onCommit={setClientId}
            />
          </Fields>
          <div className={styles['end']}>
            <Button
              type="submit"
              kind={isFirst ? 'main' : 'plain'}
              disabled={isDisabled || token.trim() === '' || clientId === ''}
            >
              {connectorAddConnectionCopy('submit')}
            </Button>
            <p role="status">{notice}</p>
          </div>
        </>
      )}
    </form>
  );
}
