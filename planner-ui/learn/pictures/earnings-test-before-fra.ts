import { ages, bad, good } from './kinds.ts';

export const picture = ages(
  'Work while you collect benefits',
  { from: 62, to: 72, marks: { 67: 'full retirement age' } },
  ['With little pay', [72, good('you get every check')]],
  ['With good pay', [67, bad('part is held back')], [72, good('larger checks make up for it')]],
);
