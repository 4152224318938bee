/*
 * Draws the records as a keyboard-driven grid that holds only the rows in sight, so a long list
 * stays cheap to render. Focus stays on the table itself; the current row is a number in state,
 * announced through `aria-activedescendant`. Keys move that number and scroll to its row, while
 * Enter or a click on a row goes to the record's address. Blank rows above and below stand for the
 * undrawn ones and keep the scroll height right.
 */
import { type ReactNode, useId, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { ListedPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { dateLabel } from '#planner-ui/explain/times.ts';
import { UndrawnRows } from '#planner-ui/kit/UndrawnRows.tsx';
import { placeAfterKey, useRowsInSight } from '#planner-ui/kit/useRowsInSight.ts';
import { ChainCell, RecordStateBadge } from './RecordPieces.tsx';
import styles from './RecordsTable.module.css';
import { capturedAtIso, recordEngineLaw } from './recordPresentation.ts';
import { clientNameOf, planNameOf, type RecordLists } from './useRecordLists.ts';

/** In pixels: room for two lines of text. */
const ROW_HEIGHT = 46;

interface RecordsTableProps {
  readonly records: readonly ListedPlanRecord[];
  readonly lists: RecordLists;
}

/**
 * The header and `cellsOf` must agree in order and number, since a cell takes its key from the
 * title at its index.
 */
const COLUMNS = [
  'Client',
  'Plan',
  'Status',
  'Creator',
  'Approver',
  'Captured',
  'Engine / law',
  'Chain',
] as const;

/**
 * A table that is one stop of the Tab key: arrow keys, Home and End move in it, and Enter opens the
 * record.
 */
export function RecordsTable({ records, lists }: RecordsTableProps) {
  const id = useId();
  const navigate = useNavigate();
  const [current, setCurrent] = useState(0);
  // Rows `from` up to but not including `to` are drawn. With `from` at 20, the blank above is 20 ×
  // 46 = 920 pixels.
  const { scroller, from, to, bringIntoSight } = useRowsInSight<HTMLDivElement>(
    records.length,
    ROW_HEIGHT,
  );
  // The list may have become shorter since `current` was set: 9 in a list of 4 becomes 3. An empty
  // list gives -1, for which `open` finds no record and does nothing.
  const place = Math.min(current, records.length - 1);
  const open = (record: ListedPlanRecord | undefined) =>
    record && navigate(`/records/${record.id}`);
  return (
    <div ref={scroller} className={styles['scroller']}>
      <table
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: it takes the arrow keys
        role="grid"
        aria-label="Records"
        aria-rowcount={records.length + 1}
        aria-activedescendant={place >= from && place < to ? `${id}-${place}` : undefined}
        tabIndex={0}
        className={styles['table']}
        onKeyDown={(event) => {
          const next = placeAfterKey(event.key, place, records.length);
          // Keys that neither move nor open are left to the browser, so Tab still leaves the
          // table.
          if (next === null && event.key !== 'Enter') return;
          event.preventDefault();
          if (next === null) return open(records[place]);
          setCurrent(next);
          bringIntoSight(next);
        }}
      >
        <thead>
          <tr aria-rowindex={1}>
            {COLUMNS.map((title) => (
              <th key={title} scope="col">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <UndrawnRows height={from * ROW_HEIGHT} />
          {records.slice(from, to).map((record, index) => (
            <tr
              key={record.id}
              id={`${id}-${from + index}`}
              aria-rowindex={from + index + 2}
              aria-selected={from + index === place}
              style={{ height: ROW_HEIGHT }}
              onClick={(event) => {
                // A link in the row has already handled its own click, and may lead to another
                // record.
                if (!event.defaultPrevented) open(record);
              }}
            >
              {cellsOf(record, lists).map((cell, column) => (
                <td key={COLUMNS[column]}>
                  <div>{cell}</div>
                </td>
              ))}
            </tr>
          ))}
          <UndrawnRows height={(records.length - to) * ROW_HEIGHT} />
        </tbody>
      </table>
    </div>
  );
}

/** The cells of a row, in the order of `COLUMNS`. */
function cellsOf(record: ListedPlanRecord, lists: RecordLists): readonly ReactNode[] {
  // A corrupted record is not asked for its lifecycle and gets dashes. Others get a dash when the
  // history is empty or no approval exists. The creator is the actor of the first history entry.
  return [
    clientNameOf(lists, record.clientId),
    <Link key="plan" to={`/records/${record.id}`} tabIndex={-1}>
      {planNameOf(lists, record)}
    </Link>,
    <RecordStateBadge key="state" record={record} />,
    record.kind === 'corrupted' ? '—' : (record.lifecycle.history[0]?.actor.displayName ?? '—'),
    record.kind === 'corrupted' ? '—' : (record.lifecycle.approval?.approvedBy.displayName ?? '—'),
    dateLabel(capturedAtIso(record)),
    recordEngineLaw(record),
    <ChainCell key="chain" record={record} isInList />,
  ];
}
