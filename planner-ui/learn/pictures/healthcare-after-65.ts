import { ways } from './kinds.ts';

export const picture = ways(
  'What covers what after 65',
  ['Medicare Part A', 'hospitals'],
  ['Part B', 'doctors'],
  ['Part D', 'medicines'],
  ['Medigap', 'most of the rest'],
);
