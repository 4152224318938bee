import type { IncomingMessage } from 'node:http';
import { parseJson } from '#archive-parser/records/recordKinds.ts';

type JsonBody =
  | { readonly ok: true; readonly value: unknown }
  | { readonly ok: false; readonly reason: 'too_large' | 'unreadable' };

/**
 * Reads the body of a request. A body over `maxBytes` is refused at once, and the rest of it is
 * discarded.
 */
export function readJsonBody(request: IncomingMessage, maxBytes: number): Promise<JsonBody> {
  const { promise, resolve } = Promise.withResolvers<JsonBody>();
  const chunks: Buffer[] = [];
  let size = 0;
  request.on('data', (chunk: Buffer) => {
    size += chunk.length;
    if (size <= maxBytes) {
      chunks.push(chunk);
    } else {
      chunks.length = 0;
      resolve({ ok: false, reason: 'too_large' });
    }
  });
  request.on('end', () => {
    const value = parseJson(Buffer.concat(chunks).toString('utf8'));
    resolve(value === undefined ? UNREADABLE : { ok: true, value });
  });
  request.on('error', () => resolve(UNREADABLE));
  return promise;
}

const UNREADABLE = { ok: false, reason: 'unreadable' } as const;
