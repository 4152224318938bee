import { fmtSignedMoney } from '#report-model/moneyFormats.ts';
import { readProvenance } from '#report-model/readReportModel.ts';
import type { FilledBlock, ReportBlocks, ReportEvidence } from '#report-model/reportBlocks.ts';
import type { StoredReportModel } from '#report-model/reportModelTypes.ts';
import { DataTable } from '../kit/DataTable.tsx';
import { assumptionRows, provenanceRows } from './assumptionRows.ts';
import { recommendationRows, type TextRow } from './recommendationRows.ts';
import { fmtSignedYears } from './reportFormats.ts';

// The components in this file are the parts of a report on its assumptions, the optimizer's
// findings and the law.

interface TextTableProps {
  readonly label: string;
  readonly heads: readonly [string, string];
  readonly rows: readonly TextRow[];
}

function TextTable({ label, heads: [name, text], rows }: TextTableProps) {
  return (
    <DataTable
      grow
      label={label}
      columns={[
        { title: name, isText: true, cell: ([name]) => name },
        { title: text, isText: true, cell: ([, text]) => text },
      ]}
      rows={rows}
      rowKey={([name]) => name}
    />
  );
}

export function AssumptionsTable({
  assumptions,
}: {
  readonly assumptions: ReportBlocks['assumptions'];
}) {
  const rows = assumptionRows(assumptions);
  return <TextTable label="Assumptions" heads={['Assumption', 'Value']} rows={rows} />;
}

interface FindingsProps {
  readonly evidence: ReportEvidence;
  readonly startYear: number;
}

export function Findings({ evidence, startYear }: FindingsProps) {
  const { candidates } = evidence;
  return (
    <>
      <TextTable
        label="Recommendation"
        heads={['Field', 'Value']}
        rows={recommendationRows(evidence, startYear)}
      />
      {candidates.length > 0 && (
        <>
          <h3>What else was tried</h3>
          <DataTable
            grow
            label="What else was tried"
            columns={[
              { title: 'Candidate', isText: true, cell: ({ label }) => label },
              { title: 'Estate', cell: (row) => fmtSignedMoney(row.afterTaxEstateDelta) },
              { title: 'Tax', cell: (row) => fmtSignedMoney(row.lifetimeTaxDelta) },
              { title: 'Money lasts', cell: (row) => fmtSignedYears(row.moneyLastsYearsDelta) },
              { title: 'Why not', isText: true, cell: ({ lossReason }) => lossReason },
            ]}
            rows={candidates}
            rowKey={(_, index) => index}
          />
        </>
      )}
    </>
  );
}

interface LawSourcesProps extends FilledBlock<'parameter-sources'> {
  readonly model: StoredReportModel;
}

export function LawSources({ sources, model }: LawSourcesProps) {
  const provenance = readProvenance(model);
  return (
    <>
      {provenance && (
        <TextTable
          label="Law data"
          heads={['Law data', 'Used here']}
          rows={provenanceRows(provenance)}
        />
      )}
      <DataTable
        grow
        label="Sources"
        columns={[
          { title: 'Group', isText: true, cell: ({ label }) => label },
          { title: 'Figures', isText: true, cell: ({ figures }) => figures },
          { title: 'Publisher', isText: true, cell: ({ publisher }) => publisher },
          {
            title: 'Source',
            isText: true,
            cell: ({ url }) => <span className="report-address">{url}</span>,
          },
        ]}
        rows={sources}
        rowKey={(_, index) => index}
      />
    </>
  );
}
