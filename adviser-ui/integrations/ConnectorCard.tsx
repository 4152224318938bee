import { useRef, useState } from 'react';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { plainLetters } from '#planner-ui/kit/plainLetters.ts';
import { SearchField } from '#planner-ui/kit/SearchField.tsx';
import { RECOVERED_CONNECTOR_ID } from '#window-bridge/connectorDescriptor.ts';
import type { CatalogConnection, ConnectorCatalogView } from '#window-bridge/integrationsApi.ts';
import { compareNames } from '../library/inOrderOfNames.ts';
import { shortDay } from '../monitoring/shortDay.ts';
import { AddConnectionForm } from './AddConnectionForm.tsx';
import { ConnectionBlock } from './ConnectionBlock.tsx';
import { ConnectorCapabilities } from './ConnectorCapabilities.tsx';
import styles from './ConnectorCard.module.css';
import type { IntegrationsDesktop } from './useConnectionData.ts';
import { useConnectorOperations } from './useConnectorOperations.ts';

/** From this number of connections on, the card has a search field. The value is a choice. */
const SEARCHED_FROM = 10;

interface ConnectorCardProps {
  readonly connector: ConnectorCatalogView['connectors'][number];
  readonly clients: readonly LibraryClient[];
  readonly desktop: IntegrationsDesktop;
  readonly reload: () => Promise<void>;
  readonly openId: string | null;
  readonly openConnection: (connectionId: string | null) => void;
}

/** A CRM with what it can exchange, and its connections with clients. */
export function ConnectorCard(props: ConnectorCardProps) {
  const { connector, clients, desktop, reload, openId, openConnection } = props;
  const { descriptor, connections } = connector;
  const { id, vendor, supportLevel, version } = descriptor;
  const operations = useConnectorOperations(desktop.integrations, connections, reload);
  const [sought, setSought] = useState('');
  const search = useRef<HTMLInputElement>(null);
  // Connections that needed the adviser when the card appeared come first. If this changed later, a
  // connection would move away as soon as it is repaired.
  const [firstIds] = useState(
    () => new Set(connections.filter(needsAdviser).map(({ connectionId }) => connectionId)),
  );
  const rank = ({ connectionId }: CatalogConnection) => (firstIds.has(connectionId) ? 0 : 1);
  const listed = connections
    .map((connection) => {
      const client = clients.find(({ id: clientId }) => clientId === connection.clientId) ?? null;
      const name = client?.name ?? `Connection of ${shortDay(connection.checkedAtIso)}`;
      return { connection, client, name };
    })
    .filter(({ name }) => plainLetters(name).includes(plainLetters(sought.trim())))
    .sort((a, b) => rank(a.connection) - rank(b.connection) || compareNames(a.name, b.name));
  return (
    <Card title={`${vendor.displayName} · ${vendor.productName}`}>
      <div className={styles['about']}>
        <p>
          {supportLevel} · adapter {version.adapter}
        </p>
        <Fold title="What it moves, and its limitations">
          <ConnectorCapabilities descriptor={descriptor} />
        </Fold>
      </div>
      {connections.length >= SEARCHED_FROM && (
        <div className={styles['search']}>
          <SearchField
            ref={search}
            small
            label="Find a connected client"
            hint="Find a client"
            text={sought}
            onChange={setSought}
          />
        </div>
      )}
      {connections.length === 0 && <p className={styles['none']}>No connections are configured.</p>}
      <div className={styles['connections']}>
        {listed.map(({ connection, client, name }) => (
          <ConnectionBlock
            key={connection.connectionId}
            connection={connection}
            name={name}
            clientId={client?.id ?? null}
            crm={vendor.displayName}
            desktop={desktop}
            operations={operations}
            isOpen={connection.connectionId === openId}
            onToggle={(isOpen) => openConnection(isOpen ? connection.connectionId : null)}
          />
        ))}
        {listed.length === 0 && sought !== '' && <p>No connected client is called that.</p>}
      </div>
      {id !== RECOVERED_CONNECTOR_ID && (
        <AddConnectionForm
          connectorId={id}
          clients={clients.filter(({ archived }) => !archived)}
          integrations={desktop.integrations}
          isFirst={connections.length === 0}
          isBusy={operations.work !== null}
          onAdded={async (connectionId) => {
            openConnection(connectionId);
            await reload();
          }}
        />
      )}
    </Card>
  );
}

/**
 * Whether an adviser should look at the connection. `partial` does not count: such a connection
 * works, but did not move every value.
 */
function needsAdviser({ state }: CatalogConnection): boolean {
  return state === 'action-required' || state === 'error' || state === 'unknown';
}
