import { good, sides } from './kinds.ts';

export const picture = sides(
  'What the planner knows',
  [good('It works out'), 'taxes', 'Social Security', 'Medicare'],
  ['You tell it', 'what you spend', 'a new roof', 'years of care'],
);
