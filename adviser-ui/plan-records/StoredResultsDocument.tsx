/*
 * Shows what `parseStoredReport` made of a record's report. Notices come first: a parse error, a
 * version warning, blocks that cannot be rendered and blocks that are missing. The report itself
 * follows only if a model could be read, so a failed parse leaves the notices alone on the screen.
 */
import { Fragment, type ReactNode } from 'react';
import type { LivePlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { ReportDocument } from '#planner-ui/reports/ReportDocument.tsx';
import { useReportBranding } from '#planner-ui/reports/reportBranding.tsx';
import { readBlock } from '#report-model/readReportModel.ts';
import type { StoredReport } from './storedReport.ts';

interface StoredResultsDocumentProps {
  readonly report: StoredReport;
  readonly record: LivePlanRecord;
}

/**
 * The report that was stored with a record, below notices about what this version cannot show of
 * it.
 */
export function StoredResultsDocument({ report, record }: StoredResultsDocumentProps) {
  // After a failed parse `absentBlocks` holds all known ids, so the notice about absent blocks
  // then appears together with the parse error.
  const { model, parseError, versionWarning, unknownBlocks, absentBlocks } = report;
  const branding = useReportBranding();
  // This can be null, a missing block or the word 'damaged'. In each of these cases the document
  // below gets an empty list of recommendations.
  const advice = model && readBlock(model, 'advisor-recommendations');
  return (
    <section aria-label="Frozen report">
      {parseError && (
        <Notice kind="bad">The stored report could not be parsed: {parseError}</Notice>
      )}
      {versionWarning && <Notice kind="warn">{versionWarning}</Notice>}
      {unknownBlocks.length > 0 && (
        <Notice kind="warn">
          <span>
            This record includes {unknownBlocks.length}{' '}
            {unknownBlocks.length === 1 ? 'block' : 'blocks'} this version does not render:{' '}
            {codes(unknownBlocks)}. They are retained in the stored bytes.
          </span>
        </Notice>
      )}
      {absentBlocks.length > 0 && (
        <Notice kind="warn">
          <span>
            Expected report blocks are absent from the stored model: {codes(absentBlocks)}.
          </span>
        </Notice>
      )}
      {model && (
        <ReportDocument
          model={model}
          included={new Set(Object.keys(model.blocks))}
          includeOptionalBlocks
          letterhead={branding}
          footerNote={record.body.payload.disclosure.firmFooterNote}
          recommendations={advice && advice !== 'damaged' ? advice.entries : []}
        />
      )}
    </section>
  );
}

/**
 * Puts a comma before each id but the first, so two ids read as `a, b` and one id has no comma.
 */
function codes(ids: readonly string[]): ReactNode {
  return ids.map((id, place) => (
    <Fragment key={id}>
      {place > 0 && ', '}
      <code>{id}</code>
    </Fragment>
  ));
}
