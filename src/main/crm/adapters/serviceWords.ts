import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { readCappedJson, schemaChanged } from './cappedResponse.ts';
import type { ProviderHttp, ProviderRequest } from './tokenTransport.ts';

/** A request of the adapter, before it is translated for the service. */
export interface AdapterRequest {
  readonly method: ProviderRequest['method'];
  /** The part of the path after the version, such as "contacts". */
  readonly collection: string;
  /** The part of the path after `collection`, still URL-encoded. */
  readonly id: string | null;
  readonly query: URLSearchParams;
  readonly body: JsonRecord;
}

/**
 * Sends a request in the service's own format. Returns `{}` for a response with status 204, which
 * has no body.
 */
export type AskService = (
  method: ProviderRequest['method'],
  path: string,
  extras?: { readonly body?: object; readonly headers?: Readonly<Record<string, string>> },
) => Promise<unknown>;

/**
 * Reports a refused request, with the response. If nothing catches this error, `inServiceWords`
 * passes the response on to the adapter's transport.
 */
export class ServiceRefusal extends Error {
  override readonly name = 'ServiceRefusal';
  readonly response: Response;

  constructor({ status, headers }: Response) {
    super(`The service answered ${status}`);
    this.response = new Response(null, { status, headers });
  }
}

/** Waits for a change. Returns false if the service refuses it with a status in `refusals`. */
export async function isDone(
  change: Promise<unknown>,
  ...refusals: readonly number[]
): Promise<boolean> {
  try {
    await change;
    return true;
  } catch (error) {
    if (error instanceof ServiceRefusal && refusals.includes(error.response.status)) return false;
    throw error;
  }
}

/** Connects an adapter with a service that expects other requests. `answer` translates each one. */
export function inServiceWords(
  http: ProviderHttp,
  answer: (asked: AdapterRequest, ask: AskService) => Promise<unknown>,
): ProviderHttp {
  return async (url, request) => {
    const { origin, pathname, searchParams } = new URL(url);
    const [, , collection = '', id = null] = pathname.split('/');
    const { 'Content-Type': _ofOldBody, ...ownHeaders } = request.headers;
    const ask: AskService = async (method, path, { body, headers } = {}) => {
      const response = await http(`${origin}${path}`, {
        method,
        headers: {
          ...ownHeaders,
          ...headers,
          ...(body && { 'Content-Type': 'application/json' }),
        },
        ...(body && { body: JSON.stringify(body) }),
        signal: request.signal,
        redirect: request.redirect,
      });
      if (!response.ok) {
        await response.body?.cancel().catch(() => {});
        throw new ServiceRefusal(response);
      }
      return response.status === 204 ? {} : readCappedJson(response);
    };
    const given: unknown = request.body === undefined ? null : JSON.parse(request.body);
    const { method } = request;
    const body = isPlainRecord(given) ? given : {};
    try {
      return Response.json(
        await answer({ method, collection, id, query: searchParams, body }, ask),
      );
    } catch (error) {
      if (error instanceof ServiceRefusal) return error.response;
      throw error;
    }
  };
}

/** The rows of one page of a service's list, and the number of pages. */
export function servicePage(
  answer: unknown,
  list: string,
): { readonly rows: readonly JsonRecord[]; readonly pages: number } {
  const { [list]: rows, meta } = isPlainRecord(answer) ? answer : {};
  if (!Array.isArray(rows)) throw schemaChanged();
  // An empty page ends the list. Otherwise a service that counts more pages than it has would be
  // asked for each of them.
  const pages = isPlainRecord(meta) && rows.length > 0 ? Number(meta['total_pages']) : 1;
  return { rows: rows.filter(isPlainRecord), pages: pages || 1 };
}
