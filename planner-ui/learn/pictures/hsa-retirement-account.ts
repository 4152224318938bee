import { good, ways } from './kinds.ts';

export const picture = ways('Money for health that is never taxed', [
  '',
  good('goes in'),
  good('grows'),
  good('pays for health'),
]);
