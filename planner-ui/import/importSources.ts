import type { DescribedOption } from '../kit/ChoiceButtons.tsx';

export type ImportSourceId = 'broker' | 'projectionlab' | 'generic' | 'tenforty';

export const SOURCES: readonly DescribedOption<ImportSourceId>[] = [
  {
    value: 'broker',
    label: 'Broker CSV (Schwab, Fidelity, Vanguard)',
    description:
      'Download your positions/holdings CSV from your broker and turn account balances into a draft plan.',
  },
  {
    value: 'projectionlab',
    label: 'ProjectionLab export',
    description: 'Bring accounts, income, and spending over from a ProjectionLab JSON data export.',
  },
  {
    value: 'generic',
    label: 'Spreadsheet / RPM CSV',
    description:
      'Any sheet with one row per account, including the Bogleheads Retiree Portfolio Model, via column mapping.',
  },
  {
    value: 'tenforty',
    label: 'Your tax return (Form 1040)',
    description:
      'Type about a dozen line values off last year’s return to seed income, filing, and bracket context.',
  },
];
