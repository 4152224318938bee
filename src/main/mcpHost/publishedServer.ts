import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isStillServing } from '../processes/backendHealth.ts';
import { readEndpointFile } from '../processes/endpointFile.ts';
import { bearer, fetchJsonWithTimeout, loopbackUrl } from '../processes/loopbackRequest.ts';

export interface PublishedRequest {
  readonly headers?: Readonly<Record<string, string>>;
  /** Sent as JSON in a POST request. Without a body, the request is a GET request. */
  readonly body?: object;
  readonly timeoutMs: number;
  readonly signal: AbortSignal;
}

/**
 * Sends a request to the server whose port and token are in `endpointFile`. Null if that server
 * does not answer with a JSON object.
 */
export async function askPublishedServer(
  endpointFile: string,
  path: string,
  { headers, body, timeoutMs, signal }: PublishedRequest,
): Promise<JsonRecord | null> {
  const read = readEndpointFile(endpointFile);
  // Checked before each request, because another program may have the port by now. It would receive
  // a plan, or could answer "allow".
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
