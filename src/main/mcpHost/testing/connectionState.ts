import { mintCredential } from '../../aiConnections/connectionCredential.ts';
import {
  type ConnectorState,
  defaultConnectorState,
  type McpPermissions,
} from '../../aiConnections/connectorState.ts';

const NOTHING: McpPermissions = {
  allowCalculations: false,
  allowActivePlanRead: false,
  allowLibraryRead: false,
  allowLibraryWrite: false,
};

/** A connection named "Cursor", as the planner keeps it, and its credential. */
export function connectionState(permissions: Partial<McpPermissions>) {
  const { credential, verifier } = mintCredential('c');
  const state: ConnectorState = {
    ...defaultConnectorState(),
    connections: [
      {
        id: 'c',
        label: 'Cursor',
        kind: 'issued',
        permissions: { ...NOTHING, ...permissions },
        credentialRevision: 1,
        credentialVerifier: verifier,
        createdAt: '2026-01-01T00:00:00.000Z',
        lastSeenAt: null,
        configWrittenTo: null,
      },
    ],
  };
  return { credential, state };
}
