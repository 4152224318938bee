import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { ReportSection } from '#planner-ui/reports/ReportBlock.tsx';
import { actionWords, type NamesById } from '../actionWords.ts';
import { TAX_CHECKLIST_STATUS_LABEL } from '../checklistTexts.ts';
import { actionNotes } from './actionNotes.ts';
import styles from './MemoDocument.module.css';
import { otherActions, type SealedMemo } from './sealedMemo.ts';
import { yearsText } from './yearsText.ts';

interface MemoActionsProps {
  readonly sealed: SealedMemo;
  readonly names: NamesById;
  /** What the household wants to achieve with the actions. */
  readonly aim: string;
}

/** The table of adopted actions: whose money moves where, how much of it, and when. */
export function MemoActions({ sealed, names, aim }: MemoActionsProps) {
  const title = 'What we mean to do';
  const others = otherActions(sealed);
  const years = others.map(({ year }) => year);
  return (
    <ReportSection title={title} flows>
      <p>The aim: {aim}.</p>
      <DataTable
        grow
        label={title}
        columns={[
          { title: 'Year', cell: ({ year }) => year },
          {
            title: 'Action',
            isText: true,
            cell: (item) => <ActionText item={item} names={names} />,
          },
          {
            title: 'Whose',
            isText: true,
            cell: (item) => (
              <span className={styles['whose']}>{actionWords(item, names).whose}</span>
            ),
          },
          { title: 'Modeled', cell: (item) => formatUsdCents(item.requestedAmountCents) },
          {
            title: 'Planned',
            cell: ({ plannedAmountCents: cents }) => (cents === null ? '—' : formatUsdCents(cents)),
          },
          {
            title: 'Status',
            isText: true,
            cell: ({ status }) => TAX_CHECKLIST_STATUS_LABEL[status],
          },
        ]}
        rows={sealed.items}
        rowKey={({ actionId }) => actionId}
      />
      <p className="report-note">
        Modeled is what the figures below rest on, planned what is to be done.
        {others.length > 0 &&
          ` The figures also hold ${countOf(others.length, 'more action')} of the plan, in ${yearsText(years)}.`}
      </p>
    </ReportSection>
  );
}

interface ActionTextProps {
  readonly item: TaxChecklistItem;
  readonly names: NamesById;
}

function ActionText({ item, names }: ActionTextProps) {
  const { what, from, to } = actionWords(item, names);
  const notes = actionNotes(item, names);
  return (
    <>
      {what}, {to === null ? `from ${from}` : `${from} to ${to}`}
      {notes !== '' && <p className="report-note">{notes}</p>}
    </>
  );
}
