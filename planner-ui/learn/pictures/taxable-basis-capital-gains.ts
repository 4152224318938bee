import { bad, good, parts } from './kinds.ts';

export const picture = parts('What you get for shares', [
  '',
  [60, good('what you paid: untaxed')],
  [40, bad('the gain: taxed')],
]);
