import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'One tax return, three incomes',
  ['AGI: what many states start from', [70, 'income that counts for tax']],
  ['Taxable income: sets your tax bracket', [45, 'AGI'], [25, good('less deductions')]],
  ['MAGI: sets what Medicare costs', [70, 'AGI'], [30, bad('and some untaxed income')]],
);
