import type { ReactNode } from 'react';
import { readBlock } from '#report-model/readReportModel.ts';
import type { FilledBlock, ReportBlockId } from '#report-model/reportBlocks.ts';
import type { StoredReportModel } from '#report-model/reportModelTypes.ts';

/** A report, and which of its blocks to show. */
export interface ShownReport {
  readonly model: StoredReportModel;
  readonly included: ReadonlySet<string>;
  /** Whether optional blocks without content are shown as "None." instead of being left out. */
  readonly includeOptionalBlocks: boolean;
}

interface ReportBlockProps<Id extends ReportBlockId> extends ShownReport {
  readonly id: Id;
  readonly title: string | ((block: FilledBlock<Id>) => string);
  /** Whether a block is empty although it is not null. */
  readonly isEmpty?: (block: FilledBlock<Id>) => boolean;
  /** The number of rows, for a block that can be long. */
  readonly length?: (block: FilledBlock<Id>) => number;
  readonly children: (block: FilledBlock<Id>) => ReactNode;
}

/** One block of a report. If it is damaged, the other blocks still appear. */
export function ReportBlock<Id extends ReportBlockId>({
  model,
  included,
  includeOptionalBlocks,
  id,
  title,
  isEmpty,
  length = () => 0,
  children,
}: ReportBlockProps<Id>) {
  if (!included.has(id)) return null;
  const block = readBlock(model, id);
  const name = typeof title === 'string' ? title : 'Result';
  if (block === 'damaged') {
    return (
      <ReportSection title={name}>
        <p>This part of the report is damaged and cannot be shown.</p>
      </ReportSection>
    );
  }
  if (block === null || isEmpty?.(block)) {
    return (
      includeOptionalBlocks && (
        <ReportSection title={name}>
          <p>None.</p>
        </ReportSection>
      )
    );
  }
  return (
    <ReportSection
      title={typeof title === 'string' ? title : title(block)}
      flows={length(block) > MOST_ROWS_KEPT_TOGETHER}
    >
      {children(block)}
    </ReportSection>
  );
}

/** A list with more rows may be split between pages. Otherwise it could leave half a page empty. */
const MOST_ROWS_KEPT_TOGETHER = 12;

interface ReportSectionProps {
  readonly title: string;
  /** Whether the section may run over several pages. */
  readonly flows?: boolean;
  readonly children: ReactNode;
}

export function ReportSection({ title, flows = false, children }: ReportSectionProps) {
  return (
    <section className="report-section" data-flows={flows}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}
