import { bad, good, parts } from './kinds.ts';

export const picture = parts('Who gets what is left', [
  '',
  [66, good('your heirs')],
  [14, 'charity'],
  [20, bad('tax of the heirs')],
]);
