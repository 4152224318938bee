/*
 * Goes through the tables of the library row by row and reports for each record whether its sealed
 * cells can be opened. `eachRow` supplies the rows, and a small judging function per table turns
 * each one into flags beside the row's id. Cells without a reader of their own are only decrypted,
 * while baselines and client records go through the functions of their stores, which check more.
 * The result also tells whether governance settings are present and which rows a migration
 * skipped.
 */
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { LIBRARY_META_KEYS, metaValue } from '../../sealedDatabase/libraryMeta.ts';
import type { LibraryCore } from '../database/libraryCore.ts';
import type { LibraryRow, LibraryTable } from '../database/librarySchema.ts';
import { rowOf } from '../database/recordTable.ts';
import type { meetingDecisionStore } from '../records/meetingDecisions.ts';
import type { planRecordStore } from '../records/planRecords.ts';
import type { cpaMemoStore } from '../records/taxRecords/cpaMemos.ts';
import type { rolloverReviewStore } from '../records/taxRecords/rolloverReviews.ts';
import type { taxChecklistStore } from '../records/taxRecords/taxChecklists.ts';
import type { baselineStore } from './planBaselines.ts';

/**
 * The intersection merges the functions of four stores into one parameter, so a caller passes a
 * single object that has them all. The scan depends on nothing else of those stores.
 */
type ClientRecords = Pick<ReturnType<typeof meetingDecisionStore>, 'openMeetingDecisionBody'> &
  Pick<ReturnType<typeof taxChecklistStore>, 'openTaxChecklistBody'> &
  Pick<ReturnType<typeof cpaMemoStore>, 'openCpaMemoBody'> &
  Pick<ReturnType<typeof rolloverReviewStore>, 'isRolloverReviewSound'>;

/**
 * Checks clients, plans, baselines, meeting decisions, tax records and plan records for damage. It
 * does not check other records.
 */
export function integrityScanStore(
  core: LibraryCore,
  { openVerifiedBaseline }: Pick<ReturnType<typeof baselineStore>, 'openVerifiedBaseline'>,
  { planRecordIntegrityOf }: Pick<ReturnType<typeof planRecordStore>, 'planRecordIntegrityOf'>,
  records: ClientRecords,
) {
  /** Reads one row at a time, because a library can be larger than the memory. */
  function eachRow<Table extends LibraryTable, Flags>(
    table: Table,
    judge: (row: LibraryRow<Table>) => Flags,
  ): (Flags & { readonly id: string })[] {
    // Only the ids are listed up front, and `rowOf` fetches a full row just before it is judged.
    // The cast relies on each listed id still having its row at that moment. SQL cannot bind a
    // table name as a parameter, so it is put into the text, and the `LibraryTable` type limits
    // what it can be.
    return core
      .rows<{ id: string }>(`SELECT id FROM ${table} ORDER BY rowid`)
      .map(({ id }) => ({ id, ...judge(rowOf(core, table, id) as LibraryRow<Table>) }));
  }

  return {
    scanIntegrity: () => ({
      clients: eachRow('clients', ({ id, meta }) => ({
        ok: core.canDecrypt('clients', id, 'meta', meta),
      })),
      plans: eachRow('plans', ({ id, meta, doc }) => ({
        metaOk: core.canDecrypt('plans', id, 'meta', meta),
        docOk: core.canDecrypt('plans', id, 'doc', doc),
      })),
      baselines: eachRow('plan_baselines', (row) => {
        // This tells only that the cell decrypts. Metadata that decrypts but contradicts the
        // columns of its row leaves `metaOk` true and shows as `docOk` false, because
        // `openVerifiedBaseline` compares those too.
        const metaOk = core.canDecrypt('plan_baselines', row.id, 'meta', row.meta);
        const docOk = core.canDecrypt('plan_baselines', row.id, 'doc', row.doc);
        // Even if both cells are intact, they may not belong together.
        const isPair = metaOk && docOk && orNull(() => openVerifiedBaseline(row)) !== null;
        // If both cells decrypt but do not match, the text is blamed: `metaOk` true, `docOk`
        // false. If the metadata is damaged, no comparison is possible, so a text that decrypts
        // keeps `docOk` true.
        return { metaOk, docOk: docOk && (isPair || !metaOk) };
      }),
      decisions: eachRow('meeting_decisions', (row) =>
        bodyOf(() => records.openMeetingDecisionBody(row)),
      ),
      taxChecklists: eachRow('tax_checklists', (row) =>
        bodyOf(() => records.openTaxChecklistBody(row)),
      ),
      cpaMemos: eachRow('cpa_memos', (row) => bodyOf(() => records.openCpaMemoBody(row))),
      rolloverReviews: eachRow('rollover_reviews', (row) => ({
        bodyOk: records.isRolloverReviewSound(row),
      })),
      planRecords: eachRow('plan_records', planRecordIntegrityOf),
      recordGovernanceSettingsPresent:
        metaValue(core, LIBRARY_META_KEYS.recordGovernanceSettings) !== undefined,
      migrationSkippedRows: core.persistedMigrationSkippedRows(),
    }),
  };
}

/**
 * Turns a reader that throws on a damaged record into a flag, so that the scan goes on to the next
 * row. The opened body itself is dropped.
 */
function bodyOf(open: () => unknown) {
  return { bodyOk: orNull(open) !== null };
}
