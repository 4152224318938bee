import type { Server } from 'node:http';

/** Lets a server listen where only this machine reaches it, at a port that the system picks. */
export async function listenWithDurableErrors(
  server: Server,
  { onRuntimeError }: { onRuntimeError(error: unknown): void },
): Promise<{ readonly port: number }> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  server.once('error', reject);
  server.listen(0, '127.0.0.1', resolve);
  await promise;
  const address = server.address();
  if (typeof address !== 'object' || !address) {
    server.close();
    throw new Error('MCP backend: failed to bind localhost port');
  }
  server.off('error', reject);
  server.on('error', onRuntimeError);
  return { port: address.port };
}
