import type { BalancesByCategory } from '#engine/projection/yearFigures.ts';
import { dataColor } from '../charts/chartStyle.ts';

type AccountCategory = keyof BalancesByCategory;

/** The kinds of savings, in the order in which charts stack them. */
export const ACCOUNT_CATEGORIES: readonly AccountCategory[] = [
  'cash',
  'taxable',
  'traditional',
  'roth',
  'hsa',
  'equityComp',
];

export const ACCOUNT_CATEGORY_LABEL: Readonly<Record<AccountCategory, string>> = {
  cash: 'Cash',
  taxable: 'Brokerage',
  traditional: 'Traditional',
  roth: 'Roth',
  hsa: 'HSA',
  equityComp: 'Equity compensation',
};

export const ACCOUNT_CATEGORY_COLOR: Readonly<Record<AccountCategory, string>> = {
  cash: dataColor(6),
  taxable: dataColor(1),
  traditional: dataColor(2),
  roth: dataColor(3),
  hsa: dataColor(4),
  equityComp: dataColor(5),
};

/** Cash that a plan has no account for. */
export const UNASSIGNED_CASH_KEY = 'unassigned';
export const UNASSIGNED_CASH_LABEL = 'Unassigned cash';
export const UNASSIGNED_CASH_COLOR = dataColor('muted');
