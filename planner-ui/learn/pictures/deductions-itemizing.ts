import { good, parts } from './kinds.ts';

export const picture = parts(
  'The larger one comes off your income',
  ['Standard deduction', [100, good('larger for most people')]],
  ['Your own list: mortgage, gifts, taxes', [55, 'counts if it is larger']],
);
