import type { ReactNode } from 'react';
import { addAndFocus } from './addAndFocus.ts';
import { Button } from './Button.tsx';
import styles from './RowsEditor.module.css';

interface RowsEditorProps {
  /** Says what the rows are; read out, not shown. */
  readonly label: string;
  readonly columns: readonly string[];
  readonly rows: readonly EditorRow[];
  readonly addLabel?: string;
  readonly onAdd?: () => void;
}

export interface EditorRow {
  readonly key: string | number;
  /** What the row is called where its fields and its button are read out. */
  readonly name: string;
  /** A field for each column. Their labels are read out, since the heads stand for them. */
  readonly fields: readonly ReactNode[];
  readonly onRemove?: () => void;
}

/** Short records, such as a year and its amount, as a table of fields. */
export function RowsEditor({ label, columns, rows, addLabel, onAdd }: RowsEditorProps) {
  return (
    <div className={styles['rows']}>
      {rows.length > 0 && (
        <table aria-label={label}>
          <thead>
            <tr>
              {columns.map((column) => (
                <th key={column} scope="col">
                  {column}
                </th>
              ))}
              <td />
            </tr>
          </thead>
          <tbody>
            {rows.map(({ key, name, fields, onRemove }) => (
              <tr key={key}>
                {fields.map((field, index) => (
                  <td key={columns[index]}>{field}</td>
                ))}
                <td>
                  {onRemove && (
                    <Button small aria-label={`Remove ${name}`} onClick={onRemove}>
                      Remove
                    </Button>
                  )}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {onAdd && (
        <Button small onClick={() => addAndFocus(onAdd)}>
          {addLabel}
        </Button>
      )}
    </div>
  );
}
