import { bars } from './kinds.ts';

export const picture = bars(
  'A woman is 65. Will she be there for the check at …',
  ['70', 94, 'nearly sure'],
  ['80', 74, '3 in 4'],
  ['90', 35, '1 in 3'],
  ['95', 14, '1 in 7'],
);
