import { ways } from './kinds.ts';

export const picture = ways('When a result surprises you', [
  '',
  'find the first odd year',
  'follow its money',
  'correct one thing',
  'look again',
]);
