import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  type AskService,
  inServiceWords,
  isDone,
  ServiceRefusal,
  servicePage,
} from '../serviceWords.ts';
import type { ProviderHttp } from '../tokenTransport.ts';

// The requests in this file follow the service's documentation. They were never tried with an
// account.

export function accessToken(token: string): { readonly ACCESS_TOKEN: string } {
  return { ACCESS_TOKEN: token };
}

export function speakWealthbox(http: ProviderHttp): ProviderHttp {
  return inServiceWords(http, async ({ method, collection, id, query, body }, ask) => {
    const path = `/v1/${collection}`;
    const page = Number(query.get('page') ?? 1);
    switch (`${method} ${collection}`) {
      case 'GET me':
        return ask('GET', path);
      case 'GET contacts':
        return adapterPage(ask, 'contacts', page, [`${path}?`]);
      case 'PATCH contacts':
        return ask('PUT', `${path}/${id}`, { body: customFieldsOf(body) });
      // The service lists completed tasks separately.
      case 'GET tasks':
        return adapterPage(ask, 'tasks', page, [`${path}?`, `${path}?completed=true&`]);
      case 'GET notes':
        return adapterPage(ask, 'notes', page, [`${path}?`], 'status_updates');
      case 'POST tasks':
      case 'POST notes':
        return ask('POST', path, { body: { ...atNoon(body), linked_to: linksOf(body) } });
      case 'PATCH tasks':
      case 'PATCH notes':
        return changeObject(ask, `${path}/${id}`, body);
      default:
        throw new Error(`Wealthbox has no answer to ${method} ${collection}`);
    }
  });
}

const PAGE_SIZE = 100;

/** Combines the same page of several lists of the service into one. */
async function adapterPage(
  ask: AskService,
  list: string,
  page: number,
  paths: readonly string[],
  serviceList = list,
): Promise<object> {
  const rows: JsonRecord[] = [];
  let pages = 1;
  for (const path of paths) {
    const answer = await ask('GET', `${path}page=${page}&per_page=${PAGE_SIZE}`);
    const part = servicePage(answer, serviceList);
    rows.push(...part.rows);
    pages = Math.max(pages, part.pages);
  }
  return { [list]: rows, meta: { page, total_pages: pages } };
}

/**
 * Refuses a field name that is not a number: the service identifies its fields by number only, and
 * might silently ignore other names.
 */
function customFieldsOf({ custom_fields: fields }: JsonRecord): object {
  const [{ id, value }] = fields as [{ readonly id: string; readonly value: unknown }];
  if (!/^\d+$/.test(id)) throw new ServiceRefusal(new Response(null, { status: 422 }));
  return { custom_fields: [{ id: Number(id), value }] };
}

/** Sends no contacts, so that the contacts that people have linked in the CRM stay. */
async function changeObject(
  ask: AskService,
  path: string,
  { linked_to: _, ...asked }: JsonRecord,
): Promise<object> {
  const isChanged = await isDone(ask('PUT', path, { body: atNoon(asked) }), 404, 410);
  return isChanged ? {} : { gone: true };
}

/**
 * Changes the due date from a day to noon UTC, because the service expects a time. Midnight UTC
 * would be the day before in America.
 */
function atNoon(asked: JsonRecord): JsonRecord {
  const { due_date: day } = asked;
  return typeof day === 'string' ? { ...asked, due_date: `${day}T12:00:00Z` } : asked;
}

function linksOf({ linked_to: links }: JsonRecord): object[] {
  return (links as { readonly id: string }[]).map(({ id }) => ({
    id: Number(id),
    type: 'Contact',
  }));
}
