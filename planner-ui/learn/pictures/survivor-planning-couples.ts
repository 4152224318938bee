import { sides } from './kinds.ts';

export const picture = sides(
  'Settle it while you are both well',
  ['Income', 'a pension for two', 'the larger benefit'],
  ['Money', 'an account for each'],
  ['Papers', 'where they are', 'whom to call'],
);
