import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { sortedName } from '../providerRows.ts';
import {
  type AskService,
  inServiceWords,
  isDone,
  ServiceRefusal,
  servicePage,
} from '../serviceWords.ts';
import type { ProviderHttp } from '../tokenTransport.ts';

// This follows what is published of the service's requests. It was never tried with an account.

const BASE = '/api/public/v1';

/** The token is an API key and a user's key, with a colon between. */
export function userKeyAuth(token: string): { readonly Authorization: string } {
  return { Authorization: `UserKeyAuth ${Buffer.from(token).toString('base64')}` };
}

/** Notes are kept with their contact, so a way to the service is made for one. */
export function speakRedtail(http: ProviderHttp, contactId: string | null): ProviderHttp {
  return inServiceWords(http, async ({ method, collection, id, query, body }, askService) => {
    const ask: AskService = (verb, path, extras) => askService(verb, BASE + path, extras);
    const page = Number(query.get('cursor') ?? 1);
    const notes = `/contacts/${encodeURIComponent(contactId ?? '')}/notes`;
    switch (`${method} ${collection}`) {
      case 'GET households':
        return adapterPage('households', await readContacts(ask, page), familiesOf);
      case 'GET contacts':
        return adapterPage('contacts', await readContacts(ask, page), contactRows);
      case 'PATCH contacts':
        return writeUdf(ask, id, body);
      case 'GET activities':
        return adapterPage('activities', await readPage(ask, '/activities', 'activities', page));
      case 'POST activities':
        return createActivity(ask, body);
      case 'PATCH activities':
        return changeActivity(ask, `/activities/${id}`, body);
      case 'GET notes':
        return adapterPage('notes', await readPage(ask, notes, 'notes', page));
      case 'POST notes':
        return createNote(ask, notes, body);
      case 'PATCH notes':
        return changeNote(ask, notes, id, body);
      default:
        throw new Error(`Redtail has no answer to ${method} ${collection}`);
    }
  });
}

interface ServicePage {
  readonly rows: readonly JsonRecord[];
  readonly nextPage: number | null;
}

async function readPage(
  ask: AskService,
  path: string,
  list: string,
  page: number,
  headers: Readonly<Record<string, string>> = {},
): Promise<ServicePage> {
  const answer = await ask('GET', `${path}?page=${page}`, { headers });
  const { rows, pages } = servicePage(answer, list);
  return { rows, nextPage: page < pages ? page + 1 : null };
}

async function readAll(ask: AskService, path: string, list: string): Promise<JsonRecord[]> {
  const all: JsonRecord[] = [];
  for (let page: number | null = 1; page !== null; ) {
    const { rows, nextPage }: ServicePage = await readPage(ask, path, list, page);
    all.push(...rows);
    page = nextPage;
  }
  return all;
}

const readContacts = (ask: AskService, page: number) =>
  readPage(ask, '/contacts', 'contacts', page, { include: 'family' });

function adapterPage(
  list: string,
  { rows, nextPage }: ServicePage,
  inAdapterWords = (all: readonly JsonRecord[]): readonly object[] => all,
): object {
  return {
    [list]: inAdapterWords(rows),
    ...(nextPage !== null && { next_cursor: String(nextPage) }),
  };
}

/** There is no list of households: each comes with its contacts. */
function familiesOf(contacts: readonly JsonRecord[]): object[] {
  const families = contacts.map(({ family }) => family).filter(isPlainRecord);
  const byId = new Map(families.map((family) => [family['id'], family]));
  return Array.from(byId.values(), ({ id, name, updated_at, members }) => ({
    id,
    name,
    updated_at,
    // Gathered from pages, members would differ from one to the next, and make the household new.
    ...(Array.isArray(members) && {
      member_ids: members.filter(isPlainRecord).map(({ contact_id }) => contact_id),
    }),
  }));
}

function contactRows(contacts: readonly JsonRecord[]): object[] {
  return contacts.map((contact) => {
    const { id, updated_at, family } = contact;
    return {
      id,
      updated_at,
      name: sortedName(contact) || stringField(contact, 'company_name'),
      ...(isPlainRecord(family) && { household_id: family['id'] }),
    };
  });
}

