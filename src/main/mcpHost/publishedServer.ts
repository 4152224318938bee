import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isStillServing } from '../processes/backendHealth.ts';
import { readEndpointFile } from '../processes/endpointFile.ts';
import { bearer, fetchJsonWithTimeout, loopbackUrl } from '../processes/loopbackRequest.ts';

export interface PublishedRequest {
  readonly headers?: Readonly<Record<string, string>>;
  /** Is sent as JSON. */
  readonly body?: object;
  readonly timeoutMs: number;
  readonly signal: AbortSignal;
}

/** Asks the server that a file tells of. Null where it does not answer any more. */
export async function askPublishedServer(
  endpointFile: string,
  path: string,
  { headers, body, timeoutMs, signal }: PublishedRequest,
): Promise<JsonRecord | null> {
  const read = readEndpointFile(endpointFile);
  // Before each request: a stranger who has its port by now would be sent a plan, or say "allow".
  if (read.kind !== 'ok' || !(await isStillServing(read.endpoint))) return null;
  const { port, token } = read.endpoint;
  const answer = await fetchJsonWithTimeout(loopbackUrl(port, path), {
    method: body ? 'POST' : 'GET',
    headers: { ...headers, ...bearer(token) },
    ...(body && { body: JSON.stringify(body) }),
    timeoutMs,
    signal,
  });
  return isPlainRecord(answer?.body) ? answer.body : null;
}
