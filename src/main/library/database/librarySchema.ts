import type { DatabaseSync } from 'node:sqlite';

/**
 * The tables of `library.db` and their columns, apart from the table `meta`. BLOB columns hold only
 * encrypted cells. Only ids, references, times, flags and values for lookups are in plain columns.
 *
 * An existing library gets the tables and columns that it lacks, unless it is opened read-only. So
 * a new column must allow null or have a default.
 */
export const LIBRARY_TABLES = {
  clients: {
    id: 'TEXT PRIMARY KEY',
    meta: 'BLOB NOT NULL',
    archived: 'INTEGER NOT NULL DEFAULT 0',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  plans: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    meta: 'BLOB NOT NULL',
    doc: 'BLOB NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  plan_history: {
    id: 'TEXT PRIMARY KEY',
    plan_id: 'TEXT NOT NULL',
    meta: 'BLOB NOT NULL',
    doc: 'BLOB NOT NULL',
    saved_at: 'TEXT NOT NULL',
  },
  plan_baselines: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    source_plan_id: 'TEXT NOT NULL',
    meta: 'BLOB NOT NULL',
    doc: 'BLOB NOT NULL',
    archived: 'INTEGER NOT NULL DEFAULT 0',
    created_at: 'TEXT NOT NULL',
  },
  meeting_decisions: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    baseline_id: 'TEXT NOT NULL',
    proposal_plan_id: 'TEXT NOT NULL',
    selection_identity: 'TEXT NOT NULL UNIQUE',
    body: 'BLOB NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  intake_sessions: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  migration_batches: {
    id: 'TEXT PRIMARY KEY',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  tax_checklists: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    plan_id: 'TEXT NOT NULL',
    adoption_identity: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  cpa_memos: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    plan_id: 'TEXT NOT NULL',
    checklist_id: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  rollover_reviews: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    plan_id: 'TEXT NOT NULL',
    prior_checklist_id: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  scan_sessions: {
    id: 'TEXT PRIMARY KEY',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  scan_entries: {
    id: 'TEXT PRIMARY KEY',
    session_id: 'TEXT NOT NULL REFERENCES scan_sessions(id)',
    client_id: 'TEXT NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  review_queue_items: {
    id: 'TEXT PRIMARY KEY',
    session_id: 'TEXT NOT NULL',
    client_id: 'TEXT NOT NULL',
    card_index: 'INTEGER NOT NULL CHECK (card_index >= -1)',
    card_sha256: 'TEXT NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  annual_reviews: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  plan_records: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    source_plan_id: 'TEXT NOT NULL',
    predecessor_record_id: 'TEXT REFERENCES plan_records(id)',
    body: 'BLOB',
    lifecycle: 'BLOB NOT NULL',
    tombstone: 'BLOB',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  household_map_annotations: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  household_map_actions: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
  household_map_stencil_runs: {
    id: 'TEXT PRIMARY KEY',
    client_id: 'TEXT NOT NULL REFERENCES clients(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    body: 'BLOB NOT NULL',
  },
} as const satisfies Record<string, Record<string, string>>;

export type LibraryTable = keyof typeof LIBRARY_TABLES;
type Columns<Table extends LibraryTable> = (typeof LIBRARY_TABLES)[Table];

export type LibraryRow<Table extends LibraryTable = LibraryTable> = {
  readonly [Column in keyof Columns<Table>]: Stored<Columns<Table>[Column]>;
};

type Stored<Definition> = Definition extends `BLOB${infer Rule}`
  ? Uint8Array | Nullable<Rule>
  : Definition extends `INTEGER${infer Rule}`
    ? number | Nullable<Rule>
    : Definition extends `TEXT${infer Rule}`
      ? string | Nullable<Rule>
      : never;
type Nullable<Rule> = Rule extends ` NOT NULL${string}` | ' PRIMARY KEY' ? never : null;

export type SealedColumn<Table extends LibraryTable> = {
  [Column in keyof Columns<Table>]: Columns<Table>[Column] extends `BLOB${string}` ? Column : never;
}[keyof Columns<Table>] &
  string;
export type PlainColumn<Table extends LibraryTable> = Exclude<
  keyof Columns<Table> & string,
  SealedColumn<Table>
>;

/** The tables in which each row belongs to a client, and is deleted with that client. */
export const TABLES_OF_CLIENTS = (Object.keys(LIBRARY_TABLES) as LibraryTable[]).filter(
  (table) => 'client_id' in LIBRARY_TABLES[table],
);

/** All encrypted columns, apart from the settings in the table `meta`. */
export const LIBRARY_ENCRYPTED_COLUMNS: readonly (readonly [LibraryTable, string])[] =
  Object.entries(LIBRARY_TABLES).flatMap(([table, columns]) =>
    Object.entries(columns)
      .filter(([, definition]) => definition.startsWith('BLOB'))
      .map(([column]) => [table as LibraryTable, column] as const),
  );

const TABLE_RULES: { readonly [Table in LibraryTable]?: readonly string[] } = {
  scan_entries: ['UNIQUE (session_id, client_id)'],
  review_queue_items: [
    'UNIQUE (session_id, client_id, card_index)',
    'FOREIGN KEY (session_id, client_id) REFERENCES scan_entries(session_id, client_id) ON DELETE RESTRICT',
  ],
  plan_records: ['CHECK ((body IS NULL) <> (tombstone IS NULL))'],
};

const INDEXES = {
  plans_by_client: 'plans (client_id, updated_at DESC)',
  // Covers the plain columns that a list of plans shows. In the table, the times are stored after
  // the whole document, which would have to be read to reach them.
  plans_by_update: 'plans (updated_at DESC, id, client_id, created_at)',
  plan_history_by_plan: 'plan_history (plan_id, saved_at DESC)',
  plan_baselines_by_client: 'plan_baselines (client_id, archived, created_at DESC)',
  plan_baselines_by_source: 'plan_baselines (source_plan_id, created_at DESC)',
  meeting_decisions_by_client: 'meeting_decisions (client_id, created_at DESC)',
  meeting_decisions_by_proposal: 'meeting_decisions (proposal_plan_id, created_at DESC)',
  intake_sessions_by_client: 'intake_sessions (client_id, created_at DESC)',
  migration_batches_by_created: 'migration_batches (created_at DESC)',
  tax_checklists_by_client: 'tax_checklists (client_id, created_at DESC)',
  tax_checklists_by_plan: 'tax_checklists (plan_id, created_at DESC)',
  tax_checklists_by_adoption: 'tax_checklists (adoption_identity)',
  cpa_memos_by_client: 'cpa_memos (client_id, created_at DESC)',
  cpa_memos_by_plan: 'cpa_memos (plan_id, created_at DESC)',
  cpa_memos_by_checklist: 'cpa_memos (checklist_id, created_at DESC)',
  rollover_reviews_by_client: 'rollover_reviews (client_id, created_at DESC)',
  rollover_reviews_by_plan: 'rollover_reviews (plan_id, created_at DESC)',
  rollover_reviews_by_prior_checklist: 'rollover_reviews (prior_checklist_id, created_at DESC)',
  scan_sessions_by_created: 'scan_sessions (created_at DESC)',
  scan_entries_by_session: 'scan_entries (session_id)',
  scan_entries_by_client: 'scan_entries (client_id)',
  review_queue_items_client_idx: 'review_queue_items (client_id)',
  review_queue_items_session_idx: 'review_queue_items (session_id)',
  annual_reviews_by_client_updated: 'annual_reviews (client_id, updated_at DESC)',
  annual_reviews_by_updated: 'annual_reviews (updated_at DESC)',
  plan_records_by_client: 'plan_records (client_id, created_at DESC)',
  plan_records_by_source: 'plan_records (source_plan_id, created_at DESC)',
  plan_records_by_predecessor: 'plan_records (predecessor_record_id)',
  household_map_annotations_by_client: 'household_map_annotations (client_id, updated_at DESC)',
  household_map_actions_by_client: 'household_map_actions (client_id, updated_at DESC)',
  household_map_stencil_runs_by_client: 'household_map_stencil_runs (client_id, updated_at DESC)',
};

/**
 * Updates can remove the body of a plan record, but not change or restore it. They cannot change a
 * tombstone.
 */
export const PLAN_RECORD_TRIGGERS = {
  plan_records_body_immutable: `BEFORE UPDATE OF body ON plan_records
    WHEN OLD.body IS NULL OR NEW.body IS NOT NULL
    BEGIN SELECT RAISE(ABORT, 'plan record body is immutable'); END`,
  plan_records_tombstone_immutable: `BEFORE UPDATE OF tombstone ON plan_records
    WHEN OLD.tombstone IS NOT NULL
    BEGIN SELECT RAISE(ABORT, 'plan record tombstone is immutable'); END`,
};

/** Creates the tables, columns, indexes and triggers that the file lacks. */
export function createMissingSchema(db: DatabaseSync): void {
  for (const table of Object.keys(LIBRARY_TABLES) as LibraryTable[]) {
    db.exec(`CREATE TABLE IF NOT EXISTS ${tableDefinition(table)}`);
    const columns = db.prepare('SELECT name FROM pragma_table_info(?)').all(table);
    const present = new Set(columns.map(({ name }) => name));
    for (const [column, definition] of Object.entries(LIBRARY_TABLES[table])) {
      if (present.has(column)) continue;
      db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`);
    }
  }
  createMissingIndexes(db);
  createMissingTriggers(db);
}

export function tableDefinition(table: LibraryTable, name: string = table): string {
  const columns = Object.entries(LIBRARY_TABLES[table]).map((column) => column.join(' '));
  return `${name} (${[...columns, ...(TABLE_RULES[table] ?? [])].join(', ')})`;
}

export function createMissingIndexes(db: DatabaseSync): void {
  for (const [name, columns] of Object.entries(INDEXES)) {
    db.exec(`CREATE INDEX IF NOT EXISTS ${name} ON ${columns}`);
  }
}

export function createMissingTriggers(db: DatabaseSync): void {
  for (const [name, rule] of Object.entries(PLAN_RECORD_TRIGGERS)) {
    db.exec(`CREATE TRIGGER IF NOT EXISTS ${name} ${rule}`);
  }
}
