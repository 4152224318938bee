import { answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type ClientMeta,
  CORRUPTED_CLIENT_NAME,
  type LibraryClient,
  readClientMeta,
} from '#archive-parser/records/plans/clientRules.ts';
import { MAX_CLIENT_NAME_CHARS } from '#archive-parser/records/recordLimits.ts';
import { type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { admitRecord, archivedTimes, type ImportOutcome } from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { hasRow, rowOf } from '../database/recordTable.ts';
import { sealedColumn } from '../database/sealedColumn.ts';

type ClientRow = LibraryRow<'clients'>;

interface ClientInput {
  readonly name: string;
  readonly notes?: string | undefined;
  readonly tags?: readonly string[] | undefined;
}

type ClientPatch = { readonly [Member in keyof ClientInput]?: ClientInput[Member] | undefined };

/** The households of the library. */
export function clientStore(port: StorePort) {
  const metas = sealedColumn(port, 'clients', 'meta', {
    read: readClientMeta,
    unreadable: 'invalid client metadata',
  });
  const nowIso = () => port.now().toISOString();

  function toClient(row: ClientRow): LibraryClient {
    const meta = orNull(() => metas.open(row));
    return {
      id: row.id,
      ...(meta ?? { name: CORRUPTED_CLIENT_NAME, notes: '', tags: [] }),
      archived: row.archived !== 0,
      createdAtIso: row.created_at,
      updatedAtIso: row.updated_at,
      ...(!meta && { corrupted: true }),
    };
  }

  /** Writes the client and returns it. An existing client keeps its time of creation. */
  function write(id: string, meta: ClientMeta, archived: boolean): LibraryClient {
    const at = nowIso();
    port
      .stmt(
        `INSERT INTO clients (id, meta, archived, created_at, updated_at) VALUES (?, ?, ?, ?, ?)
        ON CONFLICT (id) DO UPDATE
        SET meta = excluded.meta, archived = excluded.archived, updated_at = excluded.updated_at`,
      )
      .run(id, metas.seal(id, meta), Number(archived), at, at);
    return toClient(rowOf(port, 'clients', id) as ClientRow);
  }

  return {
    openClientMeta: (row: ClientRow) => metas.open(row),
    toClient,
    getClientRow: (id: string) => rowOf(port, 'clients', id),
    hasClientId: (id: string) => hasRow(port, 'clients', id),

    /** Returns all clients, including archived ones, in the order in which they were added. */
    listClients: () => port.rows<ClientRow>('SELECT * FROM clients ORDER BY rowid').map(toClient),

    createClient(input: ClientInput) {
      const name = nameIn(input.name);
      if (name === null) return refuse('invalid_input');
      const { notes = '', tags = [] } = input;
      return port.transact(() => answer(write(port.newId(), { name, notes, tags }, false)));
    },

    /** Changes only what `patch` contains. */
    updateClient(id: string, patch: ClientPatch) {
      return port.transact(() => {
        const row = rowOf(port, 'clients', id);
        if (!row) return refuse('not_found');
        const current = metas.open(row);
        const name = nameIn(patch.name ?? current.name);
        // An unchanged name can stay even if it is too long for a new client, because it may come
        // from a backup.
        const isKept = patch.name === undefined || patch.name === current.name;
        if (name === null && !isKept) return refuse('invalid_input');
        const { notes = current.notes, tags = current.tags } = patch;
        return answer(write(id, { name: name ?? current.name, notes, tags }, row.archived !== 0));
      });
    },

    archiveClient(id: string, archived: boolean) {
      return port.transact(() => {
        port
          .stmt('UPDATE clients SET archived = ?, updated_at = ? WHERE id = ?')
          .run(Number(archived), nowIso(), id);
        const row = rowOf(port, 'clients', id);
        return row ? answer(toClient(row)) : refuse('not_found');
      });
    },

    /**
     * Restores a client from a backup under its own id. Accepts a name that is too long for a new
     * client.
     */
    restoreClient(input: ClientInput & { readonly id: string; readonly archived?: unknown }) {
      const name = input.name.trim();
      if (name === '') return refuse('invalid_input');
      const { id, notes = '', tags = [], archived } = input;
      return port.transact(() => {
        const row = rowOf(port, 'clients', id);
        // The client was already unreadable when the backup was made. The stored one may be intact,
        // so it stays.
        if (row && name === CORRUPTED_CLIENT_NAME) return answer(toClient(row));
        return answer(write(id, { name, notes, tags }, archived === true));
      });
    },

    /** Imports one client from an archive, with its times of creation and last change. */
    importClient(record: JsonRecord): ImportOutcome {
      const id = stringField(record, 'id');
      const name = stringField(record, 'name').trim();
      if (id === '' || name === '') return 'deliberatelySkipped';
      const notes = stringField(record, 'notes');
      const tags = Array.isArray(record['tags'])
        ? record['tags'].filter((tag) => typeof tag === 'string')
        : [];
      const archived = record['archived'] === true;
      const row = rowOf(port, 'clients', id);
      const stored = row && toClient(row);
      return admitRecord({
        store: 'clients',
        entry: { id, name, notes, tags, archived },
        stored: stored?.corrupted ? null : stored,
        insert() {
          const meta = metas.seal(id, { name, notes, tags });
          const { createdAtIso, updatedAtIso } = archivedTimes(record, nowIso());
          port
            .stmt(
              'INSERT INTO clients (id, meta, archived, created_at, updated_at) VALUES (?, ?, ?, ?, ?)',
            )
            .run(id, meta, Number(archived), createdAtIso, updatedAtIso);
        },
      });
    },
  };
}

/** Null for a name that a new client cannot have. */
function nameIn(text: string): string | null {
  const name = text.trim();
  return name !== '' && name.length <= MAX_CLIENT_NAME_CHARS ? name : null;
}
