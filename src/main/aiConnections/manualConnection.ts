import { existsSync, mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import type { AiConnectionsStatus, ManualSetup } from '#window-bridge/aiConnectionsApi.ts';
import { recordLibraryRotation } from '../auditLedger/governanceEvents.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import { BACKEND_ARGUMENT } from '../processes/backendRole.ts';
import { SHARED_FOLDER_MODE, sharedPaths } from '../processes/sharedPaths.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { MANUAL_CONNECTION_ID, regenerateManualConnection } from './connections.ts';
import { loadConnectorState } from './connectorState.ts';
import { formatCodexEntryToml, formatMcpConfigJson } from './manualConfigText.ts';
import { type ToolHostEntry, withCredential } from './toolHostEntry.ts';
import { resolveMcpLaunch } from './toolHostLaunch.ts';

/** How to set up an AI application by hand. Contains no credential. */
export function manualSetup({
  userDataFolder,
}: Pick<AiConnectionsContext, 'userDataFolder'>): ManualSetup {
  const state = loadConnectorState(userDataFolder);
  const connections = state.kind === 'valid' ? state.doc.connections : [];
  const hasConnection = connections.some(({ id }) => id === MANUAL_CONNECTION_ID);
  return launchInfo(userDataFolder, resolveMcpLaunch(), { hasConnection });
}

/**
 * Makes a credential for the manual connection. Returns it, and stores it in the file from which
 * the user copies the settings. An earlier credential no longer works.
 */
export async function generateManualConnection({
  userDataFolder,
  startedLedger,
}: Pick<AiConnectionsContext, 'userDataFolder' | 'startedLedger'>): Promise<ManualSetup> {
  const ledger = await startedLedger();
  const launch = resolveMcpLaunch();
  const { manualConfig } = sharedPaths(userDataFolder);
  const made = regenerateManualConnection(userDataFolder, {
    now: new Date(),
    writeConfig(credential) {
      mkdirSync(dirname(manualConfig), { recursive: true, mode: SHARED_FOLDER_MODE });
      replaceFileDurableSync(manualConfig, formatMcpConfigJson(withCredential(launch, credential)));
    },
  });
  if (!made.ok) throw new Error(STATE_CORRUPT);
  const { credential, record } = made;
  recordLibraryRotation(ledger, {
    connectionId: record.id,
    connectionLabel: record.label,
    note: 'Manual connection credential rotated',
  });
  const entry = withCredential(launch, credential);
  return launchInfo(userDataFolder, entry, { hasConnection: true, credential });
}

const STATE_CORRUPT =
  "Corvanta Kestrix's connection settings could not be read, so no connection was generated. Repair them and try again.";

function launchInfo(
  userDataFolder: string,
  entry: ToolHostEntry,
  known: Pick<ManualSetup, 'hasConnection' | 'credential'>,
): ManualSetup {
  const { command, args } = entry;
  return {
    command,
    args,
    configPath: sharedPaths(userDataFolder).manualConfig,
    configJson: formatMcpConfigJson(entry),
    codexToml: formatCodexEntryToml(entry),
    ...known,
    mergeHints: MERGE_HINTS,
    mcpFlag: BACKEND_ARGUMENT,
    cliPath: args[0] ?? command,
  };
}

const MERGE_HINTS = [
  'Where the app’s settings have “mcpServers” already, add only the part named “corvanta” to it.',
  'Restart the app afterwards.',
];

export function getMcpStatus({
  userDataFolder,
  activePlanBridgeStatus,
}: Pick<AiConnectionsContext, 'userDataFolder' | 'activePlanBridgeStatus'>): AiConnectionsStatus {
  const { manualConfig } = sharedPaths(userDataFolder);
  return {
    configPath: existsSync(manualConfig) ? manualConfig : null,
    packaged: false,
    activePlanBridge: activePlanBridgeStatus(),
  };
}
