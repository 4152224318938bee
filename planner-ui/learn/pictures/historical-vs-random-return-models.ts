import { answers, bad, good } from './kinds.ts';

export const picture = answers(
  'Three ways to test a plan',
  ['shows', 'misses'],
  ['Smooth randomness', good('many different courses'), bad('how sharp crashes are')],
  ['Replay real history', good('crashes as they were'), bad('what never happened yet')],
  ['Stress test', good('a crash at the start'), bad('how likely that is')],
);
