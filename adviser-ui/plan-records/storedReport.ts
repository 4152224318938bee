/*
 * Reads the stored JSON of a report and compares its blocks with those that this version knows.
 * The result always has the same shape: either a model without a parse error, or an error without
 * a model. The lists of unknown and absent blocks let the screen say what it cannot show.
 */
import { parseReportModel } from '#report-model/readReportModel.ts';
import { REPORT_BLOCK_IDS } from '#report-model/reportBlocks.ts';
import { REPORT_MODEL_VERSION, type StoredReportModel } from '#report-model/reportModelTypes.ts';

/** The report of a record as this version can show it. */
export interface StoredReport {
  readonly model: StoredReportModel | null;
  readonly parseError: string | null;
  readonly versionWarning: string | null;
  /** Blocks of the report that this version does not know. */
  readonly unknownBlocks: readonly string[];
  /** Blocks that this version knows and the report lacks. */
  readonly absentBlocks: readonly string[];
}

export function parseStoredReport(json: string, sealedVersion: number): StoredReport {
  const read = parseReportModel(json);
  // Typed as plain strings, so that `includes` below accepts any key found in the stored model.
  const known: readonly string[] = REPORT_BLOCK_IDS;
  // Without a model there is no version to read from it, so the one given by the caller is
  // compared instead.
  if (!read.ok) {
    return {
      model: null,
      parseError: read.message,
      versionWarning:
        sealedVersion === REPORT_MODEL_VERSION
          ? null
          : `Sealed report-model version ${sealedVersion} does not match this app (${REPORT_MODEL_VERSION}).`,
      unknownBlocks: [],
      absentBlocks: known,
    };
  }
  const { model } = read;
  // Only keys count: a block stored as null is present and does not appear among the absent ones.
  const stored = Object.keys(model.blocks);
  return {
    model,
    parseError: null,
    versionWarning:
      model.version === REPORT_MODEL_VERSION
        ? null
        : `This recorded report uses an older model version (${model.version}); this app understands version ${REPORT_MODEL_VERSION}. Unknown or missing blocks are listed instead of being dropped.`,
    unknownBlocks: stored.filter((id) => !known.includes(id)),
    absentBlocks: known.filter((id) => !stored.includes(id)),
  };
}
