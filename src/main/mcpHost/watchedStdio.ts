import type { JSONRPCMessage } from '@modelcontextprotocol/server';
import { StdioServerTransport } from '@modelcontextprotocol/server/stdio';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { HostClient } from './hostSession.ts';

/**
 * Standard input and output. Calls `onFirstRequest` when the first request arrives, apart from
 * `server/discover`.
 */
export class WatchedStdio extends StdioServerTransport {
  #onFirstRequest: ((client: HostClient) => void) | null;

  constructor(onFirstRequest: (client: HostClient) => void) {
    super();
    this.#onFirstRequest = onFirstRequest;
  }

  override async start(): Promise<void> {
    const take = this.onmessage;
    this.onmessage = (message) => {
      this.#watch(message);
      take?.(message);
    };
    await super.start();
  }

  #watch(message: JSONRPCMessage): void {
    // `server/discover` does not count, because some applications start a process only for this
    // request, and another one to work with.
    if (!('method' in message) || message.method === 'server/discover') return;
    this.#onFirstRequest?.(clientOf(message.method, message.params ?? {}));
    this.#onFirstRequest = null;
  }
}

/**
 * Up to 2025, the protocol names the client in its first request, `initialize`. Since then, each
 * request names it.
 */
function clientOf(method: string, params: JsonRecord): HostClient {
  const { _meta: meta } = params;
  const named = isPlainRecord(meta) ? meta['io.modelcontextprotocol/clientInfo'] : undefined;
  const { name, version } = Object(
    named ?? (method === 'initialize' ? params['clientInfo'] : null),
  );
  return {
    clientName: typeof name === 'string' ? name : null,
    clientVersion: typeof version === 'string' ? version : null,
    protocolEra: named ? 'modern' : 'legacy',
  };
}
