import { Link } from 'react-router';
import type { IntegrationsApi } from '#window-bridge/integrationsApi.ts';
import { connectorHealthLabel } from './connectorTexts.ts';
import { connectionAddress } from './integrationsAddress.ts';
import { useCatalog } from './useCatalog.ts';

interface ClientConnectionsProps {
  readonly integrations: Pick<IntegrationsApi, 'getCatalog'>;
  readonly clientId: string;
}

/** Links to the CRM connections of a client, with the state of each: "Redtail: Healthy". */
export function ClientConnections({ integrations, clientId }: ClientConnectionsProps) {
  const { catalog } = useCatalog(integrations);
  return catalog?.connectors.flatMap(({ descriptor, connections }) =>
    connections
      .filter((connection) => connection.clientId === clientId)
      .map(({ connectionId, state }) => (
        <p key={connectionId}>
          <Link to={connectionAddress(connectionId)}>
            {descriptor.vendor.displayName}: {connectorHealthLabel(state)}
          </Link>
        </p>
      )),
  );
}
