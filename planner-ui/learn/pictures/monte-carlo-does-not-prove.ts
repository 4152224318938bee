import { bad, good, sides } from './kinds.ts';

export const picture = sides(
  'What a simulation says',
  [
    good('It can show'),
    'which plan is sturdier',
    'what bad markets would do',
    'whether retiring later helps',
  ],
  [
    bad('It cannot show'),
    'what markets will do',
    'that a plan is safe',
    'which year is right for you',
  ],
);
