import { bad, ways } from './kinds.ts';

export const picture = ways(
  'What a Roth conversion can set off',
  ['Medicare', bad('costs more two years later')],
  ['Marketplace insurance', bad('can lose its tax credit')],
  ['Social Security', bad('more of it is taxed')],
  ['Gains on shares', bad('can be taxed more')],
);
