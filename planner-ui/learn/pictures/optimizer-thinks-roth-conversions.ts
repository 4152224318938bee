import { good, ways } from './kinds.ts';

export const picture = ways('How the optimizer finds a plan', [
  '',
  'tries many conversions',
  'works out your life with each',
  good('shows the best'),
]);
