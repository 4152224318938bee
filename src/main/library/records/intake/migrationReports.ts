/*
 * Builds a report on one migration batch as a single string, asks the user where to save it and
 * writes it there. The `REPORTS` table pairs each kind with the function that makes its text, a
 * file name ending and a dialog filter, so one save path serves both kinds. The JSON record is
 * made from the batch body, the CSV table from the batch's entries by way of `COLUMNS`. Content is
 * built and measured before the dialog opens, so nobody picks a path for a report that is then
 * refused.
 */
import { type Answer, answer, type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { MigrationBatchEntryView } from '#archive-parser/records/intake/migrationBatchBody.ts';
import { MAX_MIGRATION_REPORT_CHARS } from '#archive-parser/records/recordLimits.ts';
import type { Dialogs, FileFilter } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import { csvLine, UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { chooseFileToSave, writeChosenFile } from '../../../files/chosenFile.ts';
import type { LibraryStore } from '../../libraryStore.ts';

type Store = Pick<LibraryStore, 'getMigrationBatch' | 'getMigrationBatchBody'>;
/**
 * Follows the keys of `REPORTS`, so a new entry there is a valid kind here at once.
 */
type MigrationReportKind = keyof typeof REPORTS;

/**
 * Lets the user save a report on a migration: the record of its completion, or a table of its
 * entries with what each still needs.
 */
export async function saveMigrationReport(
  store: Store,
  batchId: string,
  kind: MigrationReportKind,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<WrittenFile | Refusal> {
  const { contentOf, ending, filter } = REPORTS[kind];
  const content = contentOf(store, batchId);
  // The builder's own reason stops here: `incomplete`, or whatever the store answered, reaches the
  // caller as `not_allowed`.
  if (!content.ok) return refuse('not_allowed');
  // Measures UTF-16 code units, not bytes. A text of exactly the limit still passes.
  if (content.value.length > MAX_MIGRATION_REPORT_CHARS) return refuse('too_large');
  // Replaces each run of characters other than ASCII letters, digits, `_` and `-` with one hyphen,
  // which keeps path separators out of the name. The id `a/b: 7` gives
  // `migration-a-b-7-errors.csv`.
  const suggestedName = `migration-${batchId.replace(/[^\w-]+/g, '-')}-${ending}`;
  const path = await chooseFileToSave(window, dialogs, suggestedName, [filter]);
  return path === null ? refuse('canceled') : writeChosenFile(path, content.value);
}

/**
 * `satisfies` checks the entries but keeps their literal keys. A type annotation would widen
 * `MigrationReportKind` to any string.
 */
const REPORTS = {
  complete: {
    contentOf: generateMigrationCompleteRecord,
    ending: 'complete.json',
    filter: { name: 'JSON', extensions: ['json'] },
  },
  errors: {
    contentOf: generateMigrationErrorReport,
    ending: 'errors.csv',
    filter: { name: 'CSV', extensions: ['csv'] },
  },
} satisfies Record<string, Report>;

interface Report {
  readonly contentOf: (store: Store, batchId: string) => Answer<string>;
  readonly ending: string;
  readonly filter: FileFilter;
}

/**
 * Refused for an open batch. Also refused for a completed one that came from an archive, because
 * archives do not contain `frozenEntries`.
 */
function generateMigrationCompleteRecord(store: Store, id: string): Answer<string> {
  const batch = store.getMigrationBatchBody(id);
  if (!batch.ok) return batch;
  const { batchId, createdAtIso, completedAtIso, completedByAccount } = batch.value;
  const { completionSummary: summary, entries, frozenEntries } = batch.value;
  if (!frozenEntries) return refuse('incomplete');
  // Entries keep the batch's order. An excluded one is described by its current fields and its
  // exclusion, any other by its frozen copy, which is matched by id and not by position. `outcome`
  // comes after the spread, so it wins over a field of that name.
  const record = {
    format: 'corvanta-migration-complete-record',
    version: 1,
    batchId,
    createdAtIso,
    completedAtIso,
    completedByAccount,
    summary,
    entries: entries.map(({ id: entryId, exclusion, ...entry }) => {
      const { clientId, clientName, sessionId, source } = entry;
      return exclusion
        ? { entryId, clientId, clientName, sessionId, source, outcome: 'excluded', exclusion }
        : { ...frozenEntries.find((frozen) => frozen.entryId === entryId), outcome: 'completed' };
    }),
  };
  return answer(`${JSON.stringify(record, null, 2)}\n`);
}

function generateMigrationErrorReport(store: Store, id: string): Answer<string> {
  const batch = store.getMigrationBatch(id);
  if (!batch.ok) return batch;
  // Heads and cells both come from `COLUMNS`, so they stay aligned. The batch id is put in front
  // of both and repeats on each row.
  const rows = batch.value.entries.map((entry) => [id, ...COLUMNS.map(([, cell]) => cell(entry))]);
  const heads = ['batch_id', ...COLUMNS.map(([head]) => head)];
  // The byte order mark must be the very first character, because spreadsheet programs use it to
  // recognise UTF-8. A batch without entries still gives the line of heads.
  return answer(`${UTF8_BYTE_ORDER_MARK}${[heads, ...rows].map(csvLine).join('\r\n')}\r\n`);
}

type Cell = string | number | undefined;

/**
 * The order here is the order in the file. Several attention items share one cell, as in `a;b`,
 * and an entry that is not excluded has an undefined reason.
 */
const COLUMNS: readonly (readonly [
  head: string,
  cell: (entry: MigrationBatchEntryView) => Cell,
])[] = [
  ['entry_id', ({ id }) => id],
  ['client_id', ({ clientId }) => clientId],
  ['client_name', ({ clientName }) => clientName],
  ['session_id', ({ sessionId }) => sessionId],
  ['approved_plan_id', ({ approvedPlanId }) => approvedPlanId],
  ['source_type', ({ source }) => source.sourceType],
  ['source_name', ({ source }) => source.sourceName],
  ['source_sha256', ({ source }) => source.sourceSha256],
  ['source_bytes', ({ source }) => source.sourceBytes],
  ['as_of', ({ source }) => source.asOfIso],
  ['state', ({ state }) => state],
  ['attention', ({ attention }) => attention.join(';')],
  ['excluded_reason', ({ exclusion }) => exclusion?.reason],
];
