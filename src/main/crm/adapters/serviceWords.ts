import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { readCappedJson, schemaChanged } from './cappedResponse.ts';
import type { ProviderHttp, ProviderRequest } from './tokenTransport.ts';

/** A request as the adapter makes it. */
export interface AdapterRequest {
  readonly method: ProviderRequest['method'];
  /** The first part of the path, such as "contacts". */
  readonly collection: string;
  /** The second part, as it stands in an address. */
  readonly id: string | null;
  readonly query: URLSearchParams;
  readonly body: JsonRecord;
}

/** Asks the service in its own words. An answer without a body is an empty record. */
export type AskService = (
  method: ProviderRequest['method'],
  path: string,
  extras?: { readonly body?: object; readonly headers?: Readonly<Record<string, string>> },
) => Promise<unknown>;

/** The service does not do what it was asked. Uncaught, this reaches the transport as its answer. */
export class ServiceRefusal extends Error {
  override readonly name = 'ServiceRefusal';
  readonly response: Response;

  constructor({ status, headers }: Response) {
    super(`The service answered ${status}`);
    this.response = new Response(null, { status, headers });
  }
}

/** False where the service refuses a change in one of these ways. */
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

/** Stands between an adapter's transport and a service that has other requests. */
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

/** One page of a service's list, and how many there are. */
export function servicePage(
  answer: unknown,
  list: string,
): { readonly rows: readonly JsonRecord[]; readonly pages: number } {
  const { [list]: rows, meta } = isPlainRecord(answer) ? answer : {};
  if (!Array.isArray(rows)) throw schemaChanged();
  // A service that counts more pages than it has would be asked without end.
  const pages = isPlainRecord(meta) && rows.length > 0 ? Number(meta['total_pages']) : 1;
  return { rows: rows.filter(isPlainRecord), pages: pages || 1 };
}
