import type { IncomingMessage, ServerResponse } from 'node:http';
import {
  ACTIVATION_RECOVERY_BLOCKED,
  ADVISOR_LIBRARY_LOCKED,
  BACKEND_QUIESCED,
  LIBRARY_UNAVAILABLE,
  OFFBOARDING_RECOVERY_BLOCKED,
} from './backendRefusals.ts';
import { libraryRoute } from './libraryRoutes.ts';
import type { OpenableLibrary } from './openableLibrary.ts';

interface Backend {
  readonly library: OpenableLibrary;
  readonly token: string;
  readonly instanceId: string;
  /** Called for every request with the right token. */
  onRequest(): void;
  logError(error: unknown): void;
}

/** Answers the planner, which pauses the backend, and the tool hosts, which read the library. */
export function createBackendRequestHandler({
  library,
  token,
  instanceId,
  onRequest,
  logError,
}: Backend) {
  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    if (request.headers.authorization !== `Bearer ${token}`) {
      return answer(response, refusal('UNAUTHORIZED'), 401);
    }
    onRequest();
    const address = new URL(request.url ?? '/', 'http://127.0.0.1');
    if (address.pathname.startsWith('/library/')) {
      return answerOfLibrary(request, response, address);
    }
    switch (`${request.method} ${address.pathname}`) {
      case 'GET /health':
        return answer(response, { ok: true, instanceId, pid: process.pid });
      case 'POST /control/quiesce':
        library.quiesce();
        return answer(response, { ok: true, quiesced: true });
      case 'POST /control/resume':
        library.resume();
        return answer(response, { ok: true, quiesced: false });
      default:
        return answer(response, refusal('NOT_FOUND'), 404);
    }
  };

  /**
   * The order of the checks matters: nobody may learn what the library contains before being
   * allowed to read it.
   */
  async function answerOfLibrary(
    request: IncomingMessage,
    response: ServerResponse,
    address: URL,
  ): Promise<void> {
    const refused = refusalBeforeKey();
    if (refused) return answer(response, refused);
    const route = request.method === 'GET' ? libraryRoute(address) : null;
    if (!route) return answer(response, refusal('NOT_FOUND'), 404);
    await library.prepareKey();
    if (library.isQuiesced()) return answer(response, BACKEND_QUIESCED);
    if (library.governance.locked()) return answer(response, ADVISOR_LIBRARY_LOCKED);

    try {
      const store = library.getStore();
      if (!store) return answer(response, LIBRARY_UNAVAILABLE);
      const { body, access } = route(store);
      answer(response, body);
      const connectionId = request.headersDistinct['x-zq-connection']?.[0] || null;
      if (access) library.governance.recordAccess({ ...access, connectionId });
    } catch (error) {
      logError(error);
      if (!response.headersSent) answer(response, LIBRARY_UNAVAILABLE);
    }
  }

  function refusalBeforeKey(): object | null {
    if (library.isQuiesced()) return BACKEND_QUIESCED;
    if (library.isActivationUnresolved()) return ACTIVATION_RECOVERY_BLOCKED;
    if (library.isOffboardingUnresolved()) return OFFBOARDING_RECOVERY_BLOCKED;
    return library.governance.lockedWithoutKey() ? ADVISOR_LIBRARY_LOCKED : null;
  }
}

export function answer(response: ServerResponse, body: object, status = 200): void {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
}

const refusal = (error: string) => ({ ok: false, error });
