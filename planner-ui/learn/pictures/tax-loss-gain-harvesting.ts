import { good, ways } from './kinds.ts';

export const picture = ways(
  'Choosing the year in which you sell',
  ['At a loss', 'it cancels gains', good('less tax this year')],
  ['At a gain', 'in a year with little income', good('perhaps no tax')],
);
