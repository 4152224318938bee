import { bars, good } from './kinds.ts';

export const picture = bars(
  'How much of your average pay comes back',
  ['of the first part', 90, good('90%')],
  ['of the middle', 32, '32%'],
  ['of the top', 15, '15%'],
);
