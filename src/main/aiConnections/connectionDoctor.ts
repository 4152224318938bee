/*
 * Gathers the reasons why AI applications may fail to reach the planner into one ordered report.
 * It combines the stored connector state, the sessions now connected, the bridge status and a
 * probe of the background endpoint. Each connection is diagnosed from its settings file, and the
 * result is looked up in a table of severity, message and repair. Nothing is repaired here; a
 * finding only names the repair that can be offered.
 */
import { ENGINE_VERSION } from '#engine/version.ts';
import type { ConnectionHealth, DoctorReport } from '#window-bridge/aiConnectionsApi.ts';
import manifest from '../../../package.json' with { type: 'json' };
import { probeBackendHealth } from '../processes/backendHealth.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { diagnoseConnection } from './connectionDiagnosis.ts';
import { type ConnectorState, loadConnectorState, type McpConnection } from './connectorState.ts';
import { resolveMcpLaunch } from './toolHostLaunch.ts';
import { listSessions, type ObservedSession } from './toolHostSessions.ts';

type DoctorFinding = DoctorReport['findings'][number];

/**
 * Finds out what may keep AI applications from reaching the planner, with the repair that the
 * window can offer, if there is one.
 */
export async function runConnectorDoctor({
  userDataFolder,
  activePlanBridgeStatus,
}: Pick<AiConnectionsContext, 'userDataFolder' | 'activePlanBridgeStatus'>): Promise<DoctorReport> {
  // The probe is the only step that waits. State and sessions are read after it, in one go, so
  // they belong to the same moment as `checkedAtIso`.
  const backend = await probeBackendHealth(userDataFolder);
  const now = new Date();
  const state = loadConnectorState(userDataFolder);
  // Sessions that are no longer connected are left out, so they neither keep a connection from
  // being idle nor raise a version finding.
  const running = listSessions(userDataFolder, now.getTime()).filter(({ connected }) => connected);
  // The order here is the order of the report: state, switch, connections, bridge, versions,
  // endpoint. A condition that does not hold leaves `false`, which is filtered out below.
  const findings = [
    state.kind === 'corrupt' && STATE_CORRUPT,
    state.kind === 'valid' && !state.doc.enabled && SWITCHED_OFF,
    ...(state.kind === 'valid' ? connectionFindings(state.doc, running) : []),
    activePlanBridgeStatus().state === 'failed' && BRIDGE_FAILED,
    ...running.filter(isOfOtherVersion).map(({ record: { connectionId } }) => ({
      ...OTHER_VERSION,
      connectionId,
    })),
    backend === 'stale' && BACKEND_GONE,
  ];
  return {
    findings: findings.filter((finding) => finding !== false),
    checkedAtIso: now.toISOString(),
  };
}

/**
 * This and the other constants stand below the function that uses them. That works because they
 * are read only when the doctor runs, after the module has loaded.
 */
const STATE_CORRUPT: DoctorFinding = {
  code: 'connector-state-corrupt',
  severity: 'error',
  connectionId: null,
  message:
    "Corvanta's connection settings are damaged, so AI access is turned off for safety. Resetting them will fix it, but it forgets every connection and permission, and AI access stays off until you turn it back on — you'll reconnect each AI app afterward.",
  repair: 'reset-state',
};

/**
 * Only `info`, because the switch is a setting and not damage. Connections are still diagnosed
 * while it is off, so their findings can follow this one.
 */
const SWITCHED_OFF: DoctorFinding = {
  code: 'master-switch-off',
  severity: 'info',
  connectionId: null,
  message:
    'AI access is switched off, so no AI app can connect right now. Turn it back on to allow connections.',
  repair: 'enable-connector',
};

/**
 * Gives at most one finding for each connection, in the order of the stored connections.
 */
