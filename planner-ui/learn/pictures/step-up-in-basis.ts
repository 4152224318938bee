import { bad, good, ways } from './kinds.ts';

export const picture = ways(
  'Old shares with a large gain',
  ['You sell them', bad('tax on the whole gain')],
  ['Your heirs sell them', good('no tax on that gain')],
);
