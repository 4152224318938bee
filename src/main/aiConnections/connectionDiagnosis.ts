import type { ConnectionHealth } from '#window-bridge/aiConnectionsApi.ts';
import { verifyCredential } from './connectionCredential.ts';
import type { ConnectorState, McpConnection } from './connectorState.ts';
import { hasDivergentSibling } from './siblingConfigs.ts';
import { credentialOf, readEntry, type ToolHostEntry } from './toolHostEntry.ts';
import { launchMatches } from './toolHostLaunch.ts';

/**
 * Checks whether the AI application's settings still connect it to this program. Null for a
 * `legacy` connection, and for one whose settings the user maintains by hand, because the program
 * does not know where they are.
 */
export function diagnoseConnection(
  { id, kind, configWrittenTo }: McpConnection,
  state: ConnectorState,
  currentLaunch: ToolHostEntry,
): ConnectionHealth | null {
  if (kind === 'legacy' || !configWrittenTo) return null;
  const read = readEntry(configWrittenTo);
  if (read.kind !== 'found') return read.kind;
  const verified = verifyCredential(state, credentialOf(read.entry));
  if (!verified.ok || verified.connection.id !== id) return 'credential-stale';
  if (!launchMatches(read.entry, currentLaunch)) return 'path-drift';
  return hasDivergentSibling(configWrittenTo) ? 'divergent-copy' : 'healthy';
}
