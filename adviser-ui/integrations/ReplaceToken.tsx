import { Button } from '#planner-ui/kit/Button.tsx';
import type { CatalogConnection } from '#window-bridge/integrationsApi.ts';
import { TokenField } from './TokenField.tsx';
import type { ConnectorOperations } from './useConnectorOperations.ts';

interface ReplaceTokenProps {
  readonly connection: CatalogConnection;
  readonly operations: ConnectorOperations;
  /** Whether the connection cannot go on until somebody enters an API token. */
  readonly isMain: boolean;
}

export function ReplaceToken({ connection, operations, isMain }: ReplaceTokenProps) {
  const { connectorId, connectionId } = connection;
  const { tokens, typeToken, reauthorize, work } = operations;
  const token = tokens[connectionId] ?? '';
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        reauthorize(connection);
      }}
    >
      <TokenField
        label="New API token"
        connectorId={connectorId}
        value={token}
        onCommit={(typed) => typeToken(connectionId, typed)}
      />
      <Button
        small
        type="submit"
        kind={isMain ? 'main' : 'plain'}
        disabled={token.trim() === ''}
        isWorking={work?.connectionId === connectionId}
      >
        Replace token
      </Button>
    </form>
  );
}
