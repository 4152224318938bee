import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { ReportBlocks, ReportProvenance } from './reportBlocks.ts';

export const REPORT_MODEL_KIND = 'corvanta.report-model';

/** One more for each change that an older reader would take for something else. */
export const REPORT_MODEL_VERSION = 1;

/** All that a report says, in rounded figures and finished sentences. */
export interface ReportModel extends ReportEnvelope {
  readonly provenance: ReportProvenance;
  readonly blocks: ReportBlocks;
}

/** A report as it is read back: another version may have written it, or somebody's hand. */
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
