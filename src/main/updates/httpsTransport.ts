import type { IncomingHttpHeaders } from 'node:http';
import { get } from 'node:https';

/** Sends a single GET request. Redirects are returned, not followed. */
export interface UpdateTransport {
  request(wanted: {
    readonly url: string;
    /** How long the server may be silent. */
    readonly timeoutMs: number;
    readonly maxBytes: number;
  }): Promise<TransportAnswer>;
}

export interface TransportAnswer {
  readonly statusCode: number;
  readonly headers: IncomingHttpHeaders;
  readonly body: Uint8Array;
}

/** Thrown if the server was silent for too long, or if its response was too large. */
class TransportError extends Error {
  readonly code: 'ETIMEDOUT' | 'OVERSIZED';

  constructor(code: TransportError['code']) {
    super(code === 'OVERSIZED' ? 'oversized' : 'timeout');
    this.code = code;
  }
}

export function createHttpsTransport(start: typeof get = get): UpdateTransport {
  return {
    request({ url, timeoutMs, maxBytes }) {
      const answer = Promise.withResolvers<TransportAnswer>();
      const giveUp = (code: TransportError['code']) => {
        // Destroying the request is not enough: data that has already arrived can still complete
        // the response.
        answer.reject(new TransportError(code));
        request.destroy();
      };
      const request = start(url, { timeout: timeoutMs }, (response) => {
        const chunks: Uint8Array[] = [];
        let received = 0;
        response.on('data', (chunk: Uint8Array) => {
          received += chunk.length;
          if (received > maxBytes) giveUp('OVERSIZED');
          else chunks.push(chunk);
        });
        response.on('error', answer.reject);
        response.on('end', () => {
          const { statusCode = 0, headers } = response;
          answer.resolve({ statusCode, headers, body: Buffer.concat(chunks) });
        });
      });
      request.on('timeout', () => giveUp('ETIMEDOUT'));
      request.on('error', answer.reject);
      return answer.promise;
    },
  };
}
