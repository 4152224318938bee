import type { ReactNode } from 'react';
import styles from './DataTable.module.css';
import hidden from './hidden.module.css';
import { ScrollRegion } from './ScrollRegion.tsx';

/** A column of figures, or of texts if `isText` is set. */
export interface Column<Row> {
  /** Identifies the column if another one may have the same title. */
  readonly id?: string;
  readonly title: string;
  /** Stands once, in the head, and not at each figure. */
  readonly unit?: string;
  /** Stands after the title, such as an explanation of the column. */
  readonly tip?: ReactNode;
  /** Whether the title is only read out, because the column explains itself. */
  readonly isTitleHidden?: boolean;
  readonly isText?: boolean;
  /** Whether the title is written vertically, so that it does not widen the column. */
  readonly isUpright?: boolean;
  readonly cell: (row: Row) => ReactNode;
}

interface DataTableProps<Row> {
  /** Says what the table holds; read out, not shown. */
  readonly label: string;
  /** Names the scrolling region around the table, if that needs another name than the table. */
  readonly regionLabel?: string;
  /** The first column names the rows. */
  readonly columns: readonly Column<Row>[];
  readonly rows: readonly Row[];
  readonly rowKey: (row: Row, index: number) => string | number;
  /** Smaller text and less space around it, so that more fits in. */
  readonly dense?: boolean;
  /** Leaves out the lines between rows, and the background of marked ones. */
  readonly quiet?: boolean;
  /** Whether something is wrong in the row. */
  readonly isBad?: (row: Row) => boolean;
  /** Whether the row stands out, such as the plan among its alternatives. */
  readonly isMarked?: (row: Row) => boolean;
  /**
   * Lets the table be as high as all its rows. Its head then stays in sight while the page scrolls,
   * unless the table is too wide for the page. Without `grow`, a long table scrolls within a region
   * of limited height.
   */
  readonly grow?: boolean;
  /** Whether a line separates the row from the next one. */
  readonly hasLine?: (row: Row) => boolean;
  /**
   * Returns what to show in place of a row's figures, such as a sentence. Null or false for a row
   * that has figures.
   */
  readonly wholeRow?: (row: Row) => ReactNode;
}

/**
 * A table that scrolls in a region of its own if it does not fit. Its head and its first column
 * stay in place while the region scrolls.
 */
export function DataTable<Row>({
  label,
  regionLabel = label,
  columns,
  rows,
  rowKey,
  dense = false,
  quiet = false,
  isBad,
  isMarked,
  grow = false,
  hasLine = () => true,
  wholeRow = () => null,
}: DataTableProps<Row>) {
  const [nameColumn, ...otherColumns] = columns;
  const cells = (row: Row) => {
    const sentence = wholeRow(row);
    if (sentence) {
      return (
        <td colSpan={otherColumns.length} data-text>
          {sentence}
        </td>
      );
    }
    return otherColumns.map(({ title, id = title, isText, cell }) => (
      <td key={id} data-text={isText}>
        {cell(row)}
      </td>
    ));
  };
  const table = (
    <table className={styles['table']} data-dense={dense} data-quiet={quiet} aria-label={label}>
      <thead>
        <tr>
          {columns.map(({ title, id = title, unit, tip, isTitleHidden, isText, isUpright }) => (
            <th key={id} scope="col" data-text={isText} data-upright={isUpright}>
              {isTitleHidden ? <span className={hidden['hidden']}>{title}</span> : title}
              {unit && (
                <>
                  {' '}
                  <span className={styles['unit']}>{unit}</span>
                </>
              )}
              {tip}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          <tr
            key={rowKey(row, index)}
            data-bad={isBad?.(row)}
            data-marked={isMarked?.(row)}
            data-line={hasLine(row)}
          >
            <th scope="row" data-text={nameColumn?.isText}>
              {nameColumn?.cell(row)}
            </th>
            {cells(row)}
          </tr>
        ))}
      </tbody>
    </table>
  );
  return (
    <ScrollRegion label={regionLabel} grow={grow}>
      {table}
    </ScrollRegion>
  );
}
