import { good, parts } from './kinds.ts';

export const picture = parts(
  'Benefits from a marriage of ten years or more',
  ['While your former spouse lives', [50, 'up to half of their benefit']],
  ['After their death', [100, good('up to all of it')]],
);
