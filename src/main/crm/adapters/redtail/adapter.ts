import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import type { ConnectorAdapter } from '../adapterContract.ts';
import type { AdapterOptions } from '../adapterOptions.ts';
import {
  documentExportBinding,
  identifierImportBindings,
  taskExportBindings,
  workflowExportBindings,
} from '../fieldBindings.ts';
import { indexCursorPagesByMarker } from '../markerScan.ts';
import { type CrmWords, createPreviewAdapter } from '../previewAdapter.ts';
import { type ProviderRow, providerRows } from '../providerRows.ts';
import { createProviderTransport } from '../providerTransport.ts';
import { CONNECTOR_ORIGINS } from '../tokenTransport.ts';
import { speakRedtail, userKeyAuth } from './service.ts';

export const CONNECTOR_ADAPTER_ID = 'redtail';

export function createRedtailAdapter(options: AdapterOptions = {}): ConnectorAdapter {
  return createPreviewAdapter(options, REDTAIL);
}

const REDTAIL: CrmWords = {
  id: CONNECTOR_ADAPTER_ID,
  names: { displayName: 'Redtail', productName: 'Redtail CRM' },
  providerApi: 'v1-assumed',
  fieldMap: [
    ...identifierImportBindings('Household/family/group record ID', 'Contact record ID'),
    ...workflowExportBindings('Configured Contact UDF', 'Configured Contact date UDF'),
    ...taskExportBindings({
      title: 'Calendar Activity subject',
      status: 'Activity completion/status',
      dueDate: 'Activity due/start date',
      actionReference: 'Activity description or dedicated UDF',
    }),
    documentExportBinding('Contact Note or Activity description'),
  ],
  createTransport: (resolveToken, contactId) =>
    createProviderTransport(
      CONNECTOR_ORIGINS.redtail,
      userKeyAuth,
      (http) => speakRedtail(http, contactId),
      resolveToken,
    ),

  async readPage(cursor, ask) {
    const { list, at } = importPlaceOf(cursor);
    const { items, nextCursor } = cursorPage(await ask(pathAt(`/v1/${list}`, at)), list);
    const records = items.map((row) => ({
      entityType: list === 'households' ? ('household' as const) : ('contact' as const),
      row,
      version: list === 'households' ? householdVersion(row) : contactVersion(row),
      name: stringField(row, 'name'),
    }));
    return { records, nextCursor: importCursorAfter(list, nextCursor) };
  },

  exported: {
    tasks: {
      path: '/v1/activities',
      rows: 'activities',
      text: 'description',
      names: {
        title: 'subject',
        complete: 'completed',
        dueDate: 'due_on',
        description: 'description',
      },
    },
    notes: { path: '/v1/notes', rows: 'notes', text: 'body' },
    link: (contactId) => ({ contact_id: contactId }),
    contactField: (name, value) => ({ udfs: [{ name, value }] }),
    findByMarker: ({ path, rows }, ask, markerOf, wanted) =>
      indexCursorPagesByMarker(
        async (cursor) => cursorPage(await ask(pathAt(path, cursor)), rows),
        markerOf,
        ({ id }) => id,
        wanted,
      ),
  },
  health: { door: '/v1/contacts', lists: {} },
};

type ImportedList = 'households' | 'contacts';

/**
 * Returns the list that an import reads next, and the place in it. All households come first, then
 * all contacts.
 */
function importPlaceOf(cursor: string | null): { list: ImportedList; at: string | null } {
  const [, list, at] = /^(households|contacts)(?::(.*))?$/s.exec(cursor ?? 'households') ?? [];
  return list ? { list: list as ImportedList, at: at ?? null } : { list: 'contacts', at: cursor };
}

function importCursorAfter(list: ImportedList, nextCursor: string | null): string | null {
  if (nextCursor !== null) return `${list}:${nextCursor}`;
  return list === 'households' ? 'contacts' : null;
}

const pathAt = (path: string, cursor: string | null) =>
  cursor === null ? path : `${path}?cursor=${encodeURIComponent(cursor)}`;

/** A bare array instead of a page object has no next page. */
function cursorPage(answer: unknown, rows: string) {
  const page = isPlainRecord(answer) ? answer : { [rows]: answer };
  const { next_cursor: nextCursor } = page;
  return {
    items: providerRows(page[rows]),
    nextCursor: typeof nextCursor === 'string' ? nextCursor : null,
  };
}

function householdVersion({ id, updated_at: changedAt, member_ids: memberIds }: ProviderRow) {
  return JSON.stringify([
    typeof changedAt === 'string' ? changedAt : id,
    Array.isArray(memberIds) ? memberIds.map(String) : [],
  ]);
}

function contactVersion({ id, updated_at: changedAt, household_id: householdId }: ProviderRow) {
  return typeof changedAt === 'string' ? changedAt : JSON.stringify([id, householdId ?? null]);
}
