import { ages, bad, good } from './kinds.ts';

export const picture = ages(
  'Taking retirement money out early',
  { from: 48, to: 66, marks: { 55: 'age 55', 59.5: 'age 59½' } },
  ['Usually', [59.5, bad('10% penalty')], [66, good('no penalty')]],
  ['Plan at a job you leave at 55 or later', [55, bad('10% penalty')], [66, good('no penalty')]],
  ['Set payments every year', [66, good('no penalty, if you keep to them')]],
);
