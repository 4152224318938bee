import type { ReactNode } from 'react';
import styles from './DataTable.module.css';
import hidden from './hidden.module.css';
import { ScrollRegion } from './ScrollRegion.tsx';

/** A column of figures, unless it says that it holds text. */
export interface Column<Row> {
  /** For columns that may have the same title. */
  readonly id?: string;
  readonly title: string;
  /** Stands once, in the head, and not at each figure. */
  readonly unit?: string;
  /** Stands after the title, for what a title cannot say. */
  readonly tip?: ReactNode;
  /** Whether the title is only read out: over buttons that say what they do. */
  readonly isTitleHidden?: boolean;
  readonly isText?: boolean;
  /** Whether its title stands upright, over figures that are narrower. */
  readonly isUpright?: boolean;
  readonly cell: (row: Row) => ReactNode;
}

interface DataTableProps<Row> {
  /** Says what the table holds; read out, not shown. */
  readonly label: string;
  /** Names the region that it scrolls in, where that is not called the same. */
  readonly regionLabel?: string;
  /** The first column names its row. */
  readonly columns: readonly Column<Row>[];
  readonly rows: readonly Row[];
  readonly rowKey: (row: Row, index: number) => string | number;
  /** For nine columns or more. */
  readonly dense?: boolean;
  /** Without lines, for a few rows with a `Bar` each. */
  readonly quiet?: boolean;
  /** Rows in which something is wrong. */
  readonly isBad?: (row: Row) => boolean;
  /** The row that stands out: the winner, or the plan among its alternatives. */
  readonly isMarked?: (row: Row) => boolean;
  /**
   * As high as its rows, however many, with a head that stays in sight as the page scrolls. Else a long
   * table scrolls in its place.
   */
  readonly grow?: boolean;
  /** Which rows are followed by a line. Left out: all. */
  readonly hasLine?: (row: Row) => boolean;
  /** What stands in place of all figures of a row that has none. Null or false: it has them. */
  readonly wholeRow?: (row: Row) => ReactNode;
}

/** Scrolls in a region of its own, where its head and its first column stay in sight. */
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
