import { good, sides } from './kinds.ts';

export const picture = sides(
  'Two kinds of income',
  ['Usual tax rates', 'pay, pensions', 'interest', 'IRA withdrawals'],
  [good('Lower tax rates'), 'gains on older shares', 'most dividends'],
);
