import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'How much of your benefit counts as income?',
  ['With little other income', [100, good('nothing')]],
  ['With more', [50, bad('up to half')], [50, good('not the rest')]],
  ['With much', [85, bad('up to 85%')], [15, good('the rest')]],
);
