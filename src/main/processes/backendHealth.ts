import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { type EndpointRecord, readEndpointFile } from './endpointFile.ts';
import { bearer, fetchJsonWithTimeout, loopbackUrl } from './loopbackRequest.ts';
import { sharedPaths } from './sharedPaths.ts';

const HEALTH_TIMEOUT_MS = 1_000;

/** Whether the backend responds at the address in its endpoint file. */
export async function probeBackendHealth(
  userDataDir: string,
): Promise<'no-endpoint' | 'stale' | 'healthy'> {
  const read = readEndpointFile(sharedPaths(userDataDir).backendEndpoint);
  if (read.kind === 'absent') return 'no-endpoint';
  return read.kind === 'ok' && (await isStillServing(read.endpoint)) ? 'healthy' : 'stale';
}

/**
 * Whether the server of this record still responds. A server that was killed leaves its record
 * behind, and by now another program may use its port.
 */
export async function isStillServing(
  { port, token, instanceId }: EndpointRecord,
  timeoutMs = HEALTH_TIMEOUT_MS,
): Promise<boolean> {
  const answer = await fetchJsonWithTimeout(loopbackUrl(port, '/health'), {
    headers: bearer(token),
    timeoutMs,
  });
  return (
    answer?.ok === true && isPlainRecord(answer.body) && answer.body['instanceId'] === instanceId
  );
}
