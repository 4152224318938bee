import type { ReactNode } from 'react';
import { addAndFocus } from './addAndFocus.ts';
import { Button } from './Button.tsx';
import { RemovedLine } from './RemovedLine.tsx';
import styles from './RowsEditor.module.css';
import { useListRemovals } from './removals.ts';

interface RowsEditorProps {
  /** Says what the rows are; read out, not shown. */
  readonly label: string;
  /** Identifies the list if other lists have the same `label`. */
  readonly path?: string;
  readonly columns: readonly (string | EditorColumn)[];
  readonly rows: readonly EditorRow[];
  readonly addLabel?: string;
  readonly onAdd?: () => void;
}

interface EditorColumn {
  readonly title: string;
  /** Stands small under the title. */
  readonly hint?: string;
}

export interface EditorRow {
  readonly key: string | number;
  /** The row's name in the texts about its removal. */
  readonly name: string;
  /**
   * One element per column. The labels of fields are only read out, because the column heads show
   * them.
   */
  readonly fields: readonly ReactNode[];
  readonly onRemove?: () => void;
}

/** Short records, such as a year and its amount, as a table of fields. */
export function RowsEditor({
  label,
  path = label,
  columns,
  rows,
  addLabel,
  onAdd,
}: RowsEditorProps) {
  const heads = columns.map(
    (column): EditorColumn => (typeof column === 'string' ? { title: column } : column),
  );
  const { list, removed, remove, putBack } = useListRemovals(path);
  return (
    <div ref={list} className={styles['rows']}>
      {rows.length > 0 && (
        <table aria-label={label}>
          <thead>
            <tr>
              {heads.map(({ title, hint }) => (
                <th key={title} scope="col">
                  {title}
                  {hint && <p>{hint}</p>}
                </th>
              ))}
              <td />
            </tr>
          </thead>
          <tbody>
            {rows.map(({ key, name, fields, onRemove }) => (
              <tr key={key} data-item={path}>
                {fields.map((field, index) => (
                  <td key={heads[index]?.title}>{field}</td>
                ))}
                <td>
                  {onRemove && (
                    <Button
                      small
                      aria-label={`Remove ${name}`}
                      onClick={({ currentTarget }) => remove(currentTarget, name, onRemove)}
                    >
                      Remove
                    </Button>
                  )}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {removed && <RemovedLine name={removed.name} onPutBack={putBack} />}
      {onAdd && (
        <Button small onClick={() => addAndFocus(onAdd)}>
          {addLabel}
        </Button>
      )}
    </div>
  );
}
