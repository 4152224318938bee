import { bad, good, sides } from './kinds.ts';

export const picture = sides(
  'Who pays for care?',
  [good('Medicare'), 'doctors', 'hospitals', 'getting well'],
  [bad('You'), 'years of help at home', 'a nursing home'],
);