/**
 * A contact lists only the fields that were ever filled in for it. Another one can't be found by its
 * name, and counts as refused; a name made of digits is the field's id.
 */
async function writeUdf(
  ask: AskService,
  contactId: string | null,
  { udfs }: JsonRecord,
): Promise<object> {
  const [{ name, value }] = udfs as [{ readonly name: string; readonly value: unknown }];
  const path = `/contacts/${contactId}/udfs`;
  const isMeant = ({ contact_udf_field_name, contact_udf_field_id }: JsonRecord) =>
    contact_udf_field_name === name || String(contact_udf_field_id) === name;
  const [newest] = (await readAll(ask, path, 'contact_udfs'))
    .filter(isMeant)
    .sort((a, b) => Number(b['id']) - Number(a['id']));
  if (newest?.['field_value'] === value) return {};

  const fieldId = newest?.['contact_udf_field_id'] ?? (/^\d+$/.test(name) ? Number(name) : null);
  if (fieldId === null) throw new ServiceRefusal(new Response(null, { status: 422 }));
  const body = {
    contact_id: Number(contactId),
    contact_udf_field_id: fieldId,
    field_value: value,
  };
  if (newest) {
    const udf = `${path}/${encodeURIComponent(String(newest['id']))}`;
    if (await isDone(ask('PUT', udf, { body }), ...FIXED_OR_GONE)) return {};
  }
  await ask('POST', path, { body });
  return {};
}

/** Whether the service lets anybody change fields and notes was never tried. */
const FIXED_OR_GONE = [404, 405, 410];

/** Which codes a firm has was never seen; the first should be there. */
const ACTIVITY_CODE_ID = 1;

async function createActivity(ask: AskService, asked: JsonRecord): Promise<unknown> {
  const body = {
    ...activityOf(asked),
    all_day: true,
    repeats: 'never',
    activity_code_id: ACTIVITY_CODE_ID,
    linked_contacts: [{ contact_id: Number(asked['contact_id']) }],
  };
  return memberOf(await ask('POST', '/activities', { body }), 'activity');
}

/** Whom people have linked themselves stays: an update says nothing of contacts. */
async function changeActivity(ask: AskService, path: string, asked: JsonRecord): Promise<object> {
  const isChanged = await isDone(ask('PUT', path, { body: activityOf(asked) }), 404, 410);
  return isChanged ? {} : { gone: true };
}

function activityOf({ due_on: day, contact_id: _, ...members }: JsonRecord): object {
  return { ...members, ...(day !== undefined && { start_date: day, end_date: day }) };
}

/** In the category and of the kind that notes have which a person writes. */
const noteOf = ({ body }: JsonRecord) => ({ body, category_id: 2, note_type: 1 });

async function createNote(ask: AskService, notes: string, asked: JsonRecord): Promise<unknown> {
  return memberOf(await ask('POST', notes, { body: noteOf(asked) }), 'note');
}

/** A note that can't be changed gets another beside it, once. */
async function changeNote(
  ask: AskService,
  notes: string,
  id: string | null,
  asked: JsonRecord,
): Promise<unknown> {
  const change = ask('PUT', `${notes}/${id}`, { body: noteOf(asked) });
  if (await isDone(change, ...FIXED_OR_GONE)) return {};
  const text = stringField(asked, 'body');
  const existing = await readAll(ask, notes, 'notes');
  const same = existing.find((note) => saysTheSame(stringField(note, 'body'), text));
  return same ?? createNote(ask, notes, asked);
}

/** Notes pass through HTML, which leaves only some words as they were. */
function saysTheSame(note: string, text: string): boolean {
  const lasting = text.split(' ').filter((word) => /^[\w:.[\]-]+$/.test(word));
  return lasting.every((word) => note.includes(word));
}

/** What was made comes in a frame that says what it is. */
function memberOf(answer: unknown, name: string): unknown {
  return isPlainRecord(answer) ? (answer[name] ?? answer) : answer;
}
