import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'Two Social Security benefits',
  ['While both live', [60, 'the larger'], [40, 'the smaller']],
  ['For the survivor', [60, good('the larger stays')], [40, bad('the smaller ends')]],
);
