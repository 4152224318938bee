import type { ConnectionChange, SettablePermission } from '#window-bridge/aiConnectionsApi.ts';
import { mintCredential } from './connectionCredential.ts';
import {
  type ConnectorState,
  type CredentialVerifier,
  changeableConnectorState,
  defaultConnectorState,
  type McpConnection,
  type McpPermissions,
  writeConnectorState,
} from './connectorState.ts';
import { endRefusedSessions } from './toolHostSessions.ts';

export const DEFAULT_CONNECTION_PERMISSIONS: McpPermissions = {
  allowCalculations: true,
  allowActivePlanRead: false,
  allowLibraryRead: false,
  allowLibraryWrite: false,
};

/** The id of the one connection whose settings the user copies into an AI application. */
export const MANUAL_CONNECTION_ID = 'manual';
export const MANUAL_CONNECTION_LABEL = 'Manual connection';

/**
 * Tells whether a firm's library is closed to all AI applications, whatever each of them is
 * allowed.
 */
interface FirmLock {
  isLibraryLocked(): boolean;
}

/** The record of a new connection, with the default permissions. */
export function newConnection({
  now,
  ...given
}: Pick<McpConnection, 'id' | 'label' | 'configWrittenTo'> & {
  readonly credentialVerifier: CredentialVerifier;
  readonly now: Date;
}): McpConnection {
  return {
    id: given.id,
    label: given.label,
    kind: 'issued',
    permissions: { ...DEFAULT_CONNECTION_PERMISSIONS },
    credentialRevision: 1,
    credentialVerifier: given.credentialVerifier,
    createdAt: now.toISOString(),
    lastSeenAt: null,
    configWrittenTo: given.configWrittenTo,
  };
}

export function persistConnection(userDataDir: string, record: McpConnection): ConnectionChange {
  return changeState(userDataDir, (state) => ({
    ...state,
    connections: [...state.connections, record],
  }));
}

/** Replaces a connection's credential. The old one no longer works. */
export function rotateConnectionVerifier(
  userDataDir: string,
  connectionId: string,
  credentialVerifier: CredentialVerifier,
  configWrittenTo: string | null,
): ConnectionChange {
  return changeConnection(userDataDir, connectionId, (connection) => ({
    ...withCredential(connection, credentialVerifier),
    configWrittenTo,
  }));
}

/**
 * Grants a permission permanently, after the user has chosen this in answer to an AI application's
 * request.
 */
export function grantPermission(
  userDataDir: string,
  connectionId: string,
  key: string,
  lock: FirmLock,
): ConnectionChange {
  if (!isSettable(key)) return refused('NOT_GRANTABLE');
  return setPermission(userDataDir, connectionId, key, true, lock);
}

export function setPermission(
  userDataDir: string,
  connectionId: string,
  key: string,
  value: boolean,
  { isLibraryLocked }: FirmLock,
): ConnectionChange {
  if (!isSettable(key)) return refused('NOT_SETTABLE');
  if (key === 'allowLibraryRead' && value && isLibraryLocked()) return refused('FIRM_LOCKED');
  return changeConnection(userDataDir, connectionId, (connection) =>
    connection.permissions[key] === value
      ? connection
      : { ...connection, permissions: { ...connection.permissions, [key]: value } },
  );
}

const isSettable = (key: string): key is SettablePermission =>
  key === 'allowActivePlanRead' || key === 'allowLibraryRead';

/**
 * Removes a connection. Its entry stays in the AI application's settings, but its credential no
 * longer works.
 */
export function revokeConnection(userDataDir: string, connectionId: string): ConnectionChange {
  return changeState(userDataDir, (state) => {
    const connections = state.connections.filter(({ id }) => id !== connectionId);
    return connections.length < state.connections.length
      ? { ...state, connections }
      : refused('NOT_FOUND');
  });
}

/**
 * Turns all access for AI applications on or off. The permissions of each connection stay as they
 * are.
 */
export function setConnectorEnabled(userDataDir: string, enabled: boolean): ConnectionChange {
  return changeState(userDataDir, (state) =>
    state.enabled === enabled ? state : { ...state, enabled },
  );
}

/**
 * Deletes every connection and turns AI access off. The program has no other way to repair a
 * damaged state.
 */
export function resetConnectorState(userDataDir: string): ConnectionChange {
  writeConnectorState(userDataDir, { ...defaultConnectorState(), enabled: false });
  return { ok: true };
}

/** Makes a new credential for the manual connection. Creates the connection if there is none. */
export function regenerateManualConnection(
  userDataDir: string,
  {
    now,
    writeConfig,
  }: {
    readonly now: Date;
    /**
     * Stores the settings that contain the credential. If this throws, the old credential stays
     * valid.
     */
    writeConfig(credential: string): void;
  },
):
  | { readonly ok: true; readonly credential: string; readonly record: McpConnection }
  | ChangeRefusal {
  const state = changeableConnectorState(userDataDir);
  if (!state) return refused('STATE_CORRUPT');
  const { credential, verifier } = mintCredential(MANUAL_CONNECTION_ID);
  writeConfig(credential);

  const existing = state.connections.find(({ id }) => id === MANUAL_CONNECTION_ID);
  const ofManual = { label: MANUAL_CONNECTION_LABEL, configWrittenTo: null };
  const record = existing
    ? { ...withCredential(existing, verifier), ...ofManual }
    : newConnection({ id: MANUAL_CONNECTION_ID, credentialVerifier: verifier, now, ...ofManual });
  const connections = existing
    ? state.connections.map((connection) => (connection === existing ? record : connection))
    : [...state.connections, record];
  writeConnectorState(userDataDir, { ...state, connections });
  if (existing) endRefusedSessions(userDataDir, MANUAL_CONNECTION_ID);
  return { ok: true, credential, record };
}

const withCredential = (
  connection: McpConnection,
  credentialVerifier: CredentialVerifier,
): McpConnection => ({
  ...connection,
  kind: 'issued',
  credentialVerifier,
  credentialRevision: connection.credentialRevision + 1,
});

function changeConnection(
  userDataDir: string,
  connectionId: string,
  change: (connection: McpConnection) => McpConnection,
): ConnectionChange {
  return changeState(userDataDir, (state) => {
    const before = state.connections.find(({ id }) => id === connectionId);
    if (!before) return refused('NOT_FOUND');
    const after = change(before);
    if (after === before) return state;
    const connections = state.connections.map((one) => (one === before ? after : one));
    return { ...state, connections };
  });
}

/** Changes the stored state. Writes nothing if `change` returns the same state. */
function changeState(
  userDataDir: string,
  change: (state: ConnectorState) => ConnectorState | ChangeRefusal,
): ConnectionChange {
  const before = changeableConnectorState(userDataDir);
  if (!before) return refused('STATE_CORRUPT');
  const after = change(before);
  if ('error' in after) return after;
  if (after !== before) writeConnectorState(userDataDir, after);
  return { ok: true };
}

type ChangeRefusal = Extract<ConnectionChange, { ok: false }>;

const refused = (error: ChangeRefusal['error']): ChangeRefusal => ({ ok: false, error });
