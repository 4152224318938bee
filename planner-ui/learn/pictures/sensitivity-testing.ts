import { ways } from './kinds.ts';

export const picture = ways('Which figure matters most?', [
  '',
  'change one figure',
  'see how the result moves',
  'put it back',
]);
