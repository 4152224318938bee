import type { ReactNode } from 'react';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { Signed } from '#planner-ui/kit/Toned.tsx';
import styles from './ComparedTable.module.css';
import type { ComparedRow } from './comparedRows.ts';

interface ComparedTableProps {
  readonly label: string;
  /** Whether the table is smaller, because only the adviser reads it. */
  readonly quiet?: boolean;
  readonly rows: readonly (ComparedRow & {
    /** Shown on the border below the row, so that nothing moves when it appears or disappears. */
    readonly progress?: ReactNode;
  })[];
}

/** Compares figures of the baseline with those of the proposal. */
export function ComparedTable({ label, quiet = false, rows }: ComparedTableProps) {
  return (
    <div className={styles['table']} data-quiet={quiet}>
      <DataTable
        grow
        quiet={quiet}
        label={label}
        columns={[
          {
            title: 'Figure',
            isTitleHidden: true,
            isText: true,
            cell: (row) => (
              <>
                {row.label}
                {row.progress && <span className={styles['progress']}>{row.progress}</span>}
              </>
            ),
          },
          { title: 'Baseline', cell: ({ baseline }) => baseline },
          {
            title: 'Proposal',
            cell: ({ proposal }) => <span className={styles['proposal']}>{proposal}</span>,
          },
          {
            title: 'Change',
            cell: ({ gain, change }) => (gain ? <Signed {...gain}>{change}</Signed> : change),
          },
        ]}
        rows={rows}
        rowKey={(_row, place) => place}
      />
    </div>
  );
}
