import { ages, bad, good } from './kinds.ts';

export const picture = ages(
  'A plan for two lives',
  { from: 65, to: 95, marks: { 85: 'first death' } },
  ['One of you', [85, 'lives']],
  ['The other', [85, 'lives'], [95, bad('lives alone')]],
  ['Your money', [95, good('has to last for both')]],
);
