import { tmpdir } from 'node:os';
import { Client, type VersionNegotiationMode } from '@modelcontextprotocol/client';
import { StdioClientTransport } from '@modelcontextprotocol/client/stdio';
import type { leaveClosedPlanner } from '../../aiBackend/testing/leaveClosedPlanner.ts';
import { writeConnectorState } from '../../aiConnections/connectorState.ts';
import { withCredential } from '../../aiConnections/toolHostEntry.ts';
import { resolveMcpLaunch } from '../../aiConnections/toolHostLaunch.ts';
import { readEndpointFile } from '../../processes/endpointFile.ts';
import { sharedPaths } from '../../processes/sharedPaths.ts';
import { connectionState } from './connectionState.ts';

/**
 * The environment variables that the protocol's TypeScript client passes on by default, except on
 * Windows.
 */
const PASSED_ON = ['HOME', 'LOGNAME', 'PATH', 'SHELL', 'TERM', 'USER'];

/**
 * AI applications that may read the library of a closed planner. Each starts a tool host in a
 * process of its own.
 */
export function outsideApplication({
  userDataFolder,
  environment,
}: Awaited<ReturnType<typeof leaveClosedPlanner>>) {
  const { credential, state } = connectionState({ allowLibraryRead: true });
  writeConnectorState(userDataFolder, state);
  const { command, args, env } = withCredential(resolveMcpLaunch(), credential);
  const { backendEndpoint, sessions } = sharedPaths(userDataFolder);
  const passedOn = PASSED_ON.map((name) => [name, process.env[name] ?? '']);
  return {
    sessions,
    /** Starts the tool host as the application's settings say. */
    async connect(mode: VersionNegotiationMode): Promise<Client> {
      const client = new Client({ name: 'Cursor', version: '3' }, { versionNegotiation: { mode } });
      const transport = new StdioClientTransport({
        command,
        args: [...args],
        cwd: tmpdir(),
        env: { ...Object.fromEntries(passedOn), ...env, ...environment },
      });
      await client.connect(transport);
      return client;
    },
    endBackend(): void {
      const backend = readEndpointFile(backendEndpoint);
      if (backend.kind === 'ok') process.kill(backend.endpoint.pid);
    },
  };
}
