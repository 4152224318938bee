import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'The same income, before and after a death',
  ['Taxed as a couple', [91, good('yours')], [9, bad('tax')]],
  ['Taxed as a widow or widower', [84, good('yours')], [16, bad('more tax')]],
);
