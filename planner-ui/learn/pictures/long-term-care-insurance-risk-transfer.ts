import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'Three years of care',
  ['Without insurance', [100, bad('you pay it all')]],
  ['With insurance', [42, bad('you pay a part')], [58, good('the insurer the rest')]],
);
