import { type ReactNode, useId, useLayoutEffect } from 'react';
import { UndrawnRows } from '#planner-ui/kit/UndrawnRows.tsx';
import { placeAfterKey, useRowsInSight } from '#planner-ui/kit/useRowsInSight.ts';
import styles from './RowsGrid.module.css';

export interface GridColumn<Row> {
  readonly key: string;
  readonly head: ReactNode;
  readonly sort?: 'ascending' | 'descending' | 'none';
  /** In pixels. Columns without a width share the remaining space. */
  readonly width?: number;
  readonly cell: (row: Row) => ReactNode;
}

interface RowsGridProps<Row> {
  /** Says what the rows are. It is read out by screen readers, but not shown. */
  readonly label: string;
  readonly columns: readonly GridColumn<Row>[];
  readonly rows: readonly Row[];
  readonly rowKey: (row: Row) => string;
  readonly rowHeight: number;
  readonly openKey: string | null;
  /**
   * Called also for every row that the arrow keys reach, so that the details beside the table
   * follow.
   */
  readonly onOpen: (row: Row) => void;
  /**
   * For rows that lead to a page of their own. A click or Enter calls this function. `onOpen` then
   * only marks the row that the arrow keys have reached.
   */
  readonly onEnter?: (row: Row) => void;
  /** Whether a row needs no attention, so that it is drawn less prominently. */
  readonly isQuiet?: (row: Row) => boolean;
}

/**
 * A table of any length, of which one row can be open. Arrow keys, Home and End move from row to
 * row, so that the rows need no Tab stops.
 */
export function RowsGrid<Row>({
  label,
  columns,
  rows,
  rowKey,
  rowHeight,
  openKey,
  onOpen,
  onEnter,
  isQuiet,
}: RowsGridProps<Row>) {
  const id = useId();
  const { scroller, from, to, bringIntoSight } = useRowsInSight<HTMLDivElement>(
    rows.length,
    rowHeight,
  );
  const open = openKey === null ? -1 : rows.findIndex((row) => rowKey(row) === openKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls whenever another row is open
  useLayoutEffect(() => {
    if (open >= 0) bringIntoSight(open);
  }, [openKey]);
  return (
    <div ref={scroller} className={styles['scroller']}>
      <table
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: it takes the arrow keys
        role="grid"
        aria-label={label}
        aria-rowcount={rows.length + 1}
        aria-activedescendant={open >= from && open < to ? `${id}-${open}` : undefined}
        tabIndex={0}
        className={styles['table']}
        onKeyDown={(event) => {
          if (event.target !== event.currentTarget) return;
          const isEnter = event.key === 'Enter' && onEnter !== undefined;
          const place = isEnter ? open : placeAfterKey(event.key, open, rows.length);
          const row = place === null ? undefined : rows[place];
          if (place === null || row === undefined) return;
          event.preventDefault();
          if (isEnter) onEnter(row);
          else onOpen(row);
          // The row may be open already, but scrolled out of sight.
          bringIntoSight(place);
        }}
      >
        <thead>
          <tr aria-rowindex={1}>
            {columns.map(({ key, head, sort, width }) => (
              <th key={key} scope="col" aria-sort={sort} style={{ width }}>
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <UndrawnRows height={from * rowHeight} />
          {rows.slice(from, to).map((row, index) => (
            <tr
              key={rowKey(row)}
              id={`${id}-${from + index}`}
              aria-rowindex={from + index + 2}
              aria-selected={from + index === open}
              data-quiet={isQuiet?.(row)}
              style={{ height: rowHeight }}
              onClick={() => (onEnter ?? onOpen)(row)}
            >
              {columns.map(({ key, cell }) => (
                <td key={key}>
                  <div>{cell(row)}</div>
                </td>
              ))}
            </tr>
          ))}
          <UndrawnRows height={(rows.length - to) * rowHeight} />
        </tbody>
      </table>
    </div>
  );
}
