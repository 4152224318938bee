import { bad, bars } from './kinds.ts';

export const picture = bars(
  'What a fixed pension buys',
  ['today', 100, 'all'],
  ['in 10 years', 74, 'three quarters'],
  ['in 20 years', 55, 'half'],
  ['in 30 years', 41, bad('two fifths')],
);
