import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { isStillServing } from './backendHealth.ts';
import { type EndpointRecord, readEndpointFile } from './endpointFile.ts';
import { acquireBackendInstanceLock, type InstanceLock } from './instanceLock.ts';
import { bearer, fetchJsonWithTimeout, loopbackUrl } from './loopbackRequest.ts';
import { sharedPaths } from './sharedPaths.ts';

export type Quiesced =
  | {
      readonly ok: true;
      /**
       * Lets the backend, or the next one, open the library again. Never rejects, even if the
       * backend does not respond.
       */
      release(): Promise<void>;
    }
  | { readonly ok: false };

export const BACKEND_QUIESCE_TIMEOUT_MS = 5_000;

/**
 * Keeps every backend out of the library's files until `release` is called. A running backend
 * closes the files; if none runs, none can start. `ok` is false if neither is certain. If the
 * backend that was asked to close the files ends before `release`, another one can start and open
 * them.
 */
export async function acquireGuiBackendQuiesce(userDataDir: string): Promise<Quiesced> {
  let lock: InstanceLock | null;
  try {
    lock = await acquireBackendInstanceLock(userDataDir);
  } catch {
    // A running backend can be asked to close the library even if the lock cannot be checked.
    lock = null;
  }
  if (lock) return { ok: true, release: async () => lock.release() };
  const endpoint = backendEndpoint(userDataDir);
  if (!endpoint || !(await pause(endpoint))) return { ok: false };
  return {
    ok: true,
    async release() {
      await control(endpoint, 'resume');
    },
  };
}

/**
 * Lets the backend open the library again, in case a planner that was killed during a restore or a
 * removal has left it paused.
 */
export async function resumeBackend(userDataDir: string): Promise<void> {
  const endpoint = backendEndpoint(userDataDir);
  if (endpoint) await control(endpoint, 'resume');
}

function backendEndpoint(userDataDir: string): EndpointRecord | null {
  const read = readEndpointFile(sharedPaths(userDataDir).backendEndpoint);
  return read.kind === 'ok' ? read.endpoint : null;
}

/**
 * Asks the backend to close the library. Checks first that the server is the backend: another
 * program at the port of a killed backend might agree, while a new backend opens the library.
 */
async function pause(endpoint: EndpointRecord): Promise<boolean> {
  const isBackend = await isStillServing(endpoint, BACKEND_QUIESCE_TIMEOUT_MS);
  return isBackend && (await control(endpoint, 'quiesce'));
}

async function control(
  { port, token }: EndpointRecord,
  change: 'quiesce' | 'resume',
): Promise<boolean> {
  const answer = await fetchJsonWithTimeout(loopbackUrl(port, `/control/${change}`), {
    method: 'POST',
    headers: bearer(token),
    timeoutMs: BACKEND_QUIESCE_TIMEOUT_MS,
  });
  return answer?.ok === true && isPlainRecord(answer.body) && answer.body['ok'] === true;
}
