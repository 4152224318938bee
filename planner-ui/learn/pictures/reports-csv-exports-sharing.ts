import { ways } from './kinds.ts';

export const picture = ways(
  'What to save, and for whom',
  ['Your spouse', 'a printed report'],
  ['A spreadsheet', 'a table (CSV)'],
  ['Another computer', 'the plan file'],
);
