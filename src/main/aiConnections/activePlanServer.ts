import { randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import { clearEndpointFile, writeEndpointFile } from '../processes/endpointFile.ts';
import { listenWithDurableErrors } from '../processes/loopbackServer.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { createActivePlanRequestHandler, type ServedPlanner } from './activePlanRoutes.ts';

export interface ActivePlanHost {
  close(): void;
}

/** Starts the local server for tool hosts, and publishes its port and token in a file. */
export async function startActivePlanIpcHost(
  userDataFolder: string,
  planner: ServedPlanner,
  report: {
    /** Called after the server has failed and has been closed. */
    onRuntimeError(error: unknown): void;
    onEndpointWriteFallback(error: unknown): void;
  },
): Promise<ActivePlanHost> {
  const token = randomBytes(32).toString('base64url');
  const instanceId = randomBytes(8).toString('hex');
  const file = sharedPaths(userDataFolder).activePlanEndpoint;
  const server = createServer(createActivePlanRequestHandler({ token, instanceId }, planner));
  function close(): void {
    server.close();
    clearEndpointFile(file, instanceId);
  }
  const { port } = await listenWithDurableErrors(server, {
    onRuntimeError(error) {
      close();
      report.onRuntimeError(error);
    },
  });
  try {
    const endpoint = { port, token, pid: process.pid, instanceId };
    writeEndpointFile(file, endpoint, { onRenameFallback: report.onEndpointWriteFallback });
  } catch (error) {
    close();
    throw error;
  }
  return { close };
}
