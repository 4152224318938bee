import { bars } from './kinds.ts';

export const picture = bars(
  'What must come out of an IRA each year',
  ['at 75', 4.1, '4%'],
  ['at 80', 5, '5%'],
  ['at 85', 6.3, '6%'],
  ['at 90', 8.2, '8%'],
);
