import { bad, bars } from './kinds.ts';

export const picture = bars(
  'What marketplace insurance costs you, by income',
  ['low', 2.4, 'little'],
  ['higher', 5.7, 'more'],
  ['at the limit', 8.4, 'much'],
  ['one dollar over', 21.6, bad('full price')],
);
