// Limits for files from other programs. Texts are counted in UTF-16 code units.

export const MAX_CSV_CHARS = 5_000_000;
/**
 * Each row may become an account with review lines of its own, all of which the window has to show.
 * The number is a choice.
 */
export const MAX_CSV_ROWS = 10_000;
export const MAX_CSV_FIELDS_PER_ROW = 500;
/** A larger number in a cell is taken for an account's number or a fault of the export. */
export const MAX_REASONABLE_DOLLARS = 1_000_000_000;

export const MAX_DOCUMENT_BYTES = 25 * 1024 * 1024;
export const MAX_DOCUMENT_PAGES = 300;
export const MAX_PAGE_TEXT_CHARS = 100_000;
export const MAX_DOCUMENT_TEXT_CHARS = 2_000_000;

export const MAX_IMPORT_JSON_CHARS = 10_000_000;
export const MAX_PROJECTIONLAB_RECORDS = 20_000;

/** How many rows without an amount a message names. */
export const MAX_SET_ASIDE_LISTED = 10;
/** How many skipped rows of a spreadsheet get a review line of their own. */
export const MAX_SET_ASIDE_ITEMS = 25;
export const MAX_CELL_PREVIEW_CHARS = 40;
export const MAX_CELLS_PREVIEWED = 6;

export const MAX_MIGRATION_TEXT_CHARS = 10_000_000;
export const MAX_MIGRATION_EVIDENCE_CHARS = 160;
export const MAX_MIGRATION_EVIDENCE_PER_VENDOR = 3;
export const MAX_MIGRATION_SOURCE_NAME_CHARS = 200;

/**
 * The limit that applies if a caller asks for `wanted`. Callers can lower a limit, but never raise
 * it.
 */
export function loweredLimit(limit: number, wanted = limit): number {
  return Number.isFinite(wanted) ? Math.min(Math.max(wanted, 0), limit) : limit;
}
