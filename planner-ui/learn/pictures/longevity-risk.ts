import { bars, good } from './kinds.ts';

export const picture = bars(
  'Two people are 65. Will one of them live to …',
  ['80', 91, '9 in 10'],
  ['85', 76, '3 in 4'],
  ['90', 51, good('1 in 2')],
  ['95', 21, '1 in 5'],
);
