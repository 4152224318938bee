/*
 * Assembles what the window shows about AI connections, and changes a connection's permissions.
 * The view joins the stored connector state with the sessions observed on disk, and adds a health
 * check of each connection's settings if asked. Reading tolerates a state that cannot be loaded,
 * while a permission change goes through the ledger, which decides whether the library is locked
 * and records grants.
 */
import type {
  ConnectionChange,
  ConnectionsView,
  SettablePermission,
} from '#window-bridge/aiConnectionsApi.ts';
import { firmLibraryLockedInMain } from '../auditLedger/firmUnlock.ts';
import { recordLibraryGrant } from '../auditLedger/governanceEvents.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { diagnoseConnection } from './connectionDiagnosis.ts';
import { MANUAL_CONNECTION_ID, setPermission } from './connections.ts';
import {
  changeableConnectorState,
  defaultConnectorState,
  loadConnectorState,
  type McpConnection,
} from './connectorState.ts';
import { resolveMcpLaunch } from './toolHostLaunch.ts';
import { listSessions, type ObservedSession, partitionSessions } from './toolHostSessions.ts';

/** All connections with their sessions, and with their health unless `skipDiagnosis` is set. */
export function listConnectionDetails(
  { userDataFolder }: Pick<AiConnectionsContext, 'userDataFolder'>,
  { skipDiagnosis }: { readonly skipDiagnosis: boolean },
): ConnectionsView {
  const state = loadConnectorState(userDataFolder);
  // A state that is not valid is replaced by the defaults, so the view can still be built.
  // `stateStatus` carries the real kind, so the window can tell the two cases apart.
  const known = state.kind === 'valid' ? state.doc : defaultConnectorState();
  // Sessions are sorted by the ids known now. After a connection is revoked, its session turns up
  // among the orphans and not in a row.
  const { legacy, orphan, byConnection } = partitionSessions(
    listSessions(userDataFolder, Date.now()),
    new Set(known.connections.map(({ id }) => id)),
  );
  // Resolved once for all connections. Null also serves as the signal below to leave every
  // `health` null.
  const launch = skipDiagnosis ? null : resolveMcpLaunch();
  return {
    stateStatus: state.kind === 'valid' ? 'ok' : state.kind,
    enabled: known.enabled,
    connections: known.connections.map((connection) => ({
      id: connection.id,
      label: connection.label,
      kind: connection.kind,
      createdAtIso: connection.createdAt,
      permissions: connection.permissions,
      configWrittenTo: Boolean(connection.configWrittenTo),
      rotation: rotationOf(connection),
      health: launch && diagnoseConnection(connection, known, launch),
      sessions: (byConnection.get(connection.id) ?? []).map(toSessionRow),
    })),
    legacySessions: legacy.map(toSessionRow),
    orphanSessions: orphan.map(toSessionRow),
  };
}

/** How the user gets a new credential for a connection. Null if there is no way. */
function rotationOf({ id, configWrittenTo }: McpConnection) {
  // A known settings file comes first: the new credential can be written there by a repair.
  if (configWrittenTo) return 'config';
  return id === MANUAL_CONNECTION_ID ? 'regenerate' : null;
}

/**
 * Copies chosen fields one by one, so a field added to the session record does not reach the
 * window until it is named here.
 */
function toSessionRow({
  record,
  ageMs,
  connected,
}: ObservedSession): ConnectionsView['legacySessions'][number] {
  return {
    instanceId: record.instanceId,
    connected,
    ageMs,
    startedAtIso: record.startedAtIso,
    clientName: record.clientName,
    clientVersion: record.clientVersion,
    protocolEra: record.protocolEra,
    mcpVersion: record.mcpVersion,
    engineVersion: record.engineVersion,
    hostVersion: record.hostVersion,
  };
}

/** Permanently grants or withdraws a permission, as the user chooses in the settings. */
export async function setConnectionPermission(
  { userDataFolder, startedLedger }: Pick<AiConnectionsContext, 'userDataFolder' | 'startedLedger'>,
  connectionId: string,
  permissionKey: SettablePermission,
  value: boolean,
): Promise<ConnectionChange> {
  // The ledger must be ready first, because the lock check inside `setPermission` reads from it.
  const ledger = await startedLedger();
  const changed = setPermission(userDataFolder, connectionId, permissionKey, value, {
    isLibraryLocked: () => firmLibraryLockedInMain(ledger),
  });
  // Only a successful grant of library access is recorded, not a withdrawal or another permission.
  // Granting it twice records two events, even though the second changes nothing.
  if (changed.ok && value && permissionKey === 'allowLibraryRead') {
    const connections = changeableConnectorState(userDataFolder)?.connections ?? [];
    // The label is looked up after the change, from a newly read state. If it cannot be found, the
    // grant is recorded all the same, with its connection id.
    const connectionLabel = connections.find(({ id }) => id === connectionId)?.label ?? '';
    recordLibraryGrant(ledger, { connectionId, connectionLabel, permissionKey });
  }
  return changed;
}
