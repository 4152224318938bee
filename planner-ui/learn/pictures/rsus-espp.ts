import { bad, ways } from './kinds.ts';

export const picture = ways('When company shares are taxed', [
  '',
  'promised: no tax',
  bad('yours: all taxed as pay'),
  'sold: tax on the gain since then',
]);
