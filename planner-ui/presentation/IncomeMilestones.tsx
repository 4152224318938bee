import type { CSSProperties } from 'react';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';
import { type Column, DataTable } from '../kit/DataTable.tsx';
import styles from './IncomeMilestones.module.css';

type Milestone = ClientPresentationPayload['timeline'][number];

interface IncomeMilestonesProps {
  readonly timeline: readonly Milestone[];
}

export function IncomeMilestones({ timeline }: IncomeMilestonesProps) {
  return (
    <div className={styles['frame']}>
      <div style={{ '--letters': lettersAcross(timeline) } as CSSProperties}>
        <DataTable
          grow
          label="Income milestones"
          columns={COLUMNS}
          rows={timeline}
          rowKey={(_row, index) => index}
        />
      </div>
    </div>
  );
}

const COLUMNS = [
  { title: 'Year', cell: ({ year }) => `${year}` },
  { title: 'Baseline income', cell: ({ baselineIncome }) => baselineIncome },
  { title: 'Proposal income', cell: ({ proposalIncome }) => proposalIncome },
  { title: 'Change', cell: ({ incomeChange }) => incomeChange },
  { title: 'Proposal spending', cell: ({ proposalSpending }) => proposalSpending },
  { title: 'Proposal tax', cell: ({ proposalTax }) => proposalTax },
] as const satisfies readonly (Column<Milestone> & { cell: (row: Milestone) => string })[];

/**
 * The total width of the columns in letters. It limits the size of the text, so that the table fits
 * the width of the display.
 */
function lettersAcross(timeline: readonly Milestone[]): number {
  const widest = COLUMNS.map(({ title, cell }) =>
    Math.max(...title.split(' ').map(headLetters), ...timeline.map((row) => cell(row).length)),
  );
  return widest.reduce((sum, letters) => sum + letters, 0);
}

/**
 * The width of a word in a column head, whose text is smaller than the figures. Heads wrap between
 * words.
 */
const headLetters = (word: string): number => 0.75 * word.length;
