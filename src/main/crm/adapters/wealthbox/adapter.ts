import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import type { ConnectorAdapter } from '../adapterContract.ts';
import type { AdapterOptions } from '../adapterOptions.ts';
import { schemaChanged } from '../cappedResponse.ts';
import {
  documentExportBinding,
  identifierImportBindings,
  taskExportBindings,
  workflowExportBindings,
} from '../fieldBindings.ts';
import type { CrmRecord } from '../identifierChange.ts';
import { indexNumberedPagesByMarker } from '../markerScan.ts';
import { type CrmWords, createPreviewAdapter } from '../previewAdapter.ts';
import { type ProviderRow, providerRows, sortedName } from '../providerRows.ts';
import { createProviderTransport } from '../providerTransport.ts';
import { CONNECTOR_ORIGINS } from '../tokenTransport.ts';
import { accessToken, speakWealthbox } from './service.ts';

export const CONNECTOR_ADAPTER_ID = 'wealthbox';

export function createWealthboxAdapter(options: AdapterOptions = {}): ConnectorAdapter {
  return createPreviewAdapter(options, WEALTHBOX);
}

const WEALTHBOX: CrmWords = {
  id: CONNECTOR_ADAPTER_ID,
  names: { displayName: 'Wealthbox', productName: 'Wealthbox CRM' },
  providerApi: 'v1',
  fieldMap: [
    ...identifierImportBindings(
      'Contact.id where Contact.type == Household',
      'Person Contact.id including Household.members[].id',
    ),
    ...workflowExportBindings(
      'Configured Contact custom field',
      'Configured Contact date custom field',
    ),
    ...taskExportBindings({
      title: 'Task.name',
      status: 'Task.complete',
      dueDate: 'Task.due_date',
      actionReference: 'Task.description',
    }),
    documentExportBinding('Contact-linked Note.content'),
  ],
  createTransport: (resolveToken) =>
    createProviderTransport(CONNECTOR_ORIGINS.wealthbox, accessToken, speakWealthbox, resolveToken),

  async readPage(cursor, ask) {
    const page = /^\d+$/.test(cursor ?? '') ? Number(cursor) : 1;
    const answer = await ask(pathAt('/v1/contacts', page));
    const isKnown = Array.isArray(answer) || (isPlainRecord(answer) && 'contacts' in answer);
    if (!isKnown) throw schemaChanged();
    const { items, nextPage } = numberedPage(answer, 'contacts');
    return {
      records: mapContacts(items),
      nextCursor: nextPage === null ? null : String(nextPage),
    };
  },

  exported: {
    tasks: {
      path: '/v1/tasks',
      rows: 'tasks',
      text: 'description',
      names: {
        title: 'name',
        complete: 'complete',
        dueDate: 'due_date',
        description: 'description',
      },
    },
    notes: { path: '/v1/notes', rows: 'notes', text: 'content' },
    link: (contactId) => ({ linked_to: [{ id: contactId }] }),
    contactField: (id, value) => ({ custom_fields: [{ id, value }] }),
    findByMarker: ({ path, rows }, ask, markerOf, wanted) =>
      indexNumberedPagesByMarker(
        async (page) => numberedPage(await ask(pathAt(path, page)), rows),
        markerOf,
        ({ id }) => id,
        wanted,
      ),
  },
  health: {
    door: '/v1/me',
    lists: {
      'household-contact-identifiers': '/v1/contacts?page=1',
      'tasks-actions': '/v1/tasks',
    },
  },
};

const pathAt = (path: string, page: number) => `${path}?page=${page}`;

/** A bare array instead of a page object has no next page. */
function numberedPage(answer: unknown, rows: string) {
  const page = isPlainRecord(answer) ? answer : { [rows]: answer };
  const { page: place, total_pages: pages } = isPlainRecord(page['meta']) ? page['meta'] : {};
  const isFollowed = typeof place === 'number' && typeof pages === 'number' && place < pages;
  return { items: providerRows(page[rows]), nextPage: isFollowed ? place + 1 : null };
}

/**
 * Returns the households and people of a page. Firms and trusts are left out, because they are no
 * clients. People who are also members of a household on the page are returned only once.
 */
function* mapContacts(contacts: readonly ProviderRow[]): Generator<CrmRecord> {
  const membersOf = (contact: ProviderRow) => providerRows(contact['members']);
  const names = new Map(
    [...contacts.flatMap(membersOf), ...contacts].map((each) => [each.id, nameOf(each)]),
  );
  const ownRows = new Map(contacts.map((contact) => [contact.id, contact]));
  const readPeople = new Set<string>();
  for (const contact of contacts) {
    const { updated_at } = contact;
    const type = stringField(contact, 'type') || 'Person';
    const members = type === 'Household' ? membersOf(contact) : [];
    if (type === 'Household') {
      const version = JSON.stringify([versionOf(contact), members.map(({ id }) => id)]);
      yield { entityType: 'household', row: contact, version, name: nameOf(contact) };
    }
    const people =
      type === 'Person'
        ? [contact]
        : members.map(({ id }) => ({
            id,
            updated_at: later(updated_at, ownRows.get(id)?.['updated_at']),
          }));
    for (const person of people) {
      if (readPeople.has(person.id)) continue;
      readPeople.add(person.id);
      const name = names.get(person.id) ?? '';
      yield { entityType: 'contact', row: person, version: versionOf(person), name };
    }
  }
}

/**
 * The later of two times. With the household's time alone, a renamed person would not count as
 * changed.
 */
const later = (household: unknown, person: unknown) =>
  Date.parse(String(person)) > Date.parse(String(household)) ? person : household;

const nameOf = (contact: ProviderRow) => sortedName(contact) || stringField(contact, 'name');

const versionOf = ({ id, updated_at: changedAt }: ProviderRow) =>
  typeof changedAt === 'string' ? changedAt : id;
