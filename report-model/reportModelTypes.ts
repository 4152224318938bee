import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { ReportBlocks, ReportProvenance } from './reportBlocks.ts';

export const REPORT_MODEL_KIND = 'corvanta.report-model';

/** Raise this with each change that an older version of the program would misread. */
export const REPORT_MODEL_VERSION = 1;

/** The content of a report, which can be shown without its plan. */
export interface ReportModel extends ReportEnvelope {
  readonly provenance: ReportProvenance;
  readonly blocks: ReportBlocks;
}

/**
 * A report as it was read from storage. Its provenance and blocks still have to be checked, because
 * another version of the program or a person may have written them.
 */
export interface StoredReportModel extends ReportEnvelope {
  readonly provenance: JsonRecord;
  readonly blocks: JsonRecord;
}

interface ReportEnvelope {
  readonly kind: typeof REPORT_MODEL_KIND;
  readonly version: number;
  readonly planName: string;
  readonly generatedAtIso: string;
  readonly startYear: number;
  readonly endYear: number;
}
