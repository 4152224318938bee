import { ages, bad, good } from './kinds.ts';

export const picture = ages(
  'Who insures you?',
  { from: 54, to: 72, marks: { 60: 'you stop working', 65: 'age 65' } },
  ['Health insurance', [60, 'your employer'], [65, bad('you buy it')], [72, good('Medicare')]],
);
