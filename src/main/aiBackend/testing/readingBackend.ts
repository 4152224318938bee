import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import { onTestFinished } from 'vitest';
import type { LiveLibrary } from '../../library/liveLibrary.ts';
import { writeEndpointFile } from '../../processes/endpointFile.ts';
import { acquireBackendInstanceLock } from '../../processes/instanceLock.ts';
import { listenWithDurableErrors } from '../../processes/loopbackServer.ts';
import { sharedPaths } from '../../processes/sharedPaths.ts';
import { createBackendRequestHandler } from '../backendRequests.ts';
import { openableLibrary } from '../openableLibrary.ts';

export const TOKEN = randomUUID();

interface Answered {
  readonly error?: string;
  readonly clients?: readonly { readonly name: string }[];
  readonly plans?: readonly { readonly id: string }[];
}

/** A backend that reads a planner's library. For the test it runs in the planner's own process. */
export async function readingBackend({
  userDataFolder,
  codec,
}: Pick<LiveLibrary, 'userDataFolder' | 'codec'>) {
  const lock = await acquireBackendInstanceLock(userDataFolder);
  onTestFinished(() => lock?.release());
  const failures: unknown[] = [];
  const library = openableLibrary(userDataFolder, codec, (_event, error) => failures.push(error));
  onTestFinished(library.close);
  let requests = 0;
  const handleRequest = createBackendRequestHandler({
    library,
    token: TOKEN,
    instanceId: 'a',
    onRequest: () => {
      requests += 1;
    },
    logError: (error) => failures.push(error),
  });
  const server = createServer(handleRequest);
  onTestFinished(() => void server.close());
  const { port } = await listenWithDurableErrors(server, { onRuntimeError: () => {} });
  const endpoint = { port, token: TOKEN, pid: process.pid, instanceId: 'a' };
  writeEndpointFile(sharedPaths(userDataFolder).backendEndpoint, endpoint);

  async function ask(path: string, { method = 'GET', headers = {} } = {}) {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      headers: { authorization: `Bearer ${TOKEN}`, ...headers },
    });
    return { status: response.status, body: (await response.json()) as Answered };
  }
  return {
    ask,
    post: (path: string) => ask(path, { method: 'POST' }),
    errorOf: async (path: string) => (await ask(path)).body.error,
    failures,
    requests: () => requests,
  };
}
