import { bad, good, parts } from './kinds.ts';

export const picture = parts('Your benefit, if the reserve runs out', [
  '',
  [82, good('most is still paid')],
  [18, bad('may go')],
]);
