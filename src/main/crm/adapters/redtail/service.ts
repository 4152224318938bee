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

// The requests in this file follow the service's documentation. They were never tried with an
// account.

const BASE = '/api/public/v1';

/** The token is an API key and a user's key, with a colon between. */
export function userKeyAuth(token: string): { readonly Authorization: string } {
  return { Authorization: `UserKeyAuth ${Buffer.from(token).toString('base64')}` };
}

/** Translates the adapter's requests for Redtail, where the path of a note contains its contact. */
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

/** Collects the households from the contacts, because the service has no list of households. */
function familiesOf(contacts: readonly JsonRecord[]): object[] {
  const families = contacts.map(({ family }) => family).filter(isPlainRecord);
  const byId = new Map(families.map((family) => [family['id'], family]));
  return Array.from(byId.values(), ({ id, name, updated_at, members }) => ({
    id,
    name,
    updated_at,
    // Takes the members that the service lists. If they were collected from the contacts of a page,
    // they would differ from page to page, and the household would count as changed.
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
 * Writes one custom field of a contact. The service lists only fields that were filled in for this
 * contact before; other fields cannot be found by name, and count as refused. A name made of digits
 * is the field's id.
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
    if (await isDone(ask('PUT', udf, { body }), ...CHANGE_REFUSED_STATUSES)) return {};
  }
  await ask('POST', path, { body });
  return {};
}

/**
 * Statuses with which the service refuses to change a field or note. Whether it allows such changes
 * at all was never tried.
 */
const CHANGE_REFUSED_STATUSES = [404, 405, 410];

/** The activity code of every task. Whether each firm has this code was never tried. */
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

/** Sends no contacts, so that the contacts that people have linked in the CRM stay. */
async function changeActivity(ask: AskService, path: string, asked: JsonRecord): Promise<object> {
  const isChanged = await isDone(ask('PUT', path, { body: activityOf(asked) }), 404, 410);
  return isChanged ? {} : { gone: true };
}

function activityOf({ due_on: day, contact_id: _, ...members }: JsonRecord): object {
  return { ...members, ...(day !== undefined && { start_date: day, end_date: day }) };
}

/** Category 2 and type 1 are assumed to be those of ordinary notes. This was never tried. */
const noteOf = ({ body }: JsonRecord) => ({ body, category_id: 2, note_type: 1 });

async function createNote(ask: AskService, notes: string, asked: JsonRecord): Promise<unknown> {
  return memberOf(await ask('POST', notes, { body: noteOf(asked) }), 'note');
}

/** Changes a note. If the service refuses, adds a new note, unless one with this text exists. */
async function changeNote(
  ask: AskService,
  notes: string,
  id: string | null,
  asked: JsonRecord,
): Promise<unknown> {
  const change = ask('PUT', `${notes}/${id}`, { body: noteOf(asked) });
  if (await isDone(change, ...CHANGE_REFUSED_STATUSES)) return {};
  const text = stringField(asked, 'body');
  const existing = await readAll(ask, notes, 'notes');
  const same = existing.find((note) => saysTheSame(stringField(note, 'body'), text));
  return same ?? createNote(ask, notes, asked);
}

/** Compares only words that HTML leaves unchanged, because the service may return notes as HTML. */
function saysTheSame(note: string, text: string): boolean {
  const lasting = text.split(' ').filter((word) => /^[\w:.[\]-]+$/.test(word));
  return lasting.every((word) => note.includes(word));
}

/** Unwraps a created object, which the service returns inside a member such as `note`. */
function memberOf(answer: unknown, name: string): unknown {
  return isPlainRecord(answer) ? (answer[name] ?? answer) : answer;
}
