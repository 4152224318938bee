import { ways } from './kinds.ts';

export const picture = ways(
  'What if?',
  ['Your plan', 'as it is', 'what is left'],
  ['A scenario', 'one thing changed', 'more left, or less?'],
);
