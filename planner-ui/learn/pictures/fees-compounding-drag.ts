import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'The same savings after 30 years',
  ['Without fees', [100, good('all yours')]],
  ['With a fee of 1% a year', [75, good('yours')], [25, bad('a quarter is gone')]],
);
