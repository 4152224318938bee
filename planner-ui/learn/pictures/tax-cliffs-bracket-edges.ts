import { bad, bars } from './kinds.ts';

export const picture = bars(
  'What one dollar too much can cost',
  ['at a tax bracket', 0.5, 'cents'],
  ['at a cliff', 100, bad('thousands')],
);
