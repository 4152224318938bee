import type {
  ConfigConsent,
  ConfigPreview,
  ConfigWritten,
} from '#window-bridge/aiConnectionsApi.ts';
import { recordLibraryRotation } from '../auditLedger/governanceEvents.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { refused } from './configEdit.ts';
import { type ConfigChange, previewClientConfig, writeClientConfig } from './configWrite.ts';
import { mintCredential } from './connectionCredential.ts';
import { rotateConnectionVerifier } from './connections.ts';
import { loadConnectorState } from './connectorState.ts';
import { resolveMcpLaunch } from './toolHostLaunch.ts';
import { endRefusedSessions } from './toolHostSessions.ts';

/** Shows how a repair would change the settings of a connected AI application. Writes nothing. */
export function previewClientRepair(
  context: Pick<AiConnectionsContext, 'userDataFolder'>,
  connectionId: string,
): ConfigPreview {
  const repair = repairOf(connectionId, context);
  if (!repair) return CONNECTION_MISSING;
  const preview = previewClientConfig(repair.change);
  return preview.ok
    ? { ...preview, alreadyConnected: preview.action === 'replace-entry' }
    : preview;
}

/** Writes the connection's entry anew, with a new credential. The old one no longer works. */
export async function performClientRepair(
  context: Pick<AiConnectionsContext, 'userDataFolder' | 'startedLedger'>,
  connectionId: string,
  { attested, expectedFingerprint }: ConfigConsent,
): Promise<ConfigWritten> {
  const ledger = await context.startedLedger();
  const repair = repairOf(connectionId, context);
  if (!repair) return CONNECTION_MISSING;
  if (!attested) return refused('not-attested');
  const { userDataFolder } = context;
  const { credential, verifier } = mintCredential(connectionId);
  const { change, label } = repair;
  const written = writeClientConfig({ ...change, credential, expectedFingerprint, userDataFolder });
  if (!written.ok) return written;
  const { targetPath } = written;
  if (!rotateConnectionVerifier(userDataFolder, connectionId, verifier, targetPath).ok) {
    return refused('state-corrupt');
  }
  endRefusedSessions(userDataFolder, connectionId);
  recordLibraryRotation(ledger, {
    connectionId,
    connectionLabel: label,
    note: 'Connection credential rotated (repair)',
  });
  return { ...written, connectionId };
}

const CONNECTION_MISSING = refused('connection-missing');

/**
 * The change that repairs a connection's settings. Null if the connection cannot be found, or if
 * the program did not write its settings.
 */
function repairOf(
  connectionId: string,
  { userDataFolder }: Pick<AiConnectionsContext, 'userDataFolder'>,
): { readonly label: string; readonly change: ConfigChange } | null {
  const state = loadConnectorState(userDataFolder);
  const connections = state.kind === 'valid' ? state.doc.connections : [];
  const connection = connections.find(({ id }) => id === connectionId);
  if (!connection?.configWrittenTo) return null;
  const { label, configWrittenTo: targetPath } = connection;
  return { label, change: { targetPath, launch: resolveMcpLaunch(), mayReplace: () => true } };
}