function connectionFindings(
  state: ConnectorState,
  running: readonly ObservedSession[],
): readonly DoctorFinding[] {
  const launch = resolveMcpLaunch();
  const isRunning = ({ id }: McpConnection) =>
    running.some(({ record }) => record.connectionId === id);
  return state.connections.flatMap((connection) => {
    const health = diagnoseConnection(connection, state, launch);
    // Null means that the settings cannot be checked, so nothing is said, even if no session runs.
    // A running session silences only a healthy connection: one with `path-drift` is reported
    // although it is connected.
    if (health === null || (health === 'healthy' && isRunning(connection))) return [];
    // For example, `healthy` without a session becomes `connection-idle`, while `entry-missing`
    // stays as it is.
    const code = health === 'healthy' ? 'connection-idle' : health;
    // The table holds `message` as a function of the label. It is taken out here, so that the
    // finding carries the finished text.
    const { message, ...finding } = CONNECTION_FINDINGS[code];
    const { id: connectionId, label } = connection;
    return { ...finding, code, connectionId, message: message(label) };
  });
}

/**
 * The key type demands an entry for every health value but `healthy`. A value added to
 * `ConnectionHealth` fails to compile until it has a message here.
 */
const CONNECTION_FINDINGS: Readonly<
  Record<
    Exclude<ConnectionHealth, 'healthy'> | 'connection-idle',
    Pick<DoctorFinding, 'severity' | 'repair'> & { message(label: string): string }
  >
> = {
  'config-missing': {
    severity: 'error',
    message: (label) =>
      `The settings file of ${label} is gone, and Corvanta with it. If you still use the app, reconnect it.`,
    repair: 'reconnect',
  },
  'config-unreadable': {
    severity: 'error',
    // Reconnecting would not help, because the program does not change a file that it cannot read.
    message: (label) =>
      `The settings file of ${label} cannot be read. Correct it in the app, then check again.`,
    repair: 'open-app',
  },
  'entry-missing': {
    severity: 'error',
    message: (label) =>
      `The settings of ${label} no longer name Corvanta. Reconnect it to put that back.`,
    repair: 'reconnect',
  },
  'credential-stale': {
    severity: 'warning',
    // Also applies when the entry holds a working credential that belongs to another connection.
    message: (label) =>
      `${label} has a credential that no longer works. Reconnect it to give it a new one.`,
    repair: 'reconnect',
  },
  'path-drift': {
    severity: 'warning',
    // Reached only if the credential still works, because the diagnosis checks that first.
    message: (label) =>
      `${label} still starts Corvanta from where it was before. Reconnect it to use this version.`,
    repair: 'reconnect',
  },
  'divergent-copy': {
    severity: 'warning',
    // No repair is offered, because reconnecting would write the same file again.
    message: (label) =>
      `${label} has another settings file, which does not name Corvanta. If the app does not find Corvanta, set it up by hand.`,
    repair: null,
  },
  'connection-idle': {
    severity: 'info',
    message: (label) =>
      `${label} is set up but isn't connected right now. If it should be, restart that AI app.`,
    repair: 'open-app',
  },
};

const BRIDGE_FAILED: DoctorFinding = {
  code: 'gui-bridge-failed',
  severity: 'error',
  connectionId: null,
  message:
    "AI tools can't see the plan you have open right now — calculations still work. Retry the in-app connection to restore it.",
  repair: 'retry-bridge',
};

/**
 * Whether the tool host has another version than this program. A tool host keeps the version in
 * which its AI application started it.
 */
function isOfOtherVersion({ record: { mcpVersion, engineVersion } }: ObservedSession): boolean {
  // A null version is unknown and does not count as different. The comparison is for equality, not
  // for order, so any other version counts.
  return (
    (mcpVersion !== null && mcpVersion !== manifest.version) ||
    (engineVersion !== null && engineVersion !== ENGINE_VERSION)
  );
}

/**
 * The null `connectionId` is overwritten for each session, so two such sessions give two findings,
 * each with the id from its own record.
 */
const OTHER_VERSION: DoctorFinding = {
  code: 'version-mismatch',
  severity: 'warning',
  connectionId: null,
  message:
    'An AI app is still running an older Corvanta connector. Restart that app so it picks up the current one.',
  repair: 'open-app',
};

/**
 * Nothing is offered to the user, since the next AI request renews the endpoint.
 */
const BACKEND_GONE: DoctorFinding = {
  code: 'backend-endpoint-stale',
  severity: 'info',
  connectionId: null,
  message:
    'A leftover Corvanta background endpoint was found. The next AI request refreshes it automatically — no action needed.',
  repair: null,
};
