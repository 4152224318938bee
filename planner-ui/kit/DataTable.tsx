import type { ReactNode } from 'react';
import styles from './DataTable.module.css';

/** A column of figures, unless it says that it holds text. */
export interface Column<Row> {
  readonly title: string;
  /** Stands once, in the head, and not at each figure. */
  readonly unit?: string;
  /** Stands after the title, for what a title cannot say. */
  readonly tip?: ReactNode;
  readonly isText?: boolean;
  readonly cell: (row: Row) => ReactNode;
}

interface DataTableProps<Row> {
  /** Says what the table holds; read out, not shown. */
  readonly label: string;
  /** The first column names its row. */
  readonly columns: readonly Column<Row>[];
  readonly rows: readonly Row[];
  readonly rowKey: (row: Row, index: number) => string | number;
  /** For nine columns or more. */
  readonly dense?: boolean;
  /** Rows in which something is wrong. */
  readonly isBad?: (row: Row) => boolean;
}

/** In a `ScrollRegion`, its head and its first column stay in sight. */
export function DataTable<Row>({
  label,
  columns,
  rows,
  rowKey,
  dense = false,
  isBad,
}: DataTableProps<Row>) {
  const [nameColumn, ...otherColumns] = columns;
  return (
    <table className={styles['table']} data-dense={dense} aria-label={label}>
      <thead>
        <tr>
          {columns.map(({ title, unit, tip, isText }) => (
            <th key={title} scope="col" data-text={isText}>
              {title}
              {unit && <span className={styles['unit']}> {unit}</span>}
              {tip}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          <tr key={rowKey(row, index)} data-bad={isBad?.(row)}>
            <th scope="row" data-text={nameColumn?.isText}>
              {nameColumn?.cell(row)}
            </th>
            {otherColumns.map(({ title, isText, cell }) => (
              <td key={title} data-text={isText}>
                {cell(row)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
