import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'What a monthly payment buys after 25 years',
  ['Social Security, rising with prices', [100, good('as much as today')]],
  ['A pension that never rises', [50, 'half'], [50, bad('half is lost')]],
);
