import { bad, good, ways } from './kinds.ts';

export const picture = ways(
  'Giving from an IRA, from 70½ on',
  ['Through your hands', bad('your income'), 'charity'],
  ['Straight from the IRA', good('not your income'), 'charity'],
);
