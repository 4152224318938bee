import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { LiveStatus } from '#planner-ui/kit/LiveStatus.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { Toned } from '#planner-ui/kit/Toned.tsx';
import type { HealthState } from '#window-bridge/connectorHealth.ts';
import type { CatalogConnection } from '#window-bridge/integrationsApi.ts';
import { clientAddress } from '../library/clientAddress.ts';
import styles from './ConnectionBlock.module.css';
import { ConnectionDetails } from './ConnectionDetails.tsx';
import {
  chipClass,
  connectorHealthLabel,
  connectorRetryLabel,
  connectorSyncCopy,
  isManualSyncReady,
  movedText,
  retryableDirection,
  syncedText,
} from './connectorTexts.ts';
import type { IntegrationsDesktop } from './useConnectionData.ts';
import type { ConnectorOperations } from './useConnectorOperations.ts';

interface ConnectionBlockProps {
  readonly connection: CatalogConnection;
  /** The client's name, or "Connection of Dec 18" if the client was not found in the library. */
  readonly name: string;
  /** Null if the client was not found in the library. */
  readonly clientId: string | null;
  /** The name of the CRM. */
  readonly crm: string;
  readonly desktop: IntegrationsDesktop;
  readonly operations: ConnectorOperations;
  readonly isOpen: boolean;
  readonly onToggle: (isOpen: boolean) => void;
}

/**
 * A row that shows a connection. Its CRM records are read only when it is opened, because there may
 * be thousands of them.
 */
export function ConnectionBlock(props: ConnectionBlockProps) {
  const { connection, name, clientId, crm, desktop, operations, isOpen, onToggle } = props;
  const { connectionId, state } = connection;
  const { work, notices, retry, revoke } = operations;
  const { confirm, dialogs } = useDialogs();
  const row = useRef<HTMLButtonElement>(null);
  // A connection that is open when its row appears gets the focus: a link led to it, it was just
  // added, or a search no longer hides it.
  const [isSought] = useState(isOpen);
  useEffect(() => {
    if (isSought) row.current?.focus();
  }, [isSought]);
  const settled = useSettled(connection);
  /**
   * The row's vertical position when it was pressed. The page scrolls the row back there, because
   * another one above it may have closed.
   */
  const pressedTop = useRef<number | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: when this row opens, another one above may have closed
  useLayoutEffect(() => {
    const top = row.current?.getBoundingClientRect().top;
    if (top !== undefined && pressedTop.current !== null) scrollBy(0, top - pressedTop.current);
    pressedTop.current = null;
  }, [isOpen]);

  const isSyncing =
    state === 'running' || (work?.isSync === true && work.connectionId === connectionId);
  const retried = retryableDirection(settled);
  const notice = notices[connectionId] ?? '';
  const askAndRevoke = async () => {
    const isSure = await confirm({
      title: 'Revoke this connection on this machine?',
      body: `The API token for ${name} is deleted from this computer. What was linked and sent stays.`,
      confirmLabel: 'Revoke',
      danger: true,
    });
    if (isSure) await revoke(connection);
  };
  return (
    <section className={styles['connection']} aria-label={name} data-open={isOpen}>
      <button
        ref={row}
        type="button"
        className={styles['row']}
        aria-expanded={isOpen}
        onClick={({ currentTarget }) => {
          pressedTop.current = currentTarget.getBoundingClientRect().top;
          onToggle(!isOpen);
        }}
      >
        <span className={styles['title']}>
          <strong>{name}</strong>
          <ConnectionState state={state} />
        </span>
        <span className={styles['synced']}>
          {syncedText(connection)} {isOpen && movedText(connection)} {notice}
        </span>
      </button>
      <div className={styles['verbs']}>
        {isOpen && clientId !== null && (
          <ButtonLink small kind="quiet" to={clientAddress(clientId)}>
            Open client
          </ButtonLink>
        )}
        {(retried || isManualSyncReady(settled)) && (
          <Button
            small
            working={connectorSyncCopy('working')}
            isWorking={isSyncing}
            aria-label={`${retried ? connectorRetryLabel(retried) : connectorSyncCopy('start')}, ${name}`}
            onClick={() => retry(connection)}
          >
            {retried ? connectorRetryLabel(retried) : connectorSyncCopy('start')}
          </Button>
        )}
        <Button small kind="quiet" aria-label={`Revoke ${name}…`} onClick={askAndRevoke}>
          Revoke…
        </Button>
      </div>
      {isOpen && (
        <ConnectionDetails
          connection={settled}
          name={name}
          crm={crm}
          desktop={desktop}
          operations={operations}
        />
      )}
      <LiveStatus message={notice} />
      {dialogs}
    </section>
  );
}

/**
 * While a sync runs, returns the connection as it was before the sync, because what it lacked then
 * is still missing. If the row appeared during the sync, returns the connection as it was when the
 * row appeared.
 */
function useSettled(connection: CatalogConnection): CatalogConnection {
  const [settled, setSettled] = useState(connection);
  if (settled === connection || connection.state === 'running') return settled;
  setSettled(connection);
  return connection;
}

/** The label of a state, on a colored background unless the state is good. */
function ConnectionState({ state }: { readonly state: HealthState }) {
  const label = connectorHealthLabel(state);
  const severity = chipClass(state);
  return severity === 'good' ? (
    <Toned tone="good">{label}</Toned>
  ) : (
    <StatusPill tone={severity}>{label}</StatusPill>
  );
}
