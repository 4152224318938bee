import { bars, good } from './kinds.ts';

export const picture = bars(
  'What savings become in 30 years',
  ['at 4% a year', 3.2, '3 times'],
  ['at 5%', 4.3, '4 times'],
  ['at 6%', 5.7, good('6 times')],
);
